// Movies that play in graphs: `LoadImageFileToGraph` opens them, and every graph that is derived from theirs
// shows and controls the same movie. A graph without a movie gives 0, a handle that is gone -1.
#pragma once

#include <cstdint>

namespace ReRuv {

int PlayGraphMovie(int graph, int playType); // 1 plays once, 3 loops
int PauseGraphMovie(int graph);
int SeekGraphMovie(int graph, int milliseconds);
int SetGraphMoviePlaySpeed(int graph, double rate);
int SetGraphMovieVolume(int volume, int graph); // 0 to 10000
int TellGraphMoviePosition(int graph);          // milliseconds
int GetGraphMovieState(int graph);              // 1 while it plays
int GetGraphMovieTotalFrames(int graph);
int64_t GetGraphMovieFrameTime(int graph); // microseconds
int UpdateGraphMovie(int graph);           // brings the shown frame up to date; draws and filters do that

bool GraphHasMovie(int graph);

} // namespace ReRuv
