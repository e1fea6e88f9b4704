/*
 * Plays an indexed Theora stream against the clock of `ClockedMovie`. Time frames count at the
 * constant frame rate, and `SeekFrame` translates one into the packet whose picture covers it and
 * asks the stock for that. Nothing is decoded here: `RefreshImage` waits until the stock has the
 * picture, then hands it on in the wanted form.
 */
#include "library/movie/TheoraMovie.h"

#include "library/core/Log.h"
#include "library/core/Math.h"
#include "library/movie/ClockedMovie.h"
#include "library/movie/TheoraFrameStock.h"

#include <algorithm>

namespace ReRuv {
namespace {

MovieInfo InfoOf(const TheoraStream& stream) {
    // The last value is the length of a frame in microseconds: 40000 at 25 frames per second.
    return {stream.Width(), stream.Height(), stream.FrameCount(), DoubleToInt64(1e6 / stream.FrameRate())};
}

class TheoraMovie : public ClockedMovie {
public:
    TheoraMovie(std::unique_ptr<TheoraStream> opened, int soundHandle)
        : ClockedMovie(InfoOf(*opened), opened->FrameRate(), soundHandle), stream(std::move(opened)),
          stock(*stream) {}

    bool StartDecoding() { return stock.Start(); }

    bool Seek(int milliseconds) override {
        // A time at or past the end is refused: 250 frames at 25 per second last 10000 ms, so 9999
        // is the last that is passed on.
        return milliseconds < TotalTime() && ClockedMovie::Seek(milliseconds);
    }
    int Tell() override { return TruncateToInt(currentFrame * 1000.0 / stream->FrameRate()); }

    void RefreshImage(MoviePicture& picture, FrameForm wanted) override {
        const YuvBuffer* frame = stock.WaitForWanted();
        // Without a picture for this packet, `picture` keeps what it had.
        if (!frame) return;
        picture.Set(frame->Planes(), wanted);
        if (picture.Form() == FrameForm::None)
            LogText("Theora ムービーデコードフレームストック用画像バッファの確保に失敗しました\n");
    }

private:
    int64_t TotalTime() const { return DoubleToInt64(1000.0 / stream->FrameRate() * stream->FrameCount()); }

    int GetCurrentFrame() const override { return currentFrame; }
    void Advance(int step) override {
        // When decoding lags, this may land short of the full step, at a frame that the allowed
        // number of packets can reach.
        SeekFrame(stream->FrameInReach(currentFrame, currentFrame + step, MostFramesAtOnce()));
    }
    bool SoundOutlastsVideo() const override { return SoundLength() > TotalTime(); }

    bool SeekFrame(int frame) override {
        currentFrame = frame;
        // Several time frames can share a packet; wanting the same one again costs no decoding
        // while it is in stock.
        stock.Want(stream->PacketOf(frame));
        return true;
    }

    std::unique_ptr<TheoraStream> stream;
    // Refers to `*stream`, so it must stay declared after it: it is then destroyed first, which
    // ends the decoding thread while the stream still exists.
    TheoraFrameStock stock;
    int currentFrame = 0;
};

} // namespace

std::unique_ptr<TheoraStream> IndexTheoraFile(std::unique_ptr<FileStream> file) try {
    return TheoraStream::Open(std::move(file));
} catch (const std::bad_alloc&) {
    LogText("Theora ムービーデコード処理用のメモリ確保に失敗しました\n");
    return nullptr;
}

std::unique_ptr<MoviePath> TheoraMovie_Open(std::unique_ptr<TheoraStream> stream, int soundHandle) try {
    auto movie = std::make_unique<TheoraMovie>(std::move(stream), soundHandle);
    if (movie->StartDecoding()) return movie;
    LogText("Theora ムービーデコード用スレッドの作成に失敗しました\n");
    return nullptr;
} catch (const std::bad_alloc&) {
    LogText("Theora ムービーデコードフレームストック用のメモリ確保に失敗しました\n");
    return nullptr;
}

} // namespace ReRuv
