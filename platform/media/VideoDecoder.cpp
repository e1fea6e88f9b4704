/*
 * Decodes video packets through FFmpeg into YUV 4:2:0 pictures of the size that the shared coding
 * states. Start must succeed before other calls. Then Send gives the codec a packet, and Receive
 * takes pictures until none is ready. SendEnd makes the codec release the pictures it still holds;
 * after it, only Reset makes the codec accept packets again.
 */
#include "platform/media/VideoCoding.h"
#include "platform/system/SystemInfo.h"

#include <algorithm>

namespace Platform {
namespace {

// Large pictures are decoded ahead on several threads, so that callers seldom wait for a frame.
int ThreadCount(const AVCodecParameters& parameters) {
    constexpr int64_t SmallPicture = 640 * 480;
    constexpr int MostThreads = 3;
    // 640 x 480 itself still counts as small and gets one thread. 1280 x 720 on eight processors
    // gets three. The cast comes before the product, so that large sizes can't overflow an int.
    const bool isSmall = int64_t(parameters.width) * parameters.height <= SmallPicture;
    return isSmall ? 1 : std::clamp(ProcessorCount(), 1, MostThreads);
}

class Decoder : public VideoDecoder {
public:
    explicit Decoder(std::shared_ptr<const VideoCoding> given) : coding(std::move(given)) {}
    ~Decoder() override { sws_freeContext(scaler); }

    bool Start() {
        const AVCodec* decoder = avcodec_find_decoder(coding->parameters->codec_id);
        codec.reset(decoder ? avcodec_alloc_context3(decoder) : nullptr);
        if (!codec || !packet || !frame || !converted ||
            avcodec_parameters_to_context(codec.get(), coding->parameters.get()) < 0)
            return false;
        // The stream can announce another size than its parameters do, so FFmpeg checks this limit
        // for itself while it decodes.
        codec->max_pixels = coding->mostPixels;
        codec->thread_count = ThreadCount(*coding->parameters);
        codec->pkt_timebase = MediaTimeUnit;
        return avcodec_open2(codec.get(), decoder, nullptr) == 0;
    }

    void Send(const VideoPacket& given) override {
        // An empty packet must not reach the codec, which would take it for the end of the stream.
        if (given.bytes.empty() || av_new_packet(packet.get(), int(given.bytes.size())) < 0) return;
        std::ranges::copy(given.bytes, packet->data);
        packet->pts = given.time.value_or(AV_NOPTS_VALUE);
        packet->dts = given.decodeTime.value_or(AV_NOPTS_VALUE);
        packet->flags = given.isKey ? AV_PKT_FLAG_KEY : 0;
        uint8_t* palette = given.palette.empty() ? nullptr
                                                 : av_packet_new_side_data(packet.get(), AV_PKT_DATA_PALETTE,
                                                                           given.palette.size());
        if (palette) std::ranges::copy(given.palette, palette);
        // The codec refuses a packet while its output is full, and the result isn't looked at
        // here. So call Receive until it gives nothing before the next Send.
        avcodec_send_packet(codec.get(), packet.get());
        av_packet_unref(packet.get());
    }

    void SendEnd() override { avcodec_send_packet(codec.get(), nullptr); }

    std::optional<VideoFrame> Receive() override {
        while (avcodec_receive_frame(codec.get(), frame.get()) == 0) {
            const int64_t stamp = frame->best_effort_timestamp;
            // A picture without a stamp follows the one before it: with a `frameTime` of 40, a
            // picture at 1000 puts the next at 1040.
            const int64_t time = stamp == AV_NOPTS_VALUE ? nextTime : stamp;
            nextTime = time + coding->frameTime;
            // A picture that can't be converted is skipped, but its time still counts. The planes
            // point into `frame` or `converted`, which a later Receive overwrites.
            if (const AVFrame* plain = AsPlainFrame())
                return VideoFrame{{plain->data[0], plain->linesize[0]},
                                  {plain->data[1], plain->linesize[1]},
                                  {plain->data[2], plain->linesize[2]},
                                  time};
        }
        return std::nullopt;
    }

    void Reset() override {
        avcodec_flush_buffers(codec.get());
        nextTime = 0;
    }

private:
    // The frame in the layout and size of a `VideoFrame`; null when it can't be converted.
    const AVFrame* AsPlainFrame() {
        const int width = coding->parameters->width, height = coding->parameters->height;
        if (frame->format == AV_PIX_FMT_YUV420P && frame->width == width && frame->height == height)
            return frame.get();
        // Gives the old context back if nothing changed; otherwise frees it and makes a new one.
        // So `scaler` must take the result, even when it is null.
        scaler =
            sws_getCachedContext(scaler, frame->width, frame->height, AVPixelFormat(frame->format), width,
                                 height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr);
        return scaler && sws_scale_frame(scaler, converted.get(), frame.get()) >= 0 ? converted.get()
                                                                                    : nullptr;
    }

    std::shared_ptr<const VideoCoding> coding;
    Codec codec;
    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()}, converted{av_frame_alloc()};
    SwsContext* scaler = nullptr;
    int64_t nextTime = 0;
};

} // namespace

std::unique_ptr<VideoDecoder> VideoDecoder::Open(std::shared_ptr<const VideoCoding> coding) {
    auto decoder = std::make_unique<Decoder>(std::move(coding));
    return decoder->Start() ? std::move(decoder) : nullptr;
}

} // namespace Platform
