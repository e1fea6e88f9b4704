// The memory reader, and the graph that it heads for MP3 files.
#include "library/mediagraph/Mp3Graph.h"
#include "library/mediagraph/base/Allocator.h"
#include "library/mediagraph/source/AsyncReader.h"
#include "library/sound/convert/SoundConverter.h"
#include "platform/system/Files.h"
#include "tests/library/mediagraph/TestFilters.h"
#include "tests/support/TestData.h"

namespace ReRuv {
namespace {

// Media times stand for byte positions here, one second to a byte, so a request from 1 to 4 asks
// for bytes 1, 2 and 3. The tests talk to the reader's pin directly and leave the graph of the
// base class empty.
class Reader : public GraphRun {
protected:
    Reader() {
        // Four buffers of four bytes: three requests can be under way together, and one for five
        // bytes is too big.
        ALLOCATOR_PROPERTIES properties{4, 4};
        EXPECT_EQ(pin->RequestAllocator(*NewMemAllocator(), properties, allocator), S_OK);
        allocator->Commit();
    }
    ~Reader() override { allocator->Decommit(); }

    // The start doubles as the cookie, so an answer tells which request it belongs to.
    HRESULT Request(int from, int to) {
        Ref<D_IMediaSample> sample;
        allocator->GetBuffer(sample, {});
        sample->SetTime(from * OneSecond, to * OneSecond);
        return pin->Request(*sample, uintptr_t(from));
    }
    using Answer = std::tuple<HRESULT, uintptr_t, Bytes>;
    // Copies the bytes out, because the sample is let go on return. Without S_OK the bytes stay
    // empty, and the answer is judged by its result and cookie.
    Answer Next(uint32_t milliseconds = 30'000) {
        Ref<D_IMediaSample> sample;
        uintptr_t cookie = 0;
        const HRESULT result = pin->WaitForNext(milliseconds, sample, cookie);
        return {result, cookie,
                result == S_OK ? Bytes(sample->Data().begin(), sample->Data().end()) : Bytes{}};
    }

