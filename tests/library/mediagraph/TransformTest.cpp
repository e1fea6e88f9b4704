/*
 * Checks the filters that sit between a source and a renderer: the WAV writer, transforms that
 * copy, transforms that work in place, and the sample grabber. Small filters defined here skip,
 * double or store bytes in ways that are easy to recognize, so the sink's bytes or the written
 * file show which samples got through and how they were changed. Tests connect the graph first,
 * put in special allocators where needed, and then run it and push. What a filter or renderer
 * downstream answers mostly comes back as the result of the push.
 */
#include "library/mediagraph/base/Allocator.h"
#include "library/mediagraph/transform/SampleGrabber.h"
#include "library/mediagraph/transform/WavWriter.h"
#include "tests/library/mediagraph/TestFilters.h"

namespace ReRuv {
namespace {

using namespace std::string_literals;

// Writes each sample at the place that its times give; refuses samples that begin with '!'.
class FileWriter : public D_CBaseFilter {
public:
    FileWriter() : D_CBaseFilter(GUID_NULL) {}
    int PinCount() override { return 1; }
    D_CBasePin* PinAt(int) override { return &pin; }

    // Input pin and stream in one: samples arrive through `Receive`, and the filter upstream can
    // ask for the stream to go back and finish its header.
    struct Pin : D_CBaseInputPin, D_IStream {
        using D_CBaseInputPin::D_CBaseInputPin;
        HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override {
            return Offer<D_IStream>(*this, id, out) ? S_OK
                                                    : D_CBaseInputPin::NonDelegatingQueryInterface(id, out);
        }
        HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override {
            return type.majortype == MEDIATYPE_Stream ? S_OK : S_FALSE;
        }
        HRESULT FinishConnection(D_IPin&) override { return S_OK; }
        HRESULT EndOfStream() override { return S_OK; }
        HRESULT Receive(D_IMediaSample& sample) override {
            REFERENCE_TIME stop = 0;
            // The start time is taken as a byte position. It is set anew for each sample, so a
            // refused one doesn't shift those that follow. Samples mustn't be empty, as the first
            // byte is looked at.
            sample.GetTime(position, stop);
            return sample.Data().front() == '!' ? S_FALSE : Write(sample.Data());
        }
        HRESULT Seek(int64_t to) override { return position = to, S_OK; }
        HRESULT Write(std::span<const uint8_t> bytes) override {
            // Grows the file but never cuts it: 4 bytes at position 46 make it 50 long, and a
            // header written at 0 later leaves that length alone. The position isn't moved, so a
            // writer has to seek between pieces.
            file.resize(std::max(file.size(), size_t(position) + bytes.size()));
            std::ranges::copy(bytes, file.begin() + position);
            return S_OK;
        }
        std::string file;
        int64_t position = 0;
    } pin{*this, "In"};
};

struct OddOnly : D_CTransformFilter {
    OddOnly() : D_CTransformFilter(GUID_NULL) {}
    HRESULT AcceptsInput(const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT AcceptsConversion(const AM_MEDIA_TYPE&, const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT ProposeOutputType(int index, AM_MEDIA_TYPE& type) override {
        // The single type on offer is that of the input, which is why the input has to be
        // connected before the output.
        type = input->ConnectionType();
        return index ? S_FALSE : S_OK;
    }
    HRESULT ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& granted) override {
        // One buffer of one byte, so that a sample of two bytes can't be copied.
        return allocator.SetProperties({1, 1, 1}, granted);
    }
    HRESULT TransformSample(D_IMediaSample& from, D_IMediaSample& to) override {
        // S_FALSE tells the base class to skip the sample; the source still gets S_OK for it.
        return from.Data().front() % 2 ? CopySampleData(from, to) : S_FALSE;
    }
};

struct Doubler : D_CTransInPlaceFilter {
    // The second argument says that the filter changes the data, so samples that are read-only
    // must be copied first.
    Doubler() : D_CTransInPlaceFilter(GUID_NULL, true) {}
    HRESULT AcceptsInput(const AM_MEDIA_TYPE&) override { return S_OK; }
    // Doubles just the first byte and leaves the rest, so 3, 4 becomes 6, 4.
    HRESULT TransformInPlace(D_IMediaSample& sample) override { return *sample.GetPointer() *= 2, S_OK; }
};

TEST_F(GraphRun, TheWavWriterMakesAnExactFile) {
    auto& source = Add<TestSource>();
    // Made through its factory entry instead of `Add`, but owned by the same list, so it too
    // outlives the graph.
    filters.push_back(WavDestFactoryEntry.create());
    graph->AddFilter(*filters.back(), WavDestFactoryEntry.setup.name);
    auto& writer = Add<FileWriter>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    RunNow();
    EXPECT_EQ(source.Push({'a', 'b', 'c', 'd'}), S_OK);
    // The refusal reaches the source, and the two bytes mustn't leave a gap: `ef` has to follow
    // `abcd` directly.
    EXPECT_EQ(source.Push({'!', '!'}), S_FALSE);
    EXPECT_EQ(source.Push({'e', 'f'}), S_OK);
    // The header is complete only after the stop, when the length of the data is known.
    EXPECT_EQ(Control()->Stop(), S_OK);
    // The RIFF size is 4 for `WAVE`, 26 for the format chunk and 14 for the data chunk, 44 or 0x2C
    // in all. 8000 Hz times 2 bytes gives 16000, or 0x3E80. The `s` suffix keeps the zero bytes in
    // the string.
    EXPECT_EQ(writer.pin.file, "RIFF\x2C\0\0\0WAVEfmt \x12\0\0\0"
                               "\1\0\1\0\x40\x1F\0\0\x80\x3E\0\0\2\0\x10\0\0\0"
                               "data\6\0\0\0abcdef"s);
}

TEST_F(GraphRun, TheWavWriterCannotStopWithoutAFileToFinish) {
    auto& source = Add<TestSource>();
    auto& wav = Add<D_CWavDestFilter>();
    auto& sink = Add<TestSink>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    RunNow();
    // The sink takes the connection but offers no stream, so the header can't be finished and the
    // filter stays as it was.
    EXPECT_EQ(Control()->Stop(), E_NOINTERFACE);
    EXPECT_FALSE(wav.IsStopped());
    graph = nullptr; // the end of the graph disconnects them all the same
    EXPECT_FALSE(sink.Pin().IsConnected() || wav.Input().IsConnected() || wav.Output().IsConnected());
}

TEST_F(GraphRun, ATransformPassesTimesOnAndMaySkipASample) {
    auto& source = Add<TestSource>();
    auto& filter = Add<OddOnly>();
    auto& sink = Add<TestSink>();
    EXPECT_EQ(graph->Connect(filter.Output(), sink.Pin()),
              VFW_E_NO_ACCEPTABLE_TYPES); // a transform's input must be connected first
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    // Nothing is committed until the graph runs, so there is no buffer to be had.
    EXPECT_EQ(source.Push({1}), VFW_E_NOT_COMMITTED);
    RunNow();
    EXPECT_EQ(source.Push({2}), S_OK);
    EXPECT_EQ(source.Push({3, 3}), VFW_E_BUFFER_OVERFLOW);
    // The transform copies the bytes only, yet the sample must wait in the sink until 100, which
    // shows that the times came along.
    auto push = source.PushAside(100, 110);
    EXPECT_TRUE(StaysBlocked(push));
    Pass(100);
    EXPECT_EQ(push.get(), S_OK);
    EXPECT_EQ(sink.Received(), Bytes{1});
    source.pin.PushEndOfStream();
    EXPECT_EQ(Outcome(), EC_COMPLETE);
}

TEST_F(GraphRun, ATransformWithoutAnInputTellsItsRendererThatNothingWillCome) {
    auto& source = Add<TestSource>();
    auto& filter = Add<OddOnly>();
    Add<TestSink>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    // Disconnecting works on one pin at a time, so both ends have to be named. The transform's
    // output stays connected to the sink.
    graph->Disconnect(source.pin);
    graph->Disconnect(filter.Input());
    RunNow();
    // No source is left to send an end of stream, so the transform must send it for the renderer
    // to finish.
    EXPECT_EQ(Outcome(), EC_COMPLETE);
}

TEST_F(GraphRun, AnInPlaceFilterPassesANewTypeOnToItsOtherSide) {
    const AM_MEDIA_TYPE faster = MediaType_ForSound(2, 48000);
    auto& first = Add<TestSource>();
    auto& doubler = Add<Doubler>();
    auto& sink = Add<TestSink>();
    // Settles the first type on both sides of the filter, so that the second source finds an
    // output that already has another one.
    ASSERT_EQ(graph->Render(first.pin), S_OK);
    graph->Disconnect(first.pin);
    graph->Disconnect(doubler.Input());
    auto& second = Add<TestSource>(std::vector{faster});
    ASSERT_EQ(graph->Connect(second.pin, doubler.Input()), S_OK);
    EXPECT_TRUE(MediaType_Equals(sink.Pin().ConnectionType(), faster));
    RunNow();
    EXPECT_EQ(second.Push({3}), S_OK);
    EXPECT_EQ(sink.Received(), Bytes{6});
}

TEST_F(GraphRun, PinsAreFoundByTheirIdentifiersAndNotByTheirNames) {
    auto& doubler = Add<Doubler>();
    Ref<D_IPin> pin;
    EXPECT_EQ(doubler.FindPin(doubler.Input().QueryPinInfo().name, pin), VFW_E_NOT_FOUND);
    EXPECT_TRUE(doubler.FindPin("Out", pin) == S_OK && pin.Get() == &doubler.Output());
    auto& sink = Add<TestSink>();
    EXPECT_TRUE(sink.FindPin("In", pin) == S_OK && pin.Get() == &sink.Pin());
}

// An allocator of a foreign filter, whose samples lack `D_IMediaSample2`.
class PlainSamples : public D_CMemAllocator {
    // Still has the newer interface by inheritance but denies it when asked, which forces callers
    // onto the single setters and getters.
    struct Sample : D_CMediaSample {
        using D_CMediaSample::D_CMediaSample;
        HRESULT QueryInterface(InterfaceId id, void*& out) override {
            return id == D_IMediaSample2::Id ? E_NOINTERFACE : D_CMediaSample::QueryInterface(id, out);
        }
    };
    HRESULT AllocateBuffers() override {
        // Makes a single buffer of one byte, whatever was agreed. `samples` owns it, and the free
        // list just points to it.
        samples.push_back(std::make_unique<Sample>(*this, ObtainBlock(1), 1));
        freeSamples.push_back(samples.back().get());
        return S_OK;
    }
};

TEST_F(GraphRun, PlainSamplesKeepTheirTimesAndMarksThroughBothKindsOfTransform) {
    auto& source = Add<TestSource>();
    auto& odd = Add<OddOnly>();
    auto& doubler = Add<Doubler>();
    auto& sink = Add<TestSink>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    // Replaced after connecting, and before the pause commits the allocators, so that no stage
    // gets samples with the newer interface.
    for (StreamingPin* pin : std::array<StreamingPin*, 3>{&source.pin, &odd.Output(), &doubler.Output()})
        pin->allocator = MakeCounted<PlainSamples>();
    // In a pause the sink holds on to the first sample, which can then be examined at leisure; the
    // push has to run on another thread for that.
    Control()->Pause();

    auto push = std::async(std::launch::async, [&] {
        Ref<D_IMediaSample> sample;
        source.pin.AcquireOutputSample(sample);
        *sample->GetPointer() = 3;
        sample->SetTime(10, 20);
        sample->SetMediaTime(7, 9);
        sample->SetSyncPoint(true);
        sample->SetDiscontinuity(true);
        return source.pin.PushSample(*sample);
    });
    ASSERT_TRUE(Eventually([&] { return sink.HasPendingSample(); }));
    const AM_SAMPLE2_PROPERTIES& arrived = sink.Pin().SampleProperties();
    // Exactly these flags: the marks set above and the two that stand for valid times, with
    // nothing added on the way.
    EXPECT_EQ(arrived.sampleFlags, AM_SAMPLE_SPLICEPOINT | AM_SAMPLE_DATADISCONTINUITY | AM_SAMPLE_TIMEVALID |
                                       AM_SAMPLE_STOPVALID);
    int64_t first = 0, last = 0;
    sink.TakePendingSample()->GetMediaTime(first, last);
    EXPECT_EQ((std::array{arrived.start, arrived.stop, first, last}), (std::array<int64_t, 4>{10, 20, 7, 9}));
    // 3 is odd, so the first filter copies it, and the second doubles it.
    EXPECT_EQ(*arrived.buffer, 6);
    // Lets the waiting push return; otherwise the future would wait for it forever at the end of
    // the test.
    Control()->Stop();
}

// Adds the filters but leaves connecting to the tests, since accepted types and buffers have to be
// set before that.
class Grabber : public GraphRun {
protected:
    TestSource& source = Add<TestSource>();
    D_CSampleGrabber& grabber = Add<D_CSampleGrabber>();
    TestSink& sink = Add<TestSink>();
};

TEST_F(Grabber, ShowsEachSampleInPlaceAndMayKeepItBack) {
    Query<D_IGrabberSample>(grabber)->SetAcceptedType(
        {.majortype = MEDIATYPE_Audio, .subtype = MEDIASUBTYPE_WAVE});
    EXPECT_EQ(graph->Connect(source.pin, grabber.Input()), VFW_E_INVALIDMEDIATYPE);
    // With no subtype asked for, the format type isn't held against the sound, so the graph
    // connects.
    grabber.SetAcceptedType({.majortype = MEDIATYPE_Audio, .formattype = FORMAT_VideoInfo});
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    // One allocator serves both connections, so the grabber sees the very buffer that the sink
    // gets.
    EXPECT_EQ(source.pin.allocator, sink.Pin().allocator);

    std::vector<std::pair<REFERENCE_TIME, bool>> seen;
    grabber.SetSampleCallback(
        [&](D_IMediaSample& sample, REFERENCE_TIME, REFERENCE_TIME stop, bool typeChanged) {
            seen.emplace_back(stop / OneMillisecond, typeChanged);
            return sample.Data().front() == 2 ? S_FALSE : S_OK;
        });
    RunNow();
    source.pin.PushNewSegment(OneSecond, 2 * OneSecond, 1);
    EXPECT_EQ(source.Push({1}, 0, 10), S_OK);
    EXPECT_EQ(source.Push({2}, 0, 20), S_FALSE);
    // The callback's times include the start of the segment: one second plus 10 milliseconds gives
    // 1010. Only the first sample is marked as having a new type.
    EXPECT_EQ(seen, (decltype(seen){{1010, true}, {1020, false}}));
    EXPECT_EQ(sink.Received(), Bytes{1});
    // A quality message to the output must travel through the grabber to the source.
    EXPECT_EQ(grabber.Output().Notify(sink, {.proportion = 600}), S_OK);
    EXPECT_EQ(source.pin.lastProportion, 600);

    auto push = source.PushAside(100, 200);
    ASSERT_TRUE(Eventually([&] { return sink.HasPendingSample(); }));
    source.pin.PushBeginFlush();
    EXPECT_EQ(push.get(), S_OK);
    // The flush hasn't been ended, so new samples are turned away.
    EXPECT_EQ(source.Push({3}), S_FALSE);
}

TEST_F(Grabber, TakesSeveralSamplesUpToOneThatIsKeptBack) {
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    EXPECT_TRUE(grabber.Input().ReceiveCanBlock())
        << "must be able to block, because the renderer behind it can";
    int calls = 0;
    // Keeps back the third sample, after which the fourth mustn't be shown or passed on.
    grabber.SetSampleCallback([&](auto&&...) { return ++calls == 3 ? S_FALSE : S_OK; });
    RunNow();
    Ref<D_IMediaSample> sample;
    ASSERT_EQ(source.pin.AcquireOutputSample(sample), S_OK);
    sample->SetActualDataLength(1);
    int32_t processed = 0;
    // The same sample four times over; the count tells how many were passed on before the refusal,
    // here two.
    EXPECT_EQ(grabber.Input().ReceiveMultiple(std::vector(4, sample.Get()), processed), S_FALSE);
    EXPECT_EQ(processed, 2);
    EXPECT_EQ(sink.Received().size(), 2u);
}

TEST_F(Grabber, LetsTheSourceWriteIntoTheCallersBuffer) {
    Bytes buffer(1000);
    // The caller gives one block of memory, so two buffers can't be had from it.
    EXPECT_EQ(grabber.ProvideSampleBuffer({2, 1000, 1}, buffer.data()), E_INVALIDARG);
    // Must come before rendering, because the allocator is settled while the pins connect.
    ASSERT_EQ(grabber.ProvideSampleBuffer({1, 1000, 1}, buffer.data()), S_OK);
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    // Any other allocator is refused, as its samples wouldn't lie in the caller's memory.
    EXPECT_EQ(grabber.Input().NotifyAllocator(*NewMemAllocator(), false), E_FAIL);
    RunNow();
    source.Push({7});
    EXPECT_EQ(buffer.front(), 7);
    EXPECT_EQ(sink.lastBuffer, buffer.data());
}

TEST_F(GraphRun, AFilterThatChangesReadOnlySamplesWorksOnCopies) {
    auto& source = Add<TestSource>();
    auto& doubler = Add<Doubler>();
    auto& sink = Add<TestSink>();
    ASSERT_EQ(graph->Render(source.pin), S_OK);
    ALLOCATOR_PROPERTIES properties{1, 4, 1};
    source.pin.allocator = NewMemAllocator();
    source.pin.allocator->SetProperties(properties, properties);
    // The second argument declares the samples read-only, which the doubler learns after the
    // connection is made.
    ASSERT_EQ(doubler.Input().NotifyAllocator(*source.pin.allocator, true), S_OK);
    RunNow();
    EXPECT_EQ(source.Push({3, 4}), S_OK);
    EXPECT_EQ(sink.Received(), (Bytes{6, 4}));
    Ref<D_IMediaSample> original;
    // The allocator has a single buffer, so this is the memory that was pushed. It still holds 3,
    // while the sink got the 6 from a copy.
    source.pin.AcquireOutputSample(original);
    EXPECT_EQ(*original->GetPointer(), 3);
}

} // namespace

} // namespace ReRuv
