// No graph has a movie yet.
#include "library/graphics/GraphMovies.h"

#include "library/graphics/GraphRecords.h"

namespace ReRuv {
namespace {

int AnswerWithoutMovie(int graph) { return FindGraph(graph) ? 0 : -1; }

} // namespace

int PlayGraphMovie(int graph, int) { return AnswerWithoutMovie(graph); }
int PauseGraphMovie(int graph) { return AnswerWithoutMovie(graph); }
int SeekGraphMovie(int graph, int) { return AnswerWithoutMovie(graph); }
int SetGraphMoviePlaySpeed(int graph, double) { return AnswerWithoutMovie(graph); }
int SetGraphMovieVolume(int, int graph) { return AnswerWithoutMovie(graph); }
int TellGraphMoviePosition(int graph) { return AnswerWithoutMovie(graph); }
int GetGraphMovieState(int graph) { return AnswerWithoutMovie(graph); }
int GetGraphMovieTotalFrames(int graph) { return AnswerWithoutMovie(graph); }
int64_t GetGraphMovieFrameTime(int graph) { return AnswerWithoutMovie(graph); }
int UpdateGraphMovie(int graph) { return AnswerWithoutMovie(graph); }

} // namespace ReRuv
