// Movies that play through the media graph because the reader refuses them. The graph has threads of its own,
// so the test must wait for them.
#include "authoring/ArchiveWriter.h"
#include "library/files/Archives.h"
#include "library/mediagraph/FilterGraph.h"
#include "library/mediagraph/render/MovieRenderer.h"
#include "library/mediagraph/transform/SampleGrabber.h"
#include "library/movie/PlatformMovie.h"
#include "tests/library/mediagraph/TestFilters.h"
#include "tests/library/movie/MovieRun.h"

namespace ReRuv {
namespace {

using namespace TestSupport;

// Refuses all files in the source reader, so that movies play through the filter graph, and checks
// their pictures, sound, seeking and shutdown. Run moves time on and returns the level of the
// sound, which Loud and Quiet divide into tone and silence. The pictures come from other threads,
// so the tests wait for them with Eventually. The first tests use graph handles, while later ones
// build a filter graph themselves and ask it or its renderer for the control and seeking
// interfaces.
constexpr int Loud = 8000, Quiet = 600;

class GraphMovie : public MovieRun {
protected:
    GraphMovie() {
        // Done in the constructor because EachGraphFormat already loads its movie in SetUp.
        SetSourceReaderRefusal([](std::string_view) { return true; });
    }
    void TearDown() override { // before the real clock is back, which the threads read
        SetSourceReaderRefusal({});
        DeleteGraphHandle(graph);
        // Deleting the handle must release all objects of the media graph, so a leaked reference
        // fails the test that caused it.
        EXPECT_EQ(D_CBaseObject::ObjectCount(), 0);
    }

    void Load(const std::string& path) {
        DeleteGraphHandle(graph);
        graph = LoadImageFileToGraph(path);
        ASSERT_NE(graph, -1);
        // Objects of the media graph exist now, which shows that the movie did not open in some
        // other way.
        ASSERT_GT(D_CBaseObject::ObjectCount(), 0);
    }

    // Tells whether the frame is shown, give or take one: frames are drawn 8 milliseconds early, and MPG
    // files stamp them up to one frame late.
    bool Shows(int frame) {
        Platform::CheckTimers();
        return Eventually([&] { return std::abs(ShownFrame(graph) - frame) <= 1; });
    }

