/*
 * Decodes movies and sounds that are pulled through a reader pin, and hands them out piece by
 * piece as media samples. `DecodeNext` advances the decoder and returns the times of the piece;
 * `Fill` then writes that same piece into a sample, so it must come before the next `DecodeNext`.
 * The constructors set the media type, the sample size and the duration from the opened decoder,
 * and a decoder that can't be opened gives a null stream.
 */
#include "library/mediagraph/source/DecodedStreams.h"

#include "library/core/Math.h"
#include "library/image/YuvPlanes.h"
#include "library/sound/convert/SoundConverter.h"
#include "platform/media/MovieReader.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Times pass between the movie reader and the graph without conversion, which is right only if
// both use the same unit.
static_assert(Platform::MediaTimePerSecond == OneSecond);

// Returns the number of bytes read; 0 at the end and after an error.
int64_t Pull(D_IAsyncReader& file, int64_t position, std::span<uint8_t> out) {
    // The request is cut to the remaining bytes, so anything but `S_OK` is a real failure. At or
    // beyond the end the count is 0 or negative, and no read is made.
    const int64_t count = std::min(int64_t(out.size()), file.Length() - position);
    return count > 0 && file.SyncRead(position, out.first(size_t(count))) == S_OK ? count : 0;
}

// Gives a pin the interface of a file. It keeps its own position, because the pin's reads each
// name theirs.
class PulledFile final : public FileStream {
public:
    explicit PulledFile(Ref<D_IAsyncReader> pin) : reader(std::move(pin)) {}

    size_t Read(std::span<uint8_t> out) override {
        const int64_t count = Pull(*reader, position, out);
        position += count;
        return size_t(count);
    }
    void Seek(int64_t to) override { position = std::clamp<int64_t>(to, 0, Size()); }
    int64_t Tell() const override { return position; }
    int64_t Size() const override { return reader->Length(); }

private:
    const Ref<D_IAsyncReader> reader;
    int64_t position = 0;
};

class PictureStream final : public DecodedStream {
public:
    PictureStream(std::unique_ptr<Platform::MovieReader> opened, PictureForm form)
        : reader(std::move(opened)), width(reader->Format().width), height(reader->Format().height) {
        // YV12 halves the colour planes in both directions, so a picture with an odd side falls
        // back to RGB32.
        const bool isYV12 = form == PictureForm::YV12 && width % 2 == 0 && height % 2 == 0;
        // The negative height marks rows that run from top to bottom, the order in which `Fill`
        // writes them.
        type = MediaType_ForVideo(isYV12 ? MEDIASUBTYPE_YV12 : MEDIASUBTYPE_RGB32, width, -height);
        // For 640 x 480, YV12 takes 307,200 / 2 * 3 = 460,800 bytes and RGB32 takes 1,228,800.
        sampleSize = isYV12 ? width * height / 2 * 3 : width * height * 4;
        duration = reader->Format().duration;
        // Kept as a fraction of a step: 30,000 / 1,001 frames per second give about 333,666.7.
        frameTime =
            double(OneSecond) * reader->Format().frameRate.denominator / reader->Format().frameRate.numerator;
    }

    void Seek(REFERENCE_TIME time) override { reader->Seek(time); }

    std::optional<Piece> DecodeNext() override {
        const std::optional<Platform::VideoFrame> frame = reader->ReadFrame();
        if (!frame) return std::nullopt;
        // Only pointers into the reader's memory are kept; the pixels are copied in `Fill`.
        y = {frame->y.pixels, width, height, frame->y.pitch};
        // Rounded up, so an odd last column or row still has its colour: a width of 5 gives 3.
        u = {frame->u.pixels, (width + 1) / 2, (height + 1) / 2, frame->u.pitch};
        v = {frame->v.pixels, u.width, u.height, frame->v.pitch};
        return Piece{frame->time, frame->time + DoubleToInt64(frameTime)};
    }

    void Fill(D_IMediaSample& sample) override {
        sample.SetActualDataLength(sampleSize);
        type.subtype == MEDIASUBTYPE_YV12 ? WriteYV12(sample.GetPointer()) : WriteRgb32(sample.GetPointer());
    }

private:
    void WriteYV12(uint8_t* out) const {
        // V comes before U in YV12. Copying row by row leaves out the padding that the pitch may
        // add, so the planes follow each other without gaps.
        for (const MoviePlane& plane : {y, v, u})
            for (int row = 0; row < plane.height; ++row) out = std::copy_n(plane.Row(row), plane.width, out);
    }

