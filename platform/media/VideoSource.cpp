#include "platform/media/VideoCoding.h"

#include <algorithm>

namespace Platform {
namespace {

constexpr const char* MovieFormats = "mov,avi,mpeg,mpegvideo,mpegts,asf,matroska,ogg";
constexpr int64_t LongestTime = MediaTimePerSecond * 3600 * 24 * 365; // damaged time stamps can't overflow

Ratio PositiveOr(AVRational ratio, Ratio fallback) {
    return ratio.num > 0 && ratio.den > 0 ? Ratio{ratio.num, ratio.den} : fallback;
}

// A rate of 1000 or more is the unit of the file's time stamps, not a frame rate.
AVRational IfFrameRate(AVRational rate) { return av_cmp_q(rate, {1000, 1}) < 0 ? rate : AVRational{}; }

int64_t ToMediaTime(int64_t stamp, AVRational unit) {
    return std::clamp(av_rescale_q(stamp, unit, MediaTimeUnit), -LongestTime, LongestTime);
}

class Demuxer : public VideoSource {
public:
    explicit Demuxer(MediaBytes given) : bytes(std::move(given)) {}

    bool Start(int64_t mostPixels) {
        if (!packet || !OpenContainer() || !Describe(mostPixels) || !ReadPictureOrSound()) return false;
        if (FindKeyFrame(LongestTime)) firstKeyTime = *PacketTime();
        format.duration = MeasureDuration();
        return format.duration > 0 && Seek(0);
    }

    const VideoFormat& Format() const override { return format; }
    std::shared_ptr<const VideoCoding> Coding() const override { return coding; }

    std::optional<VideoPacket> ReadPacket() override {
        do {
            if (!ReadPictureOrSound()) return std::nullopt;
            isUnread = false;
        } while (packet->stream_index != stream);
        return VideoPacket{{packet->data, size_t(packet->size)},
                           TimeOf(packet->pts),
                           TimeOf(packet->dts),
                           (packet->flags & AV_PKT_FLAG_KEY) != 0,
                           palette};
    }

    // In a file without an index FFmpeg seeks to any packet near the time, so this steps back until a key
    // frame comes early enough.
    bool Seek(int64_t time) override {
        time = std::clamp<int64_t>(time, 0, LongestTime);
        // FFmpeg gives the first palette only after it has opened the file.
        if (time == 0 && !palette.empty()) return OpenContainer();
        for (int64_t back = 0;; back = back * 4 + MediaTimePerSecond / 2) {
            if (Jump(time - back) && FindKeyFrame(std::max(time, firstKeyTime))) return true;
            if (back >= time) return OpenContainer();
        }
    }

private:
    AVStream& Stream() const { return *container->format->streams[stream]; }

    // A failure leaves the old container, if there is one.
    bool OpenContainer() {
        auto opened = std::make_unique<Container>(bytes, MovieFormats);
        const AVCodec* decoder = nullptr;
        const int index = opened->IsOpen()
                              ? av_find_best_stream(opened->format, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0)
                              : -1;
        if (index < 0) return false;
        container = std::move(opened);
        stream = index;
        isUnread = false;
        return true;
    }

