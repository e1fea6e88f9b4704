// A movie that the system's reader decodes on the main thread, as its frames fall due.
#include "library/movie/ClockedMovie.h"
#include "library/movie/PlatformMovie.h"
#include "platform/media/MovieReader.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace ReRuv {
namespace {

using Platform::MediaTimePerSecond;
using Platform::VideoFormat;

std::function<bool(std::string_view)> refusal;

// value * numerator / denominator, clamped to 32 bits.
int ScaleToInt(int64_t value, int64_t numerator, int64_t denominator) {
    return int(std::clamp<__int128>(__int128(value) * numerator / denominator, INT32_MIN, INT32_MAX));
}

int64_t TimeOfFrame(int frame, const VideoFormat& format) {
    return int64_t(__int128(frame) * format.frameRate.denominator * MediaTimePerSecond /
                   format.frameRate.numerator);
}

// Time stamps are rounded, often to milliseconds, so a frame may begin up to a quarter of its length early.
int FrameOfTime(int64_t time, const VideoFormat& format) {
    return ScaleToInt(time + TimeOfFrame(1, format) / 4, format.frameRate.numerator,
                      format.frameRate.denominator * MediaTimePerSecond);
}

MovieInfo InfoOf(const VideoFormat& format) {
    return {format.width, format.height, std::max(FrameOfTime(format.duration, format), 1),
            TimeOfFrame(1, format) / 10};
}

class SourceReaderMovie : public ClockedMovie {
public:
    SourceReaderMovie(std::unique_ptr<MovieFile> opened, std::unique_ptr<Platform::MovieReader> given)
        : ClockedMovie(InfoOf(given->Format()),
                       double(given->Format().frameRate.numerator) / given->Format().frameRate.denominator,
                       given->Format().hasSound
                           ? LoadMovieSound(opened->Path(), MovieSoundFormat::PlatformMedia)
                           : -1),
          file(std::move(opened)), reader(std::move(given)) {}

    void SetVolume(int volume) override { ClockedMovie::SetVolume(std::clamp(volume, 0, FullMovieVolume)); }

    int Tell() override {
        const Platform::Ratio rate = reader->Format().frameRate;
        return ScaleToInt(targetFrame, rate.denominator * int64_t(1000), rate.numerator);
    }

    void RefreshImage(MoviePicture& picture, FrameForm wanted) override {
        ReadFrame();
        if (!shown.IsEmpty()) picture.Set(shown.Planes(), wanted);
    }

private:
    int GetCurrentFrame() const override { return targetFrame; }

    void Advance(int step) override {
        const int due = targetFrame + step, missed = due - std::exchange(lastDue, due).value_or(due);
        if (missed >= longGap && SeekFrame(due)) return;
        // A single missed frame is still shown; the next update catches up.
        targetFrame += step == 2 ? 1 : std::min(step, MostFramesAtOnce());
    }

    bool SeekFrame(int frame) override {
        if (!reader->Seek(TimeOfFrame(frame, reader->Format()))) return false;
        targetFrame = frame;
        lastDue.reset();
        ahead.reset();
        hasJumped = true;
        return true;
    }

    // Takes the last frame that begins no later than the target. A later one is kept in `ahead`, unless there
    // is nothing else to show after a seek.
    void ReadFrame() {
        while (hasJumped || shownFrame < targetFrame) {
            if (!ahead) ahead = reader->ReadFrame();
            if (!ahead) return;
            const int frame = FrameOfTime(ahead->time, reader->Format());
            if (frame > targetFrame && !hasJumped) return;
            Keep(*ahead);
            ahead.reset();
            shownFrame = frame;
            hasJumped = false;
        }
    }

    void Keep(const Platform::VideoFrame& frame) {
        const int width = reader->Format().width, height = reader->Format().height;
        const int uvWidth = (width + 1) / 2, uvHeight = (height + 1) / 2;
        shown.Assign({frame.y.pixels, width, height, frame.y.pitch},
                     {frame.u.pixels, uvWidth, uvHeight, frame.u.pitch},
                     {frame.v.pixels, uvWidth, uvHeight, frame.v.pitch});
    }

    std::unique_ptr<MovieFile> file;
    std::unique_ptr<Platform::MovieReader> reader;
    std::optional<Platform::VideoFrame> ahead; // read, but not yet due
    YuvBuffer shown;
    int shownFrame = 0, targetFrame = 0;
    // With so many frames missed since the last update, a seek is faster than decoding them all. The first
    // update after a seek never seeks, since the seek itself may have taken long.
    const int longGap = std::max(300, FrameOfTime(10 * MediaTimePerSecond, reader->Format()));
    std::optional<int> lastDue = 0; // none after a seek
    bool hasJumped = true;          // `shown` is empty, or from before a seek
};

} // namespace

void SetSourceReaderRefusal(std::function<bool(std::string_view path)> refuses) {
    refusal = std::move(refuses);
}

std::unique_ptr<MoviePath> OpenSourceReaderMovie(std::string_view path) {
    std::unique_ptr<Platform::MovieReader> reader;
    auto file = std::make_unique<MovieFile>();
    const bool opened = file->Open(path, MovieFile::CopyName::Plain, [&](const std::string& place) {
        auto bytes = refusal && refusal(place) ? std::nullopt : OpenMovieBytes(place);
        reader = bytes ? Platform::MovieReader::Open(std::move(*bytes), MostMoviePixels) : nullptr;
        return reader != nullptr;
    });
    return opened ? std::make_unique<SourceReaderMovie>(std::move(file), std::move(reader)) : nullptr;
}

} // namespace ReRuv
