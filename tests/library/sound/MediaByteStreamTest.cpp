/*
 * Takes a byte stream over five bytes in memory through one asynchronous read at a time, from
 * BeginRead over the read thread and the callback to EndRead. It then checks that the last
 * reference may be dropped inside a callback.
 */
#include "library/sound/convert/MediaByteStream.h"

#include <gtest/gtest.h>

#include <future>

namespace ReRuv {
namespace {

TEST(MediaByteStream, ReadsAsideOneAtATimeAndMayEndInTheCallback) {
    const auto file = CreateMemoryStream(std::vector<uint8_t>{0, 1, 2, 3, 4});
    Ref<D_SoundConvertMFByteStream> stream = CreateSoundConvertMFByteStream(*file, 5);
    EXPECT_FALSE(Query<D_IUnknown>(*stream));
    EXPECT_TRUE(Query<D_IMFAttributes>(*stream));
    std::vector<uint8_t> out(4);
    size_t count = 0;
    uint64_t position = 0;
    EXPECT_EQ(stream->Seek(D_IMFByteStream::msoCurrent, 2, &position), S_OK);
    EXPECT_EQ(position, 2u);

    std::promise<Ref<D_IMFAsyncResult>> done;
    ASSERT_EQ(stream->BeginRead(
                  out, [&](D_IMFAsyncResult& result) { done.set_value(&result); }, nullptr),
              S_OK);
    // The first read stays pending until the thread is started, so these calls surely meet it.
    EXPECT_EQ(stream->BeginRead(out, {}, nullptr), E_FAIL);
    EXPECT_EQ(stream->Read(out, count), E_FAIL);
    EXPECT_EQ(stream->SetCurrentPosition(0), S_OK); // must succeed without an effect
    ASSERT_EQ(stream->StartReadThread(), S_OK);
    const Ref<D_IMFAsyncResult> result = done.get_future().get();
    // Only the result that the callback received can end the read.
    EXPECT_EQ(stream->EndRead(*MakeSelfCounted<SelfCounted<D_IMFAsyncResult>>(), count), E_FAIL);
    ASSERT_EQ(stream->EndRead(*result, count), S_OK);
    EXPECT_EQ(count, 3u);
    // Three bytes were left after position 2, so the fourth keeps its old value.
    EXPECT_EQ(out, (std::vector<uint8_t>{2, 3, 4, 0}));
    EXPECT_TRUE(stream->IsEndOfStream());

    std::promise<void> begun, gone;
    const auto dropLast = [&](D_IMFAsyncResult&) {
        // Waits until BeginRead has returned, since the stream must not vanish during that call.
        begun.get_future().wait();
        stream = nullptr;
        gone.set_value();
    };
    stream->BeginRead(out, dropLast, nullptr);
    begun.set_value();
    gone.get_future().wait();
}

} // namespace

} // namespace ReRuv