    int graph = -1;
};

class EachGraphFormat : public GraphMovie, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override { Load(MovieFilePath(GetParam())); }
};
INSTANTIATE_TEST_SUITE_P(Movies, EachGraphFormat, testing::Values("colors.mp4", "colors.mpg", "colors.avi"));

TEST_P(EachGraphFormat, ShowsEachFrameInTimeWithItsSoundAndEnds) {
    EXPECT_NEAR(GetGraphMovieTotalFrames(graph), 61, 2);
    EXPECT_NEAR(GetGraphMovieFrameTime(graph), 33333, 300);
    EXPECT_EQ(Run(graph, 200), 0);
    PlayGraphMovie(graph, PlayMovieOnce);
    for (int time = 50; time < 2000; time += 50) {
        const int level = Run(graph, 50);
        ASSERT_TRUE(Shows(time * 30 / 1000)) << time;
        EXPECT_NEAR(TellGraphMoviePosition(graph), time, 1);
        // The tone must sound in the steps from 100 to 500 and be over from 700 on. The first step
        // and those from 550 to 650 pass with any level, as the sound starts and ends around
        // there.
        EXPECT_TRUE(time > 50 && time <= 500 ? level > Loud : time < 700 || level < Quiet) << time;
    }
    EXPECT_EQ(GetGraphMovieState(graph), 1);
    // The loop stopped at 1950 milliseconds. This goes to 2150, past the end of the movie.
    Run(graph, 200);
    EXPECT_EQ(GetGraphMovieState(graph), 0);
}

TEST_P(EachGraphFormat, LoopsPausesSeeksAndFollowsSpeedAndVolume) {
    SeekGraphMovie(graph, 1800);
    PlayGraphMovie(graph, PlayMovieLooping);
    Run(graph, StepTime);
    EXPECT_TRUE(Shows(54));
    const int full = Run(graph, 500);
    EXPECT_GT(full, Loud);
    EXPECT_TRUE(Shows(TellGraphMoviePosition(graph) * 30 / 1000));
    // From 1800, a little over 500 milliseconds lead past the end at about 2000 and into the next
    // round. A position below 400 shows that it began again, and the loud tone above belongs to
    // that beginning.
    EXPECT_LT(TellGraphMoviePosition(graph), 400);

    PauseGraphMovie(graph);
    const int position = TellGraphMoviePosition(graph);
    // Sound may still be on its way just after the pause, so the level of these 20 milliseconds is
    // not checked.
    Run(graph, 20);
    EXPECT_EQ(Run(graph, 500), 0);
    EXPECT_EQ(TellGraphMoviePosition(graph), position);

    PlayGraphMovie(graph, PlayMovieLooping);
    // The scale counts hundredths of a decibel below 10000. 9400 is 6 decibels down, which is a
    // factor of 0.501, hence the half below.
    SetGraphMovieVolume(9400, graph);
    SeekGraphMovie(graph, 100);
    SetGraphMoviePlaySpeed(graph, 2);
    Run(graph, 30);
    EXPECT_NEAR(Run(graph, 70), full / 2, full / 8);
    Run(graph, 200);
    EXPECT_LT(Run(graph, 100), Quiet);
    // At double speed the 400 milliseconds since the seek are 800 of the movie. 100 + 800 = 900,
    // which is frame 27. The quiet stretch before ran from 700 to 900, after the tone.
    EXPECT_TRUE(Shows(27));
}

TEST_F(GraphMovie, AVolumeOutsideOfTheScaleCountsAsItsNearerEnd) {
    Load(MovieFilePath("colors.mp4"));
    PlayGraphMovie(graph, PlayMovieOnce);
    SetGraphMovieVolume(-500, graph);
    // The tone of this movie lasts for its first 500 milliseconds, so both runs fall within it.
    // The silence here comes from the volume, and the tone is still there to be heard at full
    // level below.
    EXPECT_EQ(Run(graph, 200), 0);
    SetGraphMovieVolume(12000, graph);
    EXPECT_NEAR(Run(graph, 200), 16384, 3000);
}

TEST_F(GraphMovie, SoundAndClockStayTogetherOverAMinuteFullOfPauses) {
    Load(MovieFilePath("minute.mp4"));
    for (int time = 0; time < 60'300; time += StepTime) {
        // This also starts the movie, at time 0. Each later pause could shift sound against clock
        // a little, and such errors would add up over the minute.
        if (time % 730 == 0) PauseGraphMovie(graph), PlayGraphMovie(graph, PlayMovieOnce);
        const bool sounds = Run(graph, StepTime) > Loud;
        const int sinceFlash = time % 12'000; // the flash lasts 400 milliseconds, with a tone
        // Within 30 milliseconds of the start or end of a flash either level passes. A drift
        // beyond that fails.
        ASSERT_TRUE(sinceFlash < 30 || sinceFlash > 11'970 || std::abs(sinceFlash - 400) < 30 ||
                    sounds == (sinceFlash < 400))
            << time;
        // The picture is looked at twice in each 12 seconds, well away from the changes: at 70 it
        // must be white, at 11,900 black.
        if (sinceFlash != 70 && sinceFlash != 11'900) continue;
        Platform::CheckTimers();
        ASSERT_TRUE(Eventually([&] { return IsNearColor(ShownAt(graph, 8, 8), sounds ? 0xFFFFFF : 0); }))
            << time;
    }
}

TEST_F(GraphMovie, AnOddSizeKeepsItsEdgeAndSoundAloneIsNoMovie) {
    Load(MovieFilePath("odd.avi"));
    PlayGraphMovie(graph, PlayMovieLooping);
    Run(graph, StepTime);
    EXPECT_TRUE(Eventually([&] { return IsNearColor(ShownAt(graph, 32, 22), 0x0000FF); }));
    EXPECT_TRUE(IsNearColor(ShownAt(graph, 0, 0), 0xFF0000));
    EXPECT_FALSE(MovieWin_OpenDirectShow(MovieFilePath("sound-only.ogv"), {}));
}

TEST_F(GraphMovie, PlaysFromAnArchive) {
    Platform::WriteWholeFile(folder.path + "/Data.DIZ",
                             Authoring::MakeArchive({{"a.mpg", MovieBytes("colors.mpg")}}));
    InitArchiveLayer();
    Load(folder.path + "/Data/a.mpg");
    PlayGraphMovie(graph, PlayMovieOnce);
    EXPECT_GT(Run(graph, 700), Loud);
    EXPECT_TRUE(Shows(21));
    // TearDown would delete the graph only after the archive layer has ended, while the movie
    // comes from an archive. So it goes first here.
    DeleteGraphHandle(graph);
    EndArchiveLayer();
}

TEST_F(GraphMovie, CutFilesAreRefusedOrPlayToTheirEnd) {
    for (const std::string name : {"colors.mp4", "colors.mpg", "colors.avi"})
        for (const size_t percent : {2, 30, 60, 90}) {
            const std::vector<uint8_t> whole = MovieBytes(name);
            const std::string path = folder.path + "/cut-" + name;
            ASSERT_TRUE(Platform::WriteWholeFile(path, std::span(whole).first(whole.size() * percent / 100)));
            const int cut = LoadImageFileToGraph(path);
            PlayGraphMovie(cut, PlayMovieOnce);
            Run(cut, 2300);
            // The run of 2300 milliseconds is longer than the whole movie, so whatever opened must
            // have stopped. For a refused file the handle is -1, and so is its state.
            EXPECT_EQ(GetGraphMovieState(cut), cut == -1 ? -1 : 0) << name << percent;
            DeleteGraphHandle(cut);
        }
}

// Tries three calls in every order and then destroys the graph. A thread that didn't end would hang the test.
TEST_F(GraphMovie, AGraphCanBeStoppedFlushedAndDestroyedInEachState) {
    constexpr int Calls = 5;
    for (int order = 0; order < Calls * Calls * Calls; ++order) {
        const auto renderer = CreateMovieRenderer(true);
        const Ref<D_IGraphBuilder> built = CreateFilterGraph(PictureForm::YV12);
        built->AddFilter(*renderer, "MovieRenderer");
        ASSERT_EQ(built->RenderFile(MovieFilePath("colors.avi")), S_OK);
        const Ref<D_IMediaControl> control = Query<D_IMediaControl>(*built);
        const auto seek = [&](REFERENCE_TIME time) {
            return Query<D_IMediaSeeking>(*built)->SetPositions(time, AM_SEEKING_AbsolutePositioning, 0,
                                                                AM_SEEKING_NoPositioning);
        };
        // The second seek goes to 9 seconds, far behind the end of this movie of about two, and
        // must succeed as well.
        const std::function<HRESULT()> calls[Calls] = {
            [&] { return control->Run(); }, [&] { return control->Pause(); }, [&] { return control->Stop(); },
            [&] { return seek(OneSecond); }, [&] { return seek(9 * OneSecond); }};
        // Reads order as three digits to the base of 5. 38 gives 3, 2 and 1: seek to one second,
        // stop, pause. The same call can also come twice or three times in a row.
        for (const int call : {order % Calls, order / Calls % Calls, order / Calls / Calls}) {
            ASSERT_EQ(calls[call](), S_OK) << order;
            Run(-1, StepTime);
        }
    }
}

TEST_F(GraphMovie, ASeekPassesThroughATransformFilter) {
    const auto grabber = CreateSampleGrabber();
    const auto renderer = CreateMovieRenderer(false);
    // The callback writes this on a thread of the graph while the test reads it. No sample starts
    // at -1, so that value means none has come.
    std::atomic<REFERENCE_TIME> seenAt = -1;
    grabber->SetAcceptedType({.majortype = MEDIATYPE_Video});
    grabber->SetSampleCallback([&](D_IMediaSample&, REFERENCE_TIME start, auto...) {
        seenAt = start;
        return S_OK;
    });
    const Ref<D_IGraphBuilder> built = CreateFilterGraph();
    // Both filters are in the graph before RenderFile, so that it can lead the pictures through
    // the grabber. If it went past it, seenAt would stay at -1.
    built->AddFilter(*grabber, "SampleGrabber");
    built->AddFilter(*renderer, "MovieRenderer");
    ASSERT_EQ(built->RenderFile(MovieFilePath("colors.mp4")), S_OK);
    Query<D_IMediaControl>(*built)->Pause();
    // A paused graph already sends its first picture. Waiting for it makes sure that the seek
    // meets a graph that is filled, and that the stamp seen later is a new one.
    ASSERT_TRUE(Eventually([&] { return seenAt == 0; }));
    Query<D_IMediaSeeking>(*built)->SetPositions(OneSecond, AM_SEEKING_AbsolutePositioning, 0,
                                                 AM_SEEKING_NoPositioning);
    EXPECT_TRUE(Eventually([&] { return seenAt == OneSecond; })) << seenAt;
}

TEST_F(GraphMovie, ARendererAnswersForTheDecoderAtTheHeadOfItsStream) {
    const auto renderer = CreateMovieRenderer(false);
    const Ref<D_IGraphBuilder> built = CreateFilterGraph();
    built->AddFilter(*renderer, "MovieRenderer");
    ASSERT_EQ(built->RenderFile(MovieFilePath("colors.mp4")), S_OK);
    const Ref<D_IMediaSeeking> seeking = Query<D_IMediaSeeking>(*renderer);

    uint32_t all = 0, asked = UINT32_MAX;
    seeking->GetCapabilities(all);
    // All bits are asked for, more than there are. The call answers S_FALSE and cuts asked down to
    // what is supported.
    EXPECT_EQ(seeking->CheckCapabilities(asked), S_FALSE);
    EXPECT_TRUE(asked == all && all & AM_SEEKING_CanSeekAbsolute);

    ASSERT_EQ(seeking->IsFormatSupported(TIME_FORMAT_FRAME), S_OK);
    seeking->SetTimeFormat(TIME_FORMAT_FRAME);
    TimeFormat current{}, preferred{};
    seeking->GetTimeFormat(current);
    seeking->QueryPreferredFormat(preferred);
    EXPECT_EQ(std::pair(current, preferred), std::pair(TIME_FORMAT_FRAME, TIME_FORMAT_MEDIA_TIME));
    EXPECT_EQ(seeking->IsUsingTimeFormat(preferred), S_FALSE);

    // Both numbers are frames because of the format set above. In media time they would be units
    // of 100 nanoseconds.
    seeking->SetPositions(15, AM_SEEKING_AbsolutePositioning, 45, AM_SEEKING_AbsolutePositioning);
    seeking->SetRate(2);
    std::array<int64_t, 5> frames{};
    seeking->GetCurrentPosition(frames[0]); // nothing is shown yet, so the renderer must ask the decoder
    seeking->GetPositions(frames[1], frames[2]);
    seeking->GetAvailable(frames[3], frames[4]);
    // In order: the current position, the start and stop that were set, and the earliest and
    // latest frame that can be reached.
    EXPECT_EQ(frames, (std::array<int64_t, 5>{15, 15, 45, 0, 60}));
    double rate = 0;
    EXPECT_TRUE(seeking->GetRate(rate) == S_OK && rate == 2);
}

TEST_F(GraphMovie, PlanesCarryTheSamePictureAndTheRendererKnowsItsPlace) {
    const auto renderer = CreateMovieRenderer(true);
    const Ref<D_IGraphBuilder> built = CreateFilterGraph(PictureForm::YV12);
    built->AddFilter(*renderer, "MovieRenderer");
    ASSERT_EQ(built->RenderFile(MovieFilePath("colors.mp4")), S_OK);
    Query<D_IMediaControl>(*built)->Run();
    Run(-1, StepTime);
    RenderedPicture picture;
    ASSERT_TRUE(Eventually([&] { return renderer->TakeNewFrame(picture); }));
    // Each pixel of this plane holds u and then v. 90 and 240 are the values of red in video
    // levels, and would be swapped if the planes were joined in the wrong order.
    EXPECT_NEAR(picture.uv.At(8, 14)[0], 90, 4); // red
    EXPECT_NEAR(picture.uv.At(8, 14)[1], 240, 4);

    const Ref<D_IMediaSeeking> seeking = Query<D_IMediaSeeking>(*renderer);
    ASSERT_EQ(seeking->SetTimeFormat(TIME_FORMAT_FRAME), S_OK);
    int64_t frame = 0; // the next frame, which the renderer holds ready
    // The renderer takes its next frame on another thread, so the position may lag behind for a
    // moment and is asked for repeatedly.
    EXPECT_TRUE(Eventually([&] { return seeking->GetCurrentPosition(frame) == S_OK && frame == 1; }));
}

} // namespace

} // namespace ReRuv