    // The order of these members counts: the reader is built on the stream, and the pin is asked
    // of the reader.
    const Bytes data{0, 1, 2, 3, 4, 5};
    D_CMemStream stream{data, D_CMemStream::NoRateLimit};
    D_CMemReader reader{stream, {.majortype = MEDIATYPE_Stream}};
    const Ref<D_IAsyncReader> pin = Query<D_IAsyncReader>(*reader.PinAt(0));
    Ref<D_IMemAllocator> allocator;
};

TEST_F(Reader, AnswersInOrderAndCutsRequestsAtTheEnd) {
    EXPECT_EQ(Request(0, 5), VFW_E_BUFFER_OVERFLOW);
    // Of the six bytes, 4 to 7 can give two and 9 to 12 none. Both are accepted all the same; the
    // failure shows in the answer.
    for (const int from : {1, 4, 9}) ASSERT_EQ(Request(from, from + 3), S_OK);
    EXPECT_EQ(Next(), Answer(S_OK, 1, {1, 2, 3}));
    EXPECT_EQ(Next(), Answer(S_OK, 4, {4, 5}));
    EXPECT_EQ(Next(), Answer(E_FAIL, 9, {}));
    EXPECT_EQ(Next(1), Answer(VFW_E_TIMEOUT, 0, {}));

    Bytes out(3);
    // Two of the three bytes exist, hence S_FALSE, and the last one keeps the zero that it had.
    EXPECT_EQ(pin->SyncRead(4, out), S_FALSE);
    EXPECT_EQ(out, (Bytes{4, 5, 0}));
    TestSink pushedInto;
    EXPECT_TRUE(Failed(reader.PinAt(0)->Connect(pushedInto.Pin(), nullptr)));
}

TEST_F(Reader, FillsASampleAtOnceWhereItsSourceIsAligned) {
    Ref<D_IMediaSample> sample;
    allocator->GetBuffer(sample, {});
    sample->SetTime(3 * OneSecond, 7 * OneSecond);
    EXPECT_EQ(pin->SyncReadAligned(*sample), S_OK);
    EXPECT_TRUE(std::ranges::equal(sample->Data(), Bytes{3, 4, 5}));

    struct InFours : D_CFileStream {
        using D_CFileStream::D_CFileStream;
        int32_t ReadAlignment() override { return 4; }
    } inFours(CreateMemoryStream(data));
    D_CAsyncReader other(inFours, {});
    const Ref<D_IAsyncReader> aligned = Query<D_IAsyncReader>(*other.PinAt(0));
    sample->SetTime(3 * OneSecond, 7 * OneSecond);
    // A start of 3 is no multiple of four, so the read and the queued request are both refused.
    EXPECT_EQ(aligned->SyncReadAligned(*sample), VFW_E_BADALIGN);
    EXPECT_EQ(aligned->Request(*sample, 0), VFW_E_BADALIGN);
    // The start fits now. Only bytes 4 and 5 are left of what was asked, which S_FALSE tells.
    sample->SetTime(4 * OneSecond, 12 * OneSecond);
    EXPECT_EQ(aligned->SyncReadAligned(*sample), S_FALSE);
    EXPECT_TRUE(std::ranges::equal(sample->Data(), Bytes{4, 5}));
}

TEST_F(Reader, AFlushGivesBackWhatWasQueuedAndFreesWhoeverWaits) {
    stream.LockStream(); // keeps the worker in its first read, if it gets there
    Request(0, 1);
    Request(1, 2);
    // On a thread of its own, since a flush may have to wait for the worker, which can't go on
    // until the stream is unlocked below.
    auto flush = std::async(std::launch::async, [&] { return pin->BeginFlush(); });
    std::vector<Answer> answers{Next()};
    stream.UnlockStream();
    EXPECT_EQ(flush.get(), S_OK);
    answers.push_back(Next());
    // Whether the worker had already taken request 0 is a matter of luck, so its answer isn't
    // checked. Request 1 must come back unread, and just once.
    EXPECT_EQ(std::ranges::count(answers, Answer(VFW_E_TIMEOUT, 1, {})), 1);
    EXPECT_EQ(Request(2, 3), VFW_E_WRONG_STATE);
    // Until the flush ends, even an endless wait must return at once.
    EXPECT_EQ(Next(Platform::WaitForever), Answer(VFW_E_WRONG_STATE, 0, {}));

    pin->EndFlush();
    Request(2, 3);
    EXPECT_EQ(Next(), Answer(S_OK, 2, {2}));
}

TEST_F(GraphRun, ASlowMemoryStreamTakesItsTime) {
    const Bytes data(1000);
    D_CMemStream stream(data, 2);
    Bytes out(600);
    size_t count = 0;
    int64_t available = 0;
    stream.ReadBytes(out, false, count);
    EXPECT_EQ(stream.ByteLength(&available), 1000);
    EXPECT_EQ(available, 600);
    // 600 bytes at 2 bytes a millisecond take 300 milliseconds, added to the second at which the
    // test clock starts. The stream sleeps on that clock, so no real time is lost.
    EXPECT_EQ(now, 1'300'000'000);
}

class Mp3Graph : public testing::Test {
protected:
    Mp3Graph() { MediaGraph_Initialize(); }
    ~Mp3Graph() override {
        MediaGraph_Terminate();
        EXPECT_EQ(D_CBaseObject::ObjectCount(), 0);
    }

    static Bytes File(const std::string& name) {
        return Platform::ReadWholeFile(TestSupport::TestDataFolder() + "/library/mediagraph/files/" + name)
            .value();
    }
    static std::shared_ptr<const WaveData> Decode(const Bytes& file, SkippedFormats method) {
        // The flags name formats to skip, so the complement skips all but one: `SkipMp3` as the
        // method leaves just the direct decoder.
        const auto converter = SoundConverter::Open(CreateMemoryStream(file), ~method);
        return converter ? converter->DecodeAll(1'000'000) : nullptr;
    }

    const Bytes stereo = File("stereo-32000.mp3"), mono = File("mono-16000.mp3");
};

TEST_F(Mp3Graph, GivesTheSamplesOfTheDirectWay) {
    for (const Bytes& file : {stereo, mono}) {
        const auto direct = Decode(file, SkipMp3), graph = Decode(file, SkipMp3Graph);
        ASSERT_TRUE(direct && graph);
        // Guards against two silent results that would compare as equal.
        EXPECT_GT(std::ranges::max(direct->samples), 8000);
        EXPECT_EQ(graph->format, direct->format);
        EXPECT_EQ(graph->samples, direct->samples);
    }
    EXPECT_FALSE(Decode(Bytes(5000, 'x'), SkipMp3Graph));
}

TEST_F(Mp3Graph, KeepsThePitchOfAFileWhoseFormatChanges) {
    Bytes both = mono;
    both.insert(both.end(), stereo.begin(), stereo.end());
    EXPECT_FALSE(Decode(both, SkipMp3));
    const auto whole = Decode(both, SkipMp3Graph), first = Decode(mono, SkipMp3),
               second = Decode(stereo, SkipMp3);
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->format, second->format);
    ASSERT_EQ(whole->FrameCount(), 2 * first->FrameCount() + second->FrameCount());
    // A mono sample becomes two stereo frames, thus four values. Sample 3 starts at index 12, and
    // 13 is the right channel of its first frame. The second frame isn't compared.
    for (size_t i = 0; i < first->samples.size(); ++i)
        ASSERT_EQ(whole->samples[4 * i + 1], first->samples[i]);
    EXPECT_TRUE(std::ranges::equal(std::span(whole->samples).last(second->samples.size()), second->samples));
}

} // namespace

} // namespace ReRuv