    bool Describe(int64_t mostPixels) {
        AVFormatContext* file = container->format;
        const AVCodecParameters& parameters = *Stream().codecpar;
        const int64_t pixels = int64_t(parameters.width) * parameters.height;
        const bool isCover = Stream().disposition & AV_DISPOSITION_ATTACHED_PIC;
        if (isCover || parameters.width <= 0 || pixels <= 0 || pixels > mostPixels) return false;

        format.width = parameters.width;
        format.height = parameters.height;
        format.frameRate = PositiveOr(IfFrameRate(av_guess_frame_rate(file, &Stream(), nullptr)), {60, 1});
        format.pixelAspect = PositiveOr(av_guess_sample_aspect_ratio(file, &Stream(), nullptr), {1, 1});
        format.hasSound = av_find_best_stream(file, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0;
        origin = file->start_time == AV_NOPTS_VALUE ? 0 : ToMediaTime(file->start_time, {1, AV_TIME_BASE});
        coding->frameTime = ToMediaTime(1, {format.frameRate.denominator, format.frameRate.numerator});
        coding->mostPixels = mostPixels;
        return coding->parameters && avcodec_parameters_copy(coding->parameters.get(), &parameters) >= 0;
    }

    // Reads until `packet` holds a picture or sound that nobody has taken yet.
    bool ReadPictureOrSound() {
        while (!isUnread) {
            av_packet_unref(packet.get());
            if (av_read_frame(container->format, packet.get()) < 0) return false;
            isUnread =
                packet->stream_index == stream || PacketStream().codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
            if (packet->stream_index == stream) KeepPalette();
        }
        return true;
    }

    // A file gives its palette once, and again when it changes.
    void KeepPalette() {
        size_t size = 0;
        const uint8_t* given = av_packet_get_side_data(packet.get(), AV_PKT_DATA_PALETTE, &size);
        if (given) palette.assign(given, given + size);
    }

    const AVStream& PacketStream() const { return *container->format->streams[packet->stream_index]; }

    std::optional<int64_t> TimeOf(int64_t stamp) const {
        if (stamp == AV_NOPTS_VALUE) return std::nullopt;
        return ToMediaTime(stamp, PacketStream().time_base) - origin;
    }

    std::optional<int64_t> PacketTime() const {
        return TimeOf(packet->pts == AV_NOPTS_VALUE ? packet->dts : packet->pts);
    }

    // The time of the last picture that the decoder gives after it gets `packet`.
    std::optional<int64_t> ShownTime() const {
        const auto decoded = TimeOf(packet->dts);
        if (!decoded) return PacketTime();
        return std::max(*PacketTime(), *decoded + Stream().codecpar->video_delay * coding->frameTime);
    }

    // Reads up to the next key frame, which stays unread; false when none is shown by `latest`. Skips those
    // without a file position: FFmpeg guesses their time stamps, which may be wrong after a seek.
    bool FindKeyFrame(int64_t latest) {
        while (const auto next = ReadPacket()) {
            if (next->decodeTime > latest) return false;
            if (!next->isKey || !PacketTime() || packet->pos < 0) continue;
            isUnread = true;
            return *PacketTime() <= latest;
        }
        return false;
    }

    bool Jump(int64_t time) {
        isUnread = false;
        const int64_t stamp = av_rescale_q(origin + time, MediaTimeUnit, Stream().time_base);
        return av_seek_frame(container->format, stream, stamp, AVSEEK_FLAG_BACKWARD) >= 0;
    }

    // Where the last packet ends. The length that a file states may be a guess, or too long if the file is
    // cut off.
    int64_t MeasureDuration() {
        const AVFormatContext& file = *container->format;
        const int64_t said = file.duration > 0 ? ToMediaTime(file.duration, {1, AV_TIME_BASE}) : 0;
        const bool isFromHeader = said > 0 && file.duration_estimation_method == AVFMT_DURATION_FROM_STREAM;
        if (!Seek(said)) return 0;
        int64_t pictureEnd = 0, soundEnd = 0;
        for (; ReadPictureOrSound(); isUnread = false) {
            const int64_t length = ToMediaTime(packet->duration, PacketStream().time_base);
            if (packet->stream_index == stream)
                pictureEnd = std::max(pictureEnd, ShownTime().value_or(pictureEnd) +
                                                      (length > 0 ? length : coding->frameTime));
            else
                soundEnd = std::max(soundEnd, PacketTime().value_or(0) + length);
        }
        return std::min(std::max(pictureEnd, soundEnd), isFromHeader ? said : LongestTime);
    }

    MediaBytes bytes;
    std::unique_ptr<Container> container;
    int stream = -1;
    VideoFormat format;
    std::shared_ptr<VideoCoding> coding = std::make_shared<VideoCoding>();
    int64_t origin = 0, firstKeyTime = 0;
    Packet packet{av_packet_alloc()};
    bool isUnread = false; // nobody has taken `packet` yet
    std::vector<uint8_t> palette;
};

} // namespace

std::unique_ptr<VideoSource> VideoSource::Open(MediaBytes bytes, int64_t mostPixels) {
    auto source = std::make_unique<Demuxer>(std::move(bytes));
    return source->Start(mostPixels) ? std::move(source) : nullptr;
}

} // namespace Platform
