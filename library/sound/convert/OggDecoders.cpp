// Ogg Vorbis and Opus. Damaged parts of a stream are skipped.
#include "library/sound/convert/SoundDecoder.h"
#include "library/sound/convert/VorbisSetup.h"
#include "library/text/ParseNumber.h"

#include <opusfile.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>

namespace ReRuv {
namespace {

// Callbacks through which both codec libraries read the stream.
int SeekStream(void* source, int64_t offset, int origin) {
    FileStream& stream = *static_cast<FileStream*>(source);
    const int64_t from = origin == SEEK_CUR ? stream.Tell() : origin == SEEK_END ? stream.Size() : 0;
    // Both limits are compared without adding, so a huge offset can't overflow. With `SEEK_END` in
    // 1000 bytes, -1000 is the lowest offset allowed and 0 the highest.
    if (offset < -from || offset > stream.Size() - from) return -1;
    stream.Seek(from + offset);
    return 0;
}

// Works like `fread`: the result counts whole items, not bytes.
size_t ReadItems(void* out, size_t size, size_t count, void* source) {
    if (size == 0) return 0;
    return static_cast<FileStream*>(source)->Read({static_cast<uint8_t*>(out), size * count}) / size;
}

// The speakers of Vorbis channels, by the number of channels: L, C and R in front, l, c and r behind or at
// the sides, x for the subwoofer, which is left out.
constexpr std::array<std::string_view, 9> Speakers = {"",      "C",      "LR",      "LCR",     "LRlr",
                                                      "LCRlr", "LCRlrx", "LCRlrcx", "LCRlrlrx"};

// The part of a speaker that goes to the left output. Centre speakers go to both sides alike;
// right ones and the subwoofer give 0.
float LeftShare(char speaker) {
    switch (speaker) {
    case 'L': return 1;
    case 'C':
    case 'l': return 0.7071f;
    case 'c': return 0.5f;
    default: return 0;
    }
}

// Swaps left and right, so that `LeftShare` of the mirrored speaker is the share for the right
// output.
char Mirrored(char speaker) {
    constexpr std::string_view From = "LRlr", To = "RLrl";
    const size_t place = From.find(speaker);
    return place == std::string_view::npos ? speaker : To[place];
}

// Mixes many channels down to two, no louder than the loudest of them.
struct FoldDown {
    // Dividing by the sum makes the shares of each side add up to 1. For `LCRlrx` the sum is 1 +
    // 0.7071 + 0.7071 = 2.4142, so L goes to the left with 0.414 and C to each side with 0.293.
    // One sum is enough, as the layouts are symmetric.
    explicit FoldDown(int channelCount) {
        const std::string_view speakers = Speakers[size_t(channelCount)];
        float sum = 0;
        for (const char speaker : speakers) sum += LeftShare(speaker);
        for (const char speaker : speakers)
            shares.push_back({LeftShare(speaker) / sum, LeftShare(Mirrored(speaker)) / sum});
    }

    void Apply(std::span<const int16_t> from, std::span<int16_t> to) const {
        for (size_t frame = 0; frame * shares.size() < from.size(); ++frame) {
            float left = 0, right = 0;
            for (size_t channel = 0; channel < shares.size(); ++channel) {
                const float sample = from[frame * shares.size() + channel];
                left += sample * shares[channel][0];
                right += sample * shares[channel][1];
            }
            to[frame * 2] = int16_t(left);
            to[frame * 2 + 1] = int16_t(right);
        }
    }

    std::vector<std::array<float, 2>> shares; // left, right
};

class VorbisDecoder : public SoundDecoder {
public:
    explicit VorbisDecoder(FileStream& stream) : source(stream) {
        // No close function is given, so libvorbis leaves the stream open.
        const ov_callbacks callbacks = {ReadItems, SeekStream, nullptr, [](void* source) {
                                            return long(static_cast<FileStream*>(source)->Tell());
                                        }};
        // The cast comes before the turn to `void*`, because the callbacks cast back to exactly
        // `FileStream*`.
        isOpen = ov_open_callbacks(static_cast<FileStream*>(&source), &file, nullptr, 0, callbacks) == 0;
    }
    ~VorbisDecoder() override {
        // Only a file that was opened may be cleared. `source` is still alive here, as members are
        // destroyed later.
        if (isOpen) ov_clear(&file);
    }

