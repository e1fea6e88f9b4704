/*
 * Keeps movies in a handle table and passes calls on to the path that decodes them. Opening has a
 * slow step, which indexes the file, and an install step, which creates the path. The record adds
 * what the path doesn't know: whether a play is still requested, the play type, and whether the
 * picture is out of date. An update asks the path to move on, marks the picture as outdated on a
 * new frame, notes the end and then calls the owner, who can fetch the picture through
 * `RefreshImage`.
 */
#include "library/movie/MovieHandles.h"

#include "library/core/Log.h"
#include "library/core/WindowListeners.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/files/FullPath.h"
#include "library/movie/MovieSound.h"
#include "library/movie/PlatformMovie.h"
#include "library/movie/TheoraMovie.h"

namespace ReRuv {
namespace {

constexpr int MostMovies = 100;
// Set in `PlayMovieLooping` (3 & 2 is 2) but not in `PlayMovieOnce` (1 & 2 is 0).
constexpr int LoopBit = 2;

HandleTable<MovieHandleRecord> movies;

constexpr WindowListener Listener{
    .pause = [](bool paused) { paused ? Movie_PauseAllForDeactivate() : Movie_ResumeAllAfterDeactivate(); }};

// Calls `use` with the movie and returns its result, or 0 when that is void. Returns -1 for a deleted handle.
template <class Use>
auto WithMovie(int handle, Use use) {
    MovieHandleRecord* movie = movies.Find(handle);
    // `decltype` doesn't evaluate the call, so a null `movie` does no harm here.
    if constexpr (std::is_void_v<decltype(use(*movie))>) {
        if (movie) use(*movie);
        return movie ? 0 : -1;
    } else {
        return movie ? use(*movie) : -1;
    }
}

std::unique_ptr<MoviePath> OpenPath(PreparedMovie& prepared, const MovieOpenSettings& settings) {
    // Tries our own decoder first. If that gives no movie, the system may still open the file, but
    // only by path: bytes in memory end in the error below.
    if (prepared.theora) {
        const auto loadSound = [](const auto& from) {
            return LoadMovieSound(from, MovieSoundFormat::Vorbis);
        };
        if (auto movie = TheoraMovie_Open(std::move(prepared.theora), std::visit(loadSound, prepared.source)))
            return movie;
    }
    const std::string* path = std::get_if<std::string>(&prepared.source);
    if (auto movie = path ? MovieWin_Open(*path, settings) : nullptr) return movie;
    LogText(path ? "ムービーファイルオープン処理時にエラーが発生しました\n"
                 : "ムービーファイルオープン処理時に失敗しました\n");
    return nullptr;
}

int LoadMovie(const MovieOpenSettings& settings, auto prepare, bool asynchronous) {
    // Copies the settings, because an asynchronous load runs this after the caller has returned.
    const auto install = [settings](MovieHandleRecord& movie, PreparedMovie prepared) {
        movie.settings = settings;
        movie.path = OpenPath(prepared, settings);
        return movie.path ? 0 : -1;
    };
    return LoadIntoHandle(movies, std::move(prepare), install, {.asynchronous = asynchronous});
}

void End(MovieHandleRecord& movie) {
    // Without a request, the movie doesn't start again when the window becomes active.
    movie.playRequested = false;
    movie.stopped = true;
}

void UpdateFrame(MovieHandleRecord& movie) {
    const MovieProgress progress = movie.path->UpdateFrame();
    // The picture and the play state are settled before the callback runs, so the owner sees the
    // new frame as due and a finished movie as stopped.
    if (progress.newFrame) movie.picture.Outdate();
    if (progress.ended) End(movie);
    if (movie.frameCallback) movie.frameCallback(movie);
}

void Play(MovieHandleRecord& movie, int playType, bool resumeOnly) {
    // A movie that is already playing ignores the call, including a new play type.
    if (!movie.stopped || (resumeOnly && !movie.playRequested)) return;
    if (playType != KeepMoviePlayType) movie.playType = playType == 0 ? PlayMovieOnce : playType;
    movie.stopped = false;
    movie.playRequested = true;
    movie.path->Play(movie.playType & LoopBit);
}

void Pause(MovieHandleRecord& movie, bool keepRequest) {
    if (movie.stopped) return;
    UpdateFrame(movie); // moves on to the current frame, which may be the end
    // If the update reached the end, `End` has already cleared the request, and `keepRequest` must
    // not bring it back. A path that refuses to pause plays on with its state unchanged.
    if (movie.stopped || !movie.path->Pause()) return;
    movie.stopped = true;
    movie.playRequested = keepRequest;
}

} // namespace

bool MovieHandleRecord::RefreshImage() {
    if (picture.Form() != FrameForm::None) return false;
    path->RefreshImage(picture, settings.noPlaneGraphs ? FrameForm::Rgb : FrameForm::Planes);
    // The path may have no frame yet. The form then stays `None`, and the next call tries again.
    return picture.Form() != FrameForm::None;
}

int Movie_Initialize() {
    if (movies.Register({HandleType::Movie, MostMovies, "Movie"}) != 0) return -1;
    AddWindowListener(Listener);
    return 0;
}

int Movie_Terminate() {
    if (!movies.IsRegistered()) return -1;
    RemoveWindowListener(Listener);
    return movies.Unregister();
}

MovieOpenSettings Movie_CopyOpenSettings() { return {}; }

std::function<std::optional<PreparedMovie>()> MoviePreparation(const MovieSource& source) {
    if (const auto* path = std::get_if<std::string_view>(&source))
        return [full = BuildFullPath(*path)] {
            return PreparedMovie{full, IndexTheoraFile(OpenFileStream(full))};
        };
    // Captures a view of the bytes, not a copy.
    return [image = std::get<std::span<const uint8_t>>(source)] {
        return PreparedMovie{image, IndexTheoraFile(CreateMemoryStream(image))};
    };
}

int Movie_Open(const MovieOpenSettings& settings, const MovieSource& source, bool asynchronous) {
    return LoadMovie(settings, MoviePreparation(source), asynchronous);
}

int Movie_Open(const MovieOpenSettings& settings, PreparedMovie prepared) {
    return LoadMovie(
        settings, [&] { return std::optional(std::move(prepared)); }, false);
}

MovieHandleRecord* Movie_GetRecord(int handle) { return movies.Find(handle); }

int Movie_SetFrameCallback(int handle, MovieFrameCallback callback) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) { movie.frameCallback = std::move(callback); });
}

