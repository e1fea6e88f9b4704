// Movies by handle. Ogg Theora is decoded here, everything else by the system. A movie moves on only when it
// is updated, and then hands its frame to its owner. All calls come from the main thread and return 0, -1 or
// a value; for a deleted handle they return -1 and do nothing.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/movie/MoviePath.h"
#include "library/movie/TheoraStream.h"
#include "platform/gpu/DeviceResources.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace ReRuv {

enum MoviePlayType { KeepMoviePlayType = -1, PlayMovieOnce = 1, PlayMovieLooping = 3 };

struct MovieHandleRecord;
using MovieFrameCallback = std::function<void(MovieHandleRecord&)>; // at every update, also while paused

struct MovieHandleRecord : HandleRecord {
    // Brings `picture` up to date, as plane graphs where the renderer and the settings allow them. False when
    // it was up to date already, and when there is no frame.
    bool RefreshImage();

    MovieOpenSettings settings;
    std::unique_ptr<MoviePath> path;
    MoviePicture picture;
    Platform::SharedTexture frameSurface; // see `TheoraMovie_GetFrameSurface`
    MovieFrameCallback frameCallback;
    int playType = PlayMovieOnce;
    bool playRequested = false; // true from a play to a pause or the end, also in an inactive window
    bool stopped = true;
};

int Movie_Initialize();
int Movie_Terminate(); // deletes every movie

MovieOpenSettings Movie_CopyOpenSettings();

// A path, or the bytes of a Theora file, which the caller keeps as long as the movie lives.
using MovieSource = std::variant<std::string_view, std::span<const uint8_t>>;
// Returns the new handle or -1. The movie is paused on its first frame, and `DeleteHandle` closes it. An
// asynchronous open returns the handle at once (see LoadIntoHandle.h).
int Movie_Open(const MovieOpenSettings& settings, const MovieSource& source,
               bool asynchronous = IsAsyncLoadMode());

// Opens a movie in two steps, for a load that creates more than the movie. `MoviePreparation` returns the
// slow step, which reads through a Theora file and may run on any thread. `Movie_Open` does the rest.
struct PreparedMovie {
    std::variant<std::string, std::span<const uint8_t>> source; // the full path, or the bytes
    std::unique_ptr<TheoraStream> theora;                       // null for other formats
};
std::function<std::optional<PreparedMovie>()> MoviePreparation(const MovieSource& source);
int Movie_Open(const MovieOpenSettings& settings, PreparedMovie prepared);

MovieHandleRecord* Movie_GetRecord(int movie);
int Movie_SetFrameCallback(int movie, MovieFrameCallback callback);
int Movie_UpdateFrame(int movie);

// With `resumeOnly`, only a movie that was paused with `keepRequest` starts.
int Movie_Play(int movie, int playType, bool resumeOnly = false);
int Movie_Pause(int movie, bool keepRequest = false);
int Movie_Seek(int movie, int milliseconds); // -1 at and beyond the end
int Movie_SetVolume(int volume, int movie);  // 0 to 10000
int Movie_SetPlayRate(int movie, double rate);

int Movie_Tell(int movie);     // milliseconds
int Movie_GetState(int movie); // 1 from a play to a pause or the end
int Movie_GetTotalFrames(int movie);
int64_t Movie_GetFrameTime(int movie); // microseconds

// For a graphics device that has lost its images: the next update hands over the frame again, in any format.
int Movie_MarkTheoraImageLost(int movie);

// A decoder that leaves its frames on the graphics card keeps them in this surface, and the movie's owner
// then takes them from there in place of `picture`. Our decoders work in memory and leave it null.
Platform::SharedTexture TheoraMovie_GetFrameSurface(const MovieHandleRecord& movie);
void TheoraMovie_ResetSurface(MovieHandleRecord& movie); // releases it; the next update makes a new picture

int Movie_PauseAllForDeactivate();
int Movie_ResumeAllAfterDeactivate();

} // namespace ReRuv