    // Must succeed before any decoding or seeking: it sets the format, the length and the loop.
    // The constructor can't report a failed opening, so this does.
    bool Start() {
        const vorbis_info* info = isOpen && !source.HasFailed() ? ov_info(&file, -1) : nullptr;
        if (!info || info->channels < 1 || info->channels >= int(Speakers.size()) || !CanDecode())
            return false;
        fileChannels = info->channels;
        format = {std::min(fileChannels, 2), int(info->rate)};
        frameCount = ov_pcm_total(&file, -1);
        if (fileChannels > 2) foldDown.emplace(fileChannels);
        ReadLoopTags();
        return true;
    }

    int64_t Decode(std::span<int16_t> out) override {
        if (!foldDown) return ReadFrames(out);
        std::array<int16_t, 4096> wide;
        // With 6 channels `wide` holds 682 frames, so a call may give fewer than the caller has
        // room for.
        const size_t room = std::min(wide.size() / size_t(fileChannels), out.size() / 2);
        const int64_t frames = ReadFrames(std::span(wide).first(room * size_t(fileChannels)));
        foldDown->Apply(std::span(wide).first(size_t(frames * fileChannels)), out);
        return frames;
    }

    bool Seek(int64_t frame) override { return ov_pcm_seek(&file, std::min(frame, frameCount)) == 0; }

private:
    // A file may hold several streams in a row, each with its own setup, so all setups are tried first.
    // libvorbis only notices a damaged one when it gets there, and at a second try decodes with half of it.
    bool CanDecode() {
        // One trial is enough if the streams are alike.
        const int setups = source.AreStreamsAlike() ? 1 : ov_streams(&file);
        for (int stream = 0; stream < setups; ++stream) {
            // The decoder state is built only to see whether it can be, then thrown away.
            vorbis_dsp_state state{};
            if (vorbis_synthesis_init(&state, ov_info(&file, stream)) != 0) return false;
            vorbis_dsp_clear(&state);
        }
        return true;
    }

    int64_t ReadFrames(std::span<int16_t> out) {
        constexpr int LittleEndian = 0, SampleBytes = 2, Signed = 1;
        // `ov_read` takes its size in bytes as an `int`; the cap keeps larger buffers in that
        // range.
        const int size = int(std::min<size_t>(out.size_bytes(), 1 << 20));
        long read = OV_HOLE;
        // `OV_HOLE` reports a gap in the data. The next read goes on behind it.
        while (read == OV_HOLE)
            read = ov_read(&file, reinterpret_cast<char*>(out.data()), size, LittleEndian, SampleBytes,
                           Signed, nullptr);
        // A later stream with another number of channels would come out as noise.
        if (read <= 0 || ov_info(&file, -1)->channels != fileChannels) return 0;
        return read / (SampleBytes * fileChannels);
    }

    void ReadLoopTags() {
        constexpr std::string_view StartTag = "LOOPSTART=", LengthTag = "LOOPLENGTH=";
        const vorbis_comment* comments = ov_comment(&file, -1);
        int64_t start = -1, length = 0;
        for (int i = 0; comments && i < comments->comments; ++i) {
            const std::string_view comment(comments->user_comments[i], size_t(comments->comment_lengths[i]));
            if (comment.starts_with(StartTag)) start = ParseDecimal64(comment.substr(StartTag.size()));
            if (comment.starts_with(LengthTag)) length = ParseDecimal64(comment.substr(LengthTag.size()));
        }
        // Either tag is enough: without a start the loop begins at 0, without a length it runs to
        // the end.
        if (start < 0 && length <= 0) return;
        start = std::clamp<int64_t>(start, 0, frameCount);
        // With 4000 frames, start 1000 and length 5000 give 1000 to 4000. Taking the smaller
        // length first also keeps the sum from overflowing.
        loop = {start, length > 0 ? start + std::min(length, frameCount - start) : frameCount};
    }