    void WriteRgb32(uint8_t* out) {
        BaseImage image{.width = width, .height = height, .pitch = width * 4, .pixels = out};
        SetupColorFormatXRGB8(image.format);
        paired.Assign(y, u, v);
        ConvertYuvToRgb(paired.Planes(), image);
    }

    const std::unique_ptr<Platform::MovieReader> reader;
    const int width, height;
    MoviePlane y, u, v; // the last frame; `reader` owns the pixels
    YuvBuffer paired;
};

class PcmStream final : public DecodedStream {
public:
    explicit PcmStream(std::unique_ptr<SoundConverter> opened)
        : sound(std::move(opened)), format(sound->GetFormat()) {
        // Must have its full size before the first read, since its size limits how much `Read`
        // delivers.
        samples.resize(size_t(PieceFrames * format.channels));
        type = MediaType_ForSound(format.channels, format.sampleRate);
        sampleSize = PieceFrames * format.BlockAlign();
        duration = TimeOf(sound->FrameCount());
    }

    void Seek(REFERENCE_TIME time) override {
        // Turns a time into a frame number: half a second, 5,000,000 steps, at 44,100 Hz is frame
        // 22,050.
        sound->SeekSample(int64_t(MultiplyDivide(uint64_t(time), uint64_t(format.sampleRate), OneSecond)));
    }

    std::optional<Piece> DecodeNext() override {
        const int64_t first = sound->Position();
        frames = int32_t(sound->Read(samples));
        if (frames == 0) return std::nullopt;
        // Both times come from frame numbers, so each piece starts exactly where the last one
        // stopped and rounding errors don't add up. At 8,000 Hz the first 4,096 frames last from 0
        // to 5,120,000.
        return Piece{TimeOf(first), TimeOf(first + frames)};
    }

    void Fill(D_IMediaSample& sample) override {
        // The last piece may be shorter than `sampleSize`. The length is set first, because the
        // copy takes its size from the sample.
        sample.SetActualDataLength(frames * format.BlockAlign());
        std::memcpy(sample.GetPointer(), samples.data(), sample.Data().size());
    }

private:
    static constexpr int32_t PieceFrames = 4096;

    REFERENCE_TIME TimeOf(int64_t frame) const {
        return int64_t(MultiplyDivide(uint64_t(frame), OneSecond, uint64_t(format.sampleRate)));
    }

    const std::unique_ptr<SoundConverter> sound;
    const WaveFormat format;
    std::vector<int16_t> samples;
    int32_t frames = 0; // number of frames in `samples`
};

std::unique_ptr<DecodedStream> StreamOf(std::unique_ptr<SoundConverter> sound) {
    return sound ? std::make_unique<PcmStream>(std::move(sound)) : nullptr;
}

} // namespace

std::unique_ptr<DecodedStream> OpenPictureStream(Ref<D_IAsyncReader> file, PictureForm form) {
    // The lambda holds its own reference to the pin, which the movie reader needs for as long as
    // it decodes.
    const auto readAt = [file](int64_t position, std::span<uint8_t> out) {
        return Pull(*file, position, out);
    };
    auto reader = Platform::MovieReader::Open({readAt, file->Length()}, MostMoviePixels);
    return reader ? std::make_unique<PictureStream>(std::move(reader), form) : nullptr;
}

std::unique_ptr<DecodedStream> OpenSoundStream(Ref<D_IAsyncReader> file) {
    return StreamOf(SoundConverter::Open(std::make_unique<PulledFile>(std::move(file)), ~SkipMedia));
}

std::unique_ptr<DecodedStream> OpenMpegAudioStream(D_IAsyncReader& file) {
    // The temporary `PulledFile` lives only for this statement, so the bytes are pulled while
    // opening, whereas `OpenSoundStream` hands its file over to the converter.
    return StreamOf(SoundConverter::Open(OpenChangingMp3Frames(PulledFile(&file).ReadRest())));
}

} // namespace ReRuv
