// A movie that plays in a media graph. The graph keeps the time and plays the sound; an update only fetches
// the picture that its renderer holds and looks whether the end has come.
#include "library/core/Log.h"
#include "library/mediagraph/FilterGraph.h"
#include "library/mediagraph/render/MovieRenderer.h"
#include "library/movie/PlatformMovie.h"

#include <algorithm>

namespace ReRuv {
namespace {

MoviePlane PlaneOf(const BaseImage& plane) { return {plane.pixels, plane.width, plane.height, plane.pitch}; }

class FilterGraphMovie final : public MoviePath {
public:
    // Plane output needs both a renderer that takes planes and settings that allow plane graphs.
    // `wantsPlanes` is fixed here, before the renderer and the graph are created from it.
    explicit FilterGraphMovie(const MovieOpenSettings& settings)
        : keepsAlpha(settings.keepAlpha), wantsPlanes(RendererTakesPlanes() && !settings.noPlaneGraphs) {}

    bool Open(std::string_view path) {
        // Our renderer goes in first, because RenderFile tries filters that are already in the
        // graph before it looks for others.
        if (Failed(graph->AddFilter(*renderer, "MovieRenderer"))) {
            LogText("Could not add renderer filter to graph!\n");
            return false;
        }
        const auto render = [&](const std::string& candidate) {
            return Succeeded(graph->RenderFile(candidate));
        };
        // A graph can also be built with no video reaching our renderer, for instance from a file
        // with sound alone, so a picture width of 0 counts as a failure too.
        if (!file.Open(path, MovieFile::CopyName::SameExtension, render) ||
            renderer->PictureSize().width == 0) {
            LogFormat("Movie File Open Error : %s", path);
            return false;
        }
        ReadTiming();
        return true;
    }

    MovieInfo GetInfo() const override { return info; }

    void Play(bool looping) override {
        loops = looping;
        isPlaying = true;
        control->Run();
    }

    bool Pause() override {
        isPlaying = false;
        control->Pause();
        return true;
    }

    // Media time counts in units of 100 nanoseconds, so 1500 ms becomes 15,000,000. The second
    // pair of arguments leaves the stop position as it is.
    bool Seek(int milliseconds) override {
        return Succeeded(seeking->SetPositions(milliseconds * OneMillisecond, AM_SEEKING_AbsolutePositioning,
                                               0, AM_SEEKING_NoPositioning));
    }

    void SetVolume(int volume) override {
        // The graph takes hundredths of a decibel from -10000 to 0: a volume of 10000 gives 0, and
        // 7000 gives -3000, which is 30 dB quieter.
        audio->put_Volume(std::clamp(volume, 0, FullMovieVolume) - FullMovieVolume);
    }
    void SetPlayRate(double rate) override { seeking->SetRate(rate); }
    int Tell() override { return int(Position() / OneMillisecond); }

    MovieProgress UpdateFrame() override {
        MovieProgress progress{.newFrame = renderer->TakeNewFrame(shown)};
        // A loop goes back to 0 and reports an end only if that seek fails. Otherwise `Pause`
        // clears `isPlaying`, so later updates don't report the same end again.
        if (isPlaying && Position() >= duration) progress.ended = loops ? !Seek(0) : Pause();
        return progress;
    }

    bool HasEndedUnseen() override {
        constexpr uint32_t Patience = 1000; // milliseconds
        FILTER_STATE state;
        // Waits up to `Patience` for a state change to finish. Any answer but S_OK counts as not
        // ended, and so does a graph that is merely paused at its end.
        if (control->GetState(Patience, state) != S_OK || loops) return false;
        return state == State_Stopped && Position() >= duration;
    }

    void RefreshImage(MoviePicture& picture, FrameForm wanted) override {
        if (shown.HasPlanes()) return picture.Set({PlaneOf(shown.y), PlaneOf(shown.uv)}, wanted);
        if (!shown.colors.pixels) return;
        // Changes only the description of the pixels, so that the copy below keeps their fourth
        // byte as alpha.
        if (keepsAlpha && shown.subtype == MovieRendererSubtype::RGB32)
            SetupColorFormatARGB8(shown.colors.format);
        picture.Set(shown.colors);
    }

private:
    void ReadTiming() {
        constexpr REFERENCE_TIME UsualFrameTime = OneSecond / 60;
        int64_t frames = 0;
        seeking->GetStopPosition(duration);
        // Asks for the same stop position once more, counted in frames. With 100,000,000 units and
        // 300 frames, a frame lasts 333,333 units, or 33,333 microseconds. If frames can't be
        // counted, `frames` stays 0 and a frame time of 1/60 second is assumed.
        if (Succeeded(seeking->SetTimeFormat(TIME_FORMAT_FRAME))) seeking->GetStopPosition(frames);
        // `Seek` and `Position` work in media time, so the frame format must not stay set.
        seeking->SetTimeFormat(TIME_FORMAT_MEDIA_TIME);
        const REFERENCE_TIME frameTime = duration > 0 && frames > 0 ? duration / frames : UsualFrameTime;
        const VIDEOINFOHEADER size = renderer->PictureSize();
        info = {size.width, size.height, int(frames), frameTime * 1000 / OneMillisecond};
    }

    REFERENCE_TIME Position() const {
        REFERENCE_TIME position = 0;
        seeking->GetCurrentPosition(position);
        return position;
    }

    const bool keepsAlpha, wantsPlanes;

    // The order matters: the graph is destroyed before its renderer and its file.
    MovieFile file;
    const std::unique_ptr<D_CMovieRender> renderer = CreateMovieRenderer(wantsPlanes);
    const Ref<D_IGraphBuilder> graph =
        CreateFilterGraph(wantsPlanes ? PictureForm::YV12 : PictureForm::RGB32);
    const Ref<D_IMediaControl> control = Query<D_IMediaControl>(*graph);
    const Ref<D_IMediaSeeking> seeking = Query<D_IMediaSeeking>(*graph);
    const Ref<D_IBasicAudio> audio = Query<D_IBasicAudio>(*graph);

    MovieInfo info;
    REFERENCE_TIME duration = 0;
    bool isPlaying = false, loops = false;
    // The last picture taken from the renderer. It stays here between updates, so the frame can be
    // prepared again without a new one arriving.
    RenderedPicture shown;
};

} // namespace

std::unique_ptr<MoviePath> MovieWin_OpenDirectShow(std::string_view path, const MovieOpenSettings& settings) {
    auto movie = std::make_unique<FilterGraphMovie>(settings);
    return movie->Open(path) ? std::move(movie) : nullptr;
}

} // namespace ReRuv