int Movie_UpdateFrame(int handle) { return WithMovie(handle, UpdateFrame); }

int Movie_Play(int handle, int playType, bool resumeOnly) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) { Play(movie, playType, resumeOnly); });
}

int Movie_Pause(int handle, bool keepRequest) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) { Pause(movie, keepRequest); });
}

int Movie_Seek(int handle, int milliseconds) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) {
        if (!movie.path->Seek(milliseconds)) return -1;
        // A paused movie may not report a new frame after a seek, so the old picture is dropped
        // here.
        movie.picture.Outdate();
        return 0;
    });
}

int Movie_SetVolume(int volume, int handle) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) { movie.path->SetVolume(volume); });
}

int Movie_SetPlayRate(int handle, double rate) {
    return WithMovie(handle, [&](MovieHandleRecord& movie) { movie.path->SetPlayRate(rate); });
}

int Movie_Tell(int handle) {
    return WithMovie(handle, [](MovieHandleRecord& movie) {
        // Brings the position up to now. This is a full update: it can end the movie, and it calls
        // the frame callback.
        UpdateFrame(movie);
        return movie.path->Tell();
    });
}

int Movie_GetState(int handle) {
    return WithMovie(handle, [](MovieHandleRecord& movie) {
        if (movie.path->HasEndedUnseen()) End(movie);
        // Reports the request and not `stopped`, so a movie that is paused for an inactive window
        // still gives 1.
        return int(movie.playRequested);
    });
}

int Movie_GetTotalFrames(int handle) {
    return WithMovie(handle, [](MovieHandleRecord& movie) { return movie.path->GetInfo().frameCount; });
}

int64_t Movie_GetFrameTime(int handle) {
    return WithMovie(handle, [](MovieHandleRecord& movie) { return movie.path->GetInfo().frameTime; });
}

int Movie_MarkTheoraImageLost(int handle) { return WithMovie(handle, TheoraMovie_ResetSurface); }

Platform::SharedTexture TheoraMovie_GetFrameSurface(const MovieHandleRecord& movie) {
    return movie.frameSurface;
}

void TheoraMovie_ResetSurface(MovieHandleRecord& movie) {
    movie.frameSurface = nullptr;
    movie.picture.Outdate();
}

int Movie_PauseAllForDeactivate() {
    // Keeps the requests, by which `Movie_ResumeAllAfterDeactivate` tells these movies from those
    // that the program paused itself.
    movies.ForEach([](MovieHandleRecord& movie) { Pause(movie, true); });
    return movies.IsRegistered() ? 0 : -1;
}

int Movie_ResumeAllAfterDeactivate() {
    movies.ForEach([](MovieHandleRecord& movie) { Play(movie, KeepMoviePlayType, true); });
    return movies.IsRegistered() ? 0 : -1;
}

} // namespace ReRuv
