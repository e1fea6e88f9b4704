/*
 * Checks when renderers hold, show or drop a sample, how they report the end of a stream or an
 * error, and how video renderers pace, convert and count frames. Most tests connect a test source
 * to a renderer in a graph, run it, push samples and move the clock by hand. A push that has to
 * wait for the clock goes to another thread, because the test's own thread must stay free to move
 * it. Results are read from the sink's bytes, the graph's events, the quality messages sent
 * upstream or the renderer's counters.
 */
#include "library/mediagraph/render/MovieRenderer.h"
#include "tests/library/mediagraph/TestFilters.h"

namespace ReRuv {
namespace {

class Renderer : public GraphRun {
protected:
    // The source and the sink, though declared below, are already in the graph when this body
    // runs, so rendering finds the sink there.
    Renderer() { EXPECT_EQ(graph->Render(source.pin), S_OK); }

    // Only the result matters: it tells whether the change of state was finished within the wait.
    HRESULT State(uint32_t milliseconds) {
        FILTER_STATE state;
        return sink.GetState(milliseconds, state);
    }

    TestSource& source = Add<TestSource>();
    TestSink& sink = Add<TestSink>();
};

TEST_F(Renderer, HoldsASampleThroughThePauseAndUntilItIsDue) {
    Control()->Pause();
    // A pause isn't complete until a sample has arrived, and none was pushed yet.
    EXPECT_EQ(State(20), VFW_S_STATE_INTERMEDIATE);
    auto push = source.PushAside(100, 200);
    EXPECT_EQ(State(30'000), S_OK);
    // Time that passes in the pause mustn't count: the sample is due 100 milliseconds after the
    // run starts, so 99 still hold it back and one more frees it.
    Pass(1000);
    RunNow();
    Pass(99);
    EXPECT_TRUE(StaysBlocked(push));
    EXPECT_EQ(sink.Received(), Bytes{});
    Pass(1);
    EXPECT_EQ(push.get(), S_OK);
    EXPECT_EQ(source.Push({2}, 50, 40), S_OK); // ends before it starts, so it is dropped
    EXPECT_EQ(sink.Received(), Bytes{1});
}

TEST_F(Renderer, TellsOfTheEndAtTheLastStopTimeUnlessThatIsNear) {
    // The two sides of the limit: with 49 milliseconds left the end is told at once, with 50 only
    // when the clock has covered them.
    for (const int left : {49, 50}) {
        RunNow();
        source.Push({1}, 0, left);
        source.pin.PushEndOfStream();
        EXPECT_EQ(Outcome(20), left == 49 ? EC_COMPLETE : EC_NONE);
        Pass(left);
        EXPECT_EQ(Outcome(), EC_COMPLETE);
        Control()->Stop();
    }
}

TEST_F(Renderer, ATypeThatItRefusesEndsTheStreamUntilAFlush) {
    sink.refusedType = MEDIATYPE_Video;
    RunNow();
    // The new type travels with the sample, so the refusal comes in the middle of the stream, long
    // after the pins agreed on sound.
    EXPECT_EQ(source.Push({1}, 0, 1000, MediaType_ForVideo(MEDIASUBTYPE_RGB8, 1, 1)), E_FAIL);
    EXPECT_NE(Outcome(), EC_NONE);
    EXPECT_EQ(sink.Pin().CheckReceiveState(), VFW_E_RUNTIME_ERROR);
    source.pin.PushBeginFlush();
    // The flush has cleared the error; S_FALSE just says that it is still going on.
    EXPECT_EQ(sink.Pin().CheckReceiveState(), S_FALSE);
    source.pin.PushEndFlush();
    EXPECT_EQ(source.Push({2}), S_OK);
    EXPECT_EQ(sink.Received(), Bytes{2});
}

TEST_F(Renderer, ASampleAfterTheEndIsAnErrorThatTheGraphHearsOf) {
    RunNow();
    // With a second left to the stop time, the normal end is still pending when the late sample
    // comes, so the error is what the graph hears first.
    source.Push({1}, 0, 1000);
    source.pin.PushEndOfStream();
    EXPECT_EQ(source.Push({2}), E_UNEXPECTED);
    EXPECT_EQ(Outcome(), EC_ERRORABORT);
    EXPECT_EQ(sink.Pin().CheckReceiveState(), VFW_E_RUNTIME_ERROR);
}

TEST_F(Renderer, StopFlushAndTheEndOfTheGraphFreeAWaitingThread) {
    const std::function<void()> ways[] = {[&] { Control()->Stop(); }, [&] { source.pin.PushBeginFlush(); }};
    for (const bool runs : {false, true})
        for (const auto& free : ways) {
            // The clock stands still in all four rounds, so nothing but the call to `free` can end
            // the wait.
            runs ? RunNow() : Control()->Pause();
            auto push = source.PushAside(100, 200);
            // Without this the call could come before the sample has arrived, and the round would
            // prove nothing.
            ASSERT_TRUE(Eventually([&] { return sink.HasPendingSample(); }));
            free();
            EXPECT_EQ(push.get(), S_OK);
            EXPECT_FALSE(sink.HasPendingSample());
            // The flush is never ended by the source, so this stop also has to make the pin ready
            // for the next round.
            Control()->Stop();
        }
    EXPECT_EQ(sink.Received(), Bytes{});

    RunNow();
    source.Push({1}, 0, 500);
    source.pin.PushEndOfStream(); // its timer must not outlive the renderer
    graph = nullptr;
    filters.clear();
    // Goes past the 500 milliseconds at which the end was due, with the renderer already
    // destroyed.
    Pass(1000);
}

TEST_F(Renderer, SeekingThatNobodyServesIsNotImplemented) {
    const Ref<D_IMediaSeeking> seeking = Query<D_IMediaSeeking>(sink);
    const Ref<D_IMediaPosition> position = Query<D_IMediaPosition>(*seeking);
    // A rate of zero is refused as an argument, while -1 passes that check and fails for want of
    // anyone upstream to take it.
    EXPECT_EQ(seeking->SetRate(0), E_INVALIDARG);
    EXPECT_EQ(position->put_Rate(-1), E_NOTIMPL);
    EXPECT_FALSE(Query<D_IDispatch>(*position));
    DispatchCall call;
    EXPECT_EQ(position->Invoke(1, "IPin", call), DISP_E_UNKNOWNINTERFACE);
    EXPECT_EQ(uint32_t(position->Invoke(1, {}, call)), 0x8007007E);
    EXPECT_EQ(position->GetIDsOfNames({}, {}), ModuleNotFoundError);
}

// Each property holds its own value, so that a call that reaches the wrong one is noticed.
struct PositionedPin : TestSource::Pin, D_IMediaPosition {
    using TestSource::Pin::Pin;
    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override {
        // Offers the position interface first and leaves all other questions to the base, so that
        // the pin can still be connected.
        return Offer<D_IMediaPosition>(*this, id, out) ? S_OK : Pin::NonDelegatingQueryInterface(id, out);
    }
    uint32_t GetTypeInfoCount() override { return 0; }
    HRESULT GetTypeInfo(uint32_t, Ref<D_ITypeInfo>&) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(std::span<const std::string_view>, std::span<int32_t>) override {
        return E_NOTIMPL;
    }
    HRESULT Invoke(int32_t, InterfaceId, DispatchCall&) override { return E_NOTIMPL; }

    // In this and the next methods the comma operator does the assignment first and then returns
    // S_OK.
    HRESULT get_Duration(double& seconds) override { return seconds = 9, S_OK; }
    HRESULT put_CurrentPosition(double seconds) override { return current = seconds, S_OK; }
    HRESULT get_CurrentPosition(double& seconds) override { return seconds = current, S_OK; }
    HRESULT put_StopTime(double seconds) override { return stop = seconds, S_OK; }
    HRESULT get_StopTime(double& seconds) override { return seconds = stop, S_OK; }
    HRESULT put_PrerollTime(double seconds) override { return preroll = seconds, S_OK; }
    HRESULT get_PrerollTime(double& seconds) override { return seconds = preroll, S_OK; }
    HRESULT put_Rate(double factor) override { return rate = factor, S_OK; }
    HRESULT get_Rate(double& factor) override { return factor = rate, S_OK; }
    HRESULT CanSeekForward(bool& can) override { return can = true, S_OK; }
    HRESULT CanSeekBackward(bool& can) override { return can = false, S_OK; }
    double current = 0, stop = 0, preroll = 0, rate = 0;
};

TEST(PositionPassThrough, HandsEachCallInSecondsToThePinUpstream) {
    TestSource source;
    PositionedPin upstream(source, "Out");
    // A pin made by hand has an empty list of types and would have nothing to propose.
    upstream.types = source.pin.types;
    TestSink sink;
    ASSERT_EQ(upstream.Connect(sink.Pin(), nullptr), S_OK);
    // Asked of the sink, not of the pin upstream, so every call below has to go through the
    // pass-through.
    const Ref<D_IMediaPosition> position = Query<D_IMediaPosition>(sink);
    position->put_CurrentPosition(1);
    position->put_StopTime(2);
    position->put_PrerollTime(3);
    position->put_Rate(4);
    std::array<double, 5> values{};
    position->get_CurrentPosition(values[0]);
    position->get_StopTime(values[1]);
    position->get_PrerollTime(values[2]);
    position->get_Rate(values[3]);
    position->get_Duration(values[4]);
    EXPECT_EQ(values, (std::array<double, 5>{1, 2, 3, 4, 9}));
    // Both start as the opposite of what the pin answers, so a call that sets nothing is noticed.
    bool forward = false, backward = true;
    position->CanSeekForward(forward);
    position->CanSeekBackward(backward);
    EXPECT_TRUE(forward && !backward);
    // No graph is there to part the pins, so both sides are disconnected before the locals are
    // destroyed.
    sink.Pin().Disconnect();
    upstream.Disconnect();
}

TEST(FramePacing, SchedulesEarlyFramesAndDropsLateOnesOnlyWhenDrawingIsSlow) {
    using Decision = FramePacing::Decision;
    FramePacing pacing;
    // Makes a frame of 40 milliseconds from its start and the present stream time.
    const auto frame = [](int start, int now) {
        return FramePacing::Frame{start * OneMillisecond, (start + 40) * OneMillisecond,
                                  now * OneMillisecond};
    };
    const Decision early = pacing.Decide(frame(10, 0));
    EXPECT_EQ(early.when, Decision::AtStart);
    EXPECT_EQ(early.start, 10 * OneMillisecond);
    // 30 milliseconds late, yet drawn, as no slow drawing has been noted so far.
    EXPECT_EQ(pacing.Decide(frame(50, 80)).when, Decision::Now);
    // Each millisecond of lateness takes one from 1000: 300 late gives 700. 600 late would give
    // 400, but the value stops at 500.
    EXPECT_EQ(pacing.QualityOf(frame(90, 390)).proportion, 700);
    EXPECT_EQ(pacing.QualityOf(frame(90, 690)).proportion, 500);

    for (int i = 0; i < 10; ++i) pacing.NoteDrawTime(30 * OneMillisecond);
    EXPECT_EQ(pacing.QualityOf(frame(90, 90)).type, Quality::Flood);
    // As late as the frame at 50 that was drawn, but now drawing takes 30 of the 40 milliseconds
    // between frames, so it is dropped.
    EXPECT_EQ(pacing.Decide(frame(90, 120)).when, Decision::Drop);
    EXPECT_EQ(pacing.Decide(frame(130, 121)).when, Decision::Now); // early, but it follows a gap
    EXPECT_LT(pacing.Decide(frame(170, 151)).start, 170 * OneMillisecond);
}

class MovieRenderer : public GraphRun {
protected:
    // Runs the graph before it returns, so a test can push at once. `planes` goes to the renderer,
    // which then also delivers the picture as Y and UV planes.
    D_CMovieRender& Start(const AM_MEDIA_TYPE& type, bool planes = false) {
        source = &Add<TestSource>(std::vector{type});
        auto& renderer = Add<D_CMovieRender>(planes);
        EXPECT_EQ(graph->Render(source->pin), S_OK);
        RunNow();
        return renderer;
    }
    // The row behind the last one marks the end, so the padding of the rows is included.
    static Bytes Pixels(const BaseImage& image) { return {image.pixels, image.Row(image.height)}; }

    TestSource* source = nullptr;
    RenderedPicture picture;
};

TEST_F(MovieRenderer, TurnsRowsOverSkipsShortSamplesAndFollowsANewType) {
    auto& renderer = Start(MediaType_ForVideo(MEDIASUBTYPE_RGB24, 1, 2));
    AM_MEDIA_TYPE paletted = MediaType_ForVideo(MEDIASUBTYPE_RGB8, 2, -1);
    // Gives a color for index 0 only; index 1 is expected to turn out black.
    paletted.format.insert(paletted.format.end(), {10, 20, 30, 0});
    EXPECT_EQ(renderer.PinAt(0)->QueryAccept(paletted), S_OK); // the question alone changes nothing
    EXPECT_EQ(renderer.PinAt(0)->QueryAccept(MediaType_ForVideo(MEDIASUBTYPE_RGB8, 0, 1)), S_FALSE);

    // A row of one pixel has 3 bytes, padded to 4, so two rows need 8. With 7 the sample is
    // skipped.
    source->Push({1, 2, 3, 0, 4, 5, 6});
    EXPECT_FALSE(renderer.TakeNewFrame(picture));
    source->Push({1, 2, 3, 0, 4, 5, 6, 0});
    ASSERT_TRUE(renderer.TakeNewFrame(picture));
    // A positive height means that the bottom row comes first, so the rows change places.
    EXPECT_EQ(Pixels(picture.colors), (Bytes{4, 5, 6, 0, 1, 2, 3, 0}));
    EXPECT_FALSE(renderer.TakeNewFrame(picture));

    source->Push({0, 1, 0, 0}, 0, 0, paletted);
    ASSERT_TRUE(renderer.TakeNewFrame(picture));
    EXPECT_EQ(picture.colors.format.palette[0], (PaletteEntry{10, 20, 30, 255}));
    EXPECT_EQ(picture.colors.format.palette[1], (PaletteEntry{0, 0, 0, 255}));
}

TEST_F(MovieRenderer, SortsYuvIntoPlanesAndMakesColorsOfTheFirstPictureOnly) {
    auto& renderer = Start(MediaType_ForVideo(MEDIASUBTYPE_YV12, 4, 2), true);
    for (const bool isFirst : {true, false}) {
        source->Push({1, 2, 3, 4, 5, 6, 7, 8, 20, 21, 10, 11});
        ASSERT_TRUE(renderer.TakeNewFrame(picture));
        EXPECT_EQ(Pixels(picture.y), (Bytes{1, 2, 3, 4, 5, 6, 7, 8}));
        // YV12 stores the V plane, 20 and 21, before the U plane, 10 and 11. The result has them
        // in pairs with U first.
        EXPECT_EQ(Pixels(picture.uv), (Bytes{10, 20, 11, 21}));
        EXPECT_EQ(picture.colors.pixels != nullptr, isFirst);
    }
}

TEST_F(MovieRenderer, ReportsItsLatenessKeepsCountAndCanBeSlowed) {
    auto& renderer = Start(MediaType_ForVideo(MEDIASUBTYPE_RGB32, 1, 1));
    for (int frame = 1; frame <= 10;
         ++frame) { // drawn 8 milliseconds early by design: 10 and 30 late in turn
        Pass(frame % 2 ? 80 : 120);
        source->Push({0, 0, 0, 0}, frame * 100 - 22, frame * 100 + 78);
    }
    // The last frame was 30 milliseconds late, and 1000 less 30 is 970.
    EXPECT_EQ(source->pin.lastProportion, 970);
    EXPECT_EQ(renderer.get_FramesDrawn(), 10);
    // Ten frames in 5 * 80 + 5 * 120 = 1000 milliseconds are 10 a second, told in hundredths.
    EXPECT_EQ(renderer.get_AvgFrameRate(), 1000);
    EXPECT_EQ(renderer.get_AvgSyncOffset(), 8 * 20 / 9);
    // The intervals sum to 720 and their squares to 76800; (76800 - 720 * 720 / 8) / 7 is 1714,
    // whose root is 41.
    EXPECT_EQ(renderer.get_Jitter(), 41);        // seven intervals of 80 and 120, counted as eight
    // The offsets sum to 160 and their squares to 4000; (4000 - 160 * 160 / 9) / 8 is about 144,
    // whose root is 12.
    EXPECT_EQ(renderer.get_DevSyncOffset(), 12); // eight times 10 or 30, counted as nine

    renderer.Notify(*source, {.proportion = 500});
    const int64_t before = now;
    source->Push({0, 0, 0, 0});
    // The sample has the times 0 and 0 and is long overdue, so the 25 milliseconds are the
    // renderer's own sleep, which moves the test clock.
    EXPECT_EQ(now - before, 25'000'000);
}

TEST_F(MovieRenderer, ComplainsToASinkInPlaceOfItsSourceAndCountsWhatItDrops) {
    auto& renderer = Start(MediaType_ForVideo(MEDIASUBTYPE_RGB32, 1, 1));
    auto& listener = Add<TestSource>();
    renderer.SetSink(&listener.pin);
    source->Push({0, 0, 0, 0});
    // Ends before it starts, so it counts as dropped and not as drawn.
    source->Push({0, 0, 0, 0}, 50, 40);
    EXPECT_EQ(listener.pin.lastProportion, 1000);
    // Still the initial 0: the source heard nothing once a sink was set.
    EXPECT_EQ(source->pin.lastProportion, 0);
    EXPECT_EQ(renderer.get_FramesDroppedInRenderer(), 1);
}

TEST_F(GraphRun, AFrameThatIsDrawnByOtherMeansIsCountedAndSlowedToo) {
    struct Direct : D_CBaseVideoRenderer {
        Direct() : D_CBaseVideoRenderer(GUID_NULL) {}
        HRESULT TestInputType(const AM_MEDIA_TYPE&) override { return S_OK; }
        // Fails on purpose: the frame can be counted only through `DrawSample`, which is
        // overridden to report it as drawn directly.
        HRESULT PresentSample(D_IMediaSample&) override { return E_FAIL; }
        HRESULT DrawSample(D_IMediaSample* sample) override { return NoteDirectDraw(*sample), S_OK; }
    };
    auto& source = Add<TestSource>();
    auto& renderer = Add<Direct>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    RunNow();
    renderer.Notify(source, {.proportion = 500});
    const int64_t before = now;
    source.Push({0});
    EXPECT_EQ(renderer.get_FramesDrawn(), 1);
    EXPECT_EQ(now - before, 25'000'000);
}

} // namespace

} // namespace ReRuv
