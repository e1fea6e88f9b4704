/*
 * Opens movies into graph images and copies their frames there. MakeMovieImage opens the movie,
 * ties it to a new image and registers ShowFrame as the frame callback, which writes a frame into
 * the image either on the card or through CopyFrame. The other public functions look the graph up,
 * take the movie from its image and pass the call on. While a frame is being copied, the
 * `updating` flag stops UpdateGraphMovie from starting another update.
 */
#include "library/graphics/GraphMovies.h"

#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/MovieImages.h"
#include "library/graphics/filter/GraphFilter.h"
#include "library/movie/MovieHandles.h"

namespace ReRuv {
namespace {

constexpr int FirstShaderModelForPlanes = 200;

constexpr MovieGraphics ForMovies{
    .takesPlanes = [] { return GetShaderModelVersion() >= FirstShaderModelForPlanes; },
    .makePlaneGraph =
        [](int width, int height, int channels) {
            return MakeGraph({.channelCount = channels, .channelBits = 8}, {width, height}, "movie");
        },
    .upload =
        [](const BaseImage& image, int graph) {
            return UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, 0, 0, graph);
        }};

// The result has the type that `use` returns, so a 64-bit frame time isn't cut to int. The call
// with 0 only names that type and never runs.
template <class Use>
auto WithMovieOf(int graph, Use use) -> decltype(use(0)) {
    const GraphRecord* record = FindGraph(graph);
    if (!record) return -1;
    return record->image->movie ? use(record->image->movie->handle) : 0;
}

void CopyFrame(const MoviePicture& picture, bool halfWidthAlpha, IntSize size, int graph) {
    const IntRect whole{0, 0, size.width, size.height};
    if (picture.Form() == FrameForm::Planes) {
        const auto filter = halfWidthAlpha ? GraphFilterType::YuvPlanesWithAlpha : GraphFilterType::YuvPlanes;
        ApplyGraphFilterRect(picture.GetYPlaneGraph(), graph, whole, 0, 0, filter, picture.GetUVPlaneGraph());
        return;
    }
    BaseImage alpha;
    // With half-width alpha the picture is twice as wide as the graph: colour on the left, alpha
    // on the right. For a 1280 pixel wide picture `size.width` is 640, so the view starts at x =
    // 640. If the view can't be made, the colours are uploaded without alpha.
    const bool hasAlpha = halfWidthAlpha && MakeBaseImageView(picture.GetImage(), size.width, 0,
                                                              2 * size.width, size.height, alpha) == 0;
    UploadBaseImageToGraph(picture.GetImage(), hasAlpha ? &alpha : nullptr, whole, 0, 0, graph);
}

// Copies the frame through a temporary graph, because no existing graph is sure to show the whole image.
void ShowFrame(GraphMovie& movie, MovieHandleRecord& record) {
    const auto image = movie.image.lock();
    // The order matters: a copy on the card finishes the job, and only when the back end declines
    // is the picture refreshed for CopyFrame.
    if (!image || Front().backend->CopyMovieFrame(record, *image) || !record.RefreshImage()) return;
    const int graph = AddGraph(image);
    // Uploads and filters below work on a graph of this same movie, and filters bring movies up to
    // date; the flag makes that nested call return 0.
    movie.updating = true;
    CopyFrame(record.picture, record.settings.halfWidthAlpha, image->size, graph);
    movie.updating = false;
    // Only the handle goes; `image` still holds the pixels.
    DeleteGraphHandle(graph);
}

} // namespace

std::shared_ptr<GraphOriginalImage> LoadMovieImage(std::string_view path, const MovieOpenSettings& settings) {
    return MakeMovieImage(*MoviePreparation(path)(), std::string(path), settings);
}

std::shared_ptr<GraphOriginalImage> MakeMovieImage(PreparedMovie prepared, std::string name,
                                                   const MovieOpenSettings& settings) {
    SetMovieGraphics(ForMovies);
    const auto movie = std::make_shared<GraphMovie>(Movie_Open(settings, std::move(prepared)));
    const MovieHandleRecord* record = Movie_GetRecord(movie->handle);
    if (!record) return nullptr;
    const MovieInfo info = record->path->GetInfo();
    const auto image =
        MakeImage({.alphaChannel = settings.halfWidthAlpha || settings.keepAlpha,
                   .renderTarget = IsHardwareRendering()},
                  {settings.halfWidthAlpha ? info.width / 2 : info.width, info.height}, std::move(name));
    if (!image) return nullptr;
    // The image owns the movie, while the movie refers back weakly, so the two don't keep each
    // other alive.
    image->movie = movie;
    movie->image = image;
    Movie_SetFrameCallback(movie->handle,
                           [owner = movie.get()](MovieHandleRecord& each) { ShowFrame(*owner, each); });
    // Needs the callback and both links in place, so that a first frame can reach the image before
    // the caller gets it.
    Movie_UpdateFrame(movie->handle);
    return image;
}

bool GraphHasMovie(int graph) {
    return WithMovieOf(graph, [](int) { return 1; }) == 1;
}

int UpdateGraphMovie(int graph) {
    const GraphRecord* record = FindGraph(graph);
    if (!record) return -1;
    const GraphMovie* movie = record->image->movie.get();
    return movie && !movie->updating ? Movie_UpdateFrame(movie->handle) : 0;
}

int PlayGraphMovie(int graph, int playType) {
    return WithMovieOf(graph, [&](int movie) { return Movie_Play(movie, playType); });
}

int PauseGraphMovie(int graph) {
    return WithMovieOf(graph, [](int movie) { return Movie_Pause(movie); });
}

int SeekGraphMovie(int graph, int milliseconds) {
    return WithMovieOf(graph, [&](int movie) { return Movie_Seek(movie, milliseconds); });
}

int SetGraphMoviePlaySpeed(int graph, double rate) {
    return WithMovieOf(graph, [&](int movie) { return Movie_SetPlayRate(movie, rate); });
}

int SetGraphMovieVolume(int volume, int graph) {
    return WithMovieOf(graph, [&](int movie) { return Movie_SetVolume(volume, movie); });
}

int TellGraphMoviePosition(int graph) { return WithMovieOf(graph, Movie_Tell); }
int GetGraphMovieState(int graph) { return WithMovieOf(graph, Movie_GetState); }
int GetGraphMovieTotalFrames(int graph) { return WithMovieOf(graph, Movie_GetTotalFrames); }
int64_t GetGraphMovieFrameTime(int graph) { return WithMovieOf(graph, Movie_GetFrameTime); }

} // namespace ReRuv
