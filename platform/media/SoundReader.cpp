#include "platform/media/SoundReader.h"

#include "platform/media/SampleConverter.h"

#include <algorithm>
#include <string_view>

namespace Platform {
namespace {

constexpr const char* SoundFormats = "wav,w64,mp3,asf,aac,mov,flac,aiff,au,caf,ogg,matroska,avi,mpeg,mpegts";

// After a seek, compressed formats need some packets before the wanted sample until their output is right.
constexpr int64_t RunUp = 16384;     // frames
constexpr int64_t LongestLead = 600; // seconds of silence before a movie's sound; more is a damaged stamp

class ContainerSound : public SoundReader {
public:
    explicit ContainerSound(MediaBytes given) : bytes(std::move(given)) {}

    bool Start() {
        if (!packet || !frame || !OpenFile()) return false;
        channels = std::clamp(codec->ch_layout.nb_channels, 1, 2);
        sampleRate = codec->sample_rate;
        if (sampleRate <= 0 || sampleRate > HighestRate) return false;
        const bool hasSamples = DecodeMore();
        if (hasSamples && frame->best_effort_timestamp != AV_NOPTS_VALUE)
            firstStamp = frame->best_effort_timestamp;
        if (hasSamples && IsMovie()) lead = FramesBeforeSound();
        if (TellsLength()) frameCount = lead + ToFrames(Stream().duration);
        silence = lead;
        return true;
    }

    int Channels() const override { return channels; }
    int SampleRate() const override { return sampleRate; }
    int64_t FrameCount() const override { return frameCount; }

    int64_t Read(std::span<int16_t> out) override { return Take(std::ssize(out) / channels, out.data()); }

    bool Seek(int64_t wanted) override {
        if (wanted < 0) return false;
        const bool mayJump = wanted > lead + RunUp && CanJump();
        if (mayJump ? !JumpBefore(wanted) : wanted < position)
            if (!Rewind()) return false;
        Take(wanted - position, nullptr);
        return position == wanted;
    }

    int64_t Position() const override { return position; }
    bool CanJump() const override { return IsMovie() || HasExactStamps(); }

private:
    AVFormatContext& File() const { return *container->format; }
    AVStream& Stream() const { return *File().streams[stream]; }
    int64_t ToFrames(int64_t time) const {
        return av_rescale_q(time, Stream().time_base, AVRational{1, sampleRate});
    }

    bool IsOneOf(std::initializer_list<std::string_view> formats) const {
        const std::string_view names = File().iformat->name;
        return std::ranges::count(formats, names.substr(0, names.find(','))) > 0;
    }

    bool IsMovie() const {
        return std::any_of(File().streams, File().streams + File().nb_streams, [](const AVStream* other) {
            return other->codecpar->codec_type == AVMEDIA_TYPE_VIDEO &&
                   !(other->disposition & AV_DISPOSITION_ATTACHED_PIC);
        });
    }

    // Other formats count in milliseconds or have no table of times, so that positions in them are estimates.
    bool HasExactStamps() const {
        const bool hasPlainSamples = codec->codec_id < AV_CODEC_ID_ADPCM_IMA_QT;
        return IsOneOf({"mov", "flac"}) || (hasPlainSamples && IsOneOf({"wav", "w64", "aiff", "au", "caf"}));
    }

    // For other formats FFmpeg guesses the length, or gives that of the whole movie.
    bool TellsLength() const {
        const bool isStated = File().duration_estimation_method == AVFMT_DURATION_FROM_STREAM && !IsMovie();
        return Stream().duration > 0 && (isStated || HasExactStamps() || IsOneOf({"ogg"}));
    }

    int64_t FramesBeforeSound() const {
        if (File().start_time == AV_NOPTS_VALUE) return 0;
        const int64_t frames = ToFrames(firstStamp) - av_rescale(File().start_time, sampleRate, AV_TIME_BASE);
        return frames > 0 && frames <= LongestLead * sampleRate ? frames : 0;
    }

    bool OpenFile() {
        auto opened = std::make_unique<Container>(bytes, SoundFormats);
        Codec decoder;
        const int found = opened->OpenStream(AVMEDIA_TYPE_AUDIO, 0, decoder);
        if (found < 0) return false;
        codec = std::move(decoder);
        container = std::move(opened);
        stream = found;
        return true;
    }

    // Opens the file again. A seek to the start might give other first samples, since decoders treat the
    // first packets in a special way.
    bool Rewind() {
        if (!OpenFile()) return false;
        Forget();
        position = 0;
        silence = lead;
        return true;
    }

    bool JumpBefore(int64_t wanted) {
        const int64_t target =
            firstStamp + av_rescale_q(wanted - lead - RunUp, AVRational{1, sampleRate}, Stream().time_base);
        if (av_seek_frame(&File(), stream, target, AVSEEK_FLAG_BACKWARD) < 0) return false;
        avcodec_flush_buffers(codec.get());
        Forget();
        do { // after a seek in a movie, the first time stamps may belong to a packet that was cut in two
            if (!DecodeMore() || frame->best_effort_timestamp == AV_NOPTS_VALUE) return false;
            position = lead + ToFrames(frame->best_effort_timestamp - firstStamp);
        } while (IsMovie() && position + Waiting() < wanted - RunUp / 4);
        return position >= 0 && position <= wanted;
    }

    void Forget() {
        converter.Reset();
        samples.clear();
        taken = silence = 0;
    }

    bool DecodeMore() {
        samples.clear();
        taken = 0;
        while (samples.empty()) {
            if (!NextFrame(&File(), stream, codec.get(), packet.get(), frame.get())) return false;
            converter.Append(*frame, channels, sampleRate, samples);
        }
        return true;
    }

    // An MP4 file says where in its last packet the sound ends; the rest would be a gap in a loop.
    void CutPadding() {
        const int64_t left = frameCount - position;
        if (left > 0 && left < Waiting() && IsOneOf({"mov"}))
            samples.resize(size_t((taken + left) * channels));
    }

    int64_t Waiting() const { return std::ssize(samples) / channels - taken; }

    // Without `out` the frames are skipped.
    int64_t Take(int64_t frames, int16_t* out) {
        int64_t done = std::min(frames, silence);
        if (out) std::fill_n(out, done * channels, 0);
        silence -= done;
        position += done;
        while (done < frames && (Waiting() > 0 || DecodeMore())) {
            CutPadding();
            const int64_t count = std::min(frames - done, Waiting());
            if (out) std::copy_n(samples.begin() + taken * channels, count * channels, out + done * channels);
            taken += count;
            position += count;
            done += count;
        }
        return done;
    }

    const MediaBytes bytes;
    std::unique_ptr<Container> container;
    Codec codec;
    int stream = -1, channels = 0, sampleRate = 0;
    int64_t frameCount = -1;
    int64_t firstStamp = 0; // time stamp of the first decoded sample
    int64_t lead = 0;       // frames of silence before that sample

    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()};
    SampleConverter converter;
    std::vector<int16_t> samples; // decoded from the last packet
    int64_t taken = 0;            // frames of `samples` that were read already
    int64_t silence = 0;          // frames of silence still to come before `samples`
    int64_t position = 0;
};

} // namespace

std::unique_ptr<SoundReader> SoundReader::Open(MediaBytes bytes) {
    auto reader = std::make_unique<ContainerSound>(std::move(bytes));
    return reader->Start() ? std::move(reader) : nullptr;
}

} // namespace Platform