    CheckedVorbisFile source;
    OggVorbis_File file{};
    bool isOpen = false;
    int fileChannels = 0;
    std::optional<FoldDown> foldDown;
};

// Plays Vorbis as sound of 8 bits: each sample goes down to a byte and back, so 1000 becomes byte
// 131 and then 899.
class ByteVorbisDecoder : public VorbisDecoder {
public:
    explicit ByteVorbisDecoder(FileStream& stream) : VorbisDecoder(stream) { bits = 8; }

    int64_t Decode(std::span<int16_t> out) override {
        const int64_t frames = VorbisDecoder::Decode(out);
        for (int16_t& sample : out.first(size_t(frames * format.channels)))
            sample = SampleOfByte(ByteOfSample(sample));
        return frames;
    }
};

class OpusDecoder : public SoundDecoder {
public:
    explicit OpusDecoder(FileStream& stream) {
        const OpusFileCallbacks callbacks = {
            [](void* source, unsigned char* out, int size) {
                // A negative size would turn into a huge one as `size_t`. With items of 1 byte,
                // the count is in bytes.
                return int(ReadItems(out, 1, size_t(std::max(size, 0)), source));
            },
            SeekStream, [](void* source) -> opus_int64 { return static_cast<FileStream*>(source)->Tell(); },
            nullptr};
        file.reset(op_open_callbacks(&stream, &callbacks, nullptr, 0, nullptr));
    }

    bool Start() {
        if (!file) return false;
        // A later link may have two channels, so only a single mono link counts as mono;
        // everything else is read as stereo.
        const bool isMono = op_link_count(file.get()) == 1 && op_channel_count(file.get(), 0) == 1;
        // Opus is decoded at 48000 Hz, whatever the rate of the source was.
        format = {isMono ? 1 : 2, 48000};
        frameCount = op_pcm_total(file.get(), -1);
        return true;
    }

    int64_t Decode(std::span<int16_t> out) override {
        const int room = int(std::min<size_t>(out.size(), 1 << 20));
        int frames = OP_HOLE;
        while (frames == OP_HOLE)
            frames = format.channels == 1 ? op_read(file.get(), out.data(), room, nullptr)
                                          : op_read_stereo(file.get(), out.data(), room);
        // Errors are negative and end the sound just as its real end does.
        return std::max(frames, 0);
    }

    // After a seek, the codec needs some frames until its output is the same as without one.
    bool Seek(int64_t frame) override {
        // 9600 frames are 0.2 seconds. For target 10000 decoding starts at 400 and drops 9600
        // frames; near the beginning it starts at 0 and drops fewer.
        constexpr int64_t RunUp = 9600;
        const int64_t target = std::min(frame, frameCount), start = std::max<int64_t>(target - RunUp, 0);
        if (op_pcm_seek(file.get(), start) != 0) return false;
        std::vector<int16_t> skipped(size_t((target - start) * format.channels));
        for (size_t place = 0; place < skipped.size();) {
            const int64_t frames = Decode(std::span(skipped).subspan(place));
            // Data that ends too early would otherwise keep this loop running forever.
            if (frames == 0) return false;
            place += size_t(frames * format.channels);
        }
        return true;
    }

private:
    struct Closer {
        void operator()(OggOpusFile* opened) const { op_free(opened); }
    };
    std::unique_ptr<OggOpusFile, Closer> file;
};

// Gives null when the codec library can't open the stream or `Start` refuses it.
template <class Decoder>
std::unique_ptr<SoundDecoder> Open(FileStream& stream) {
    auto decoder = std::make_unique<Decoder>(stream);
    return decoder->Start() ? std::move(decoder) : nullptr;
}

} // namespace

std::unique_ptr<SoundDecoder> OpenVorbisDecoder(FileStream& stream) { return Open<VorbisDecoder>(stream); }
std::unique_ptr<SoundDecoder> OpenByteVorbisDecoder(FileStream& stream) {
    return Open<ByteVorbisDecoder>(stream);
}
std::unique_ptr<SoundDecoder> OpenOpusDecoder(FileStream& stream) { return Open<OpusDecoder>(stream); }

} // namespace ReRuv
