#include "platform/media/Container.h"

#include "platform/media/Mp4Tables.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace Platform {
namespace {

// Bytes that FFmpeg may allocate at once. The largest picture takes 256 MiB.
constexpr size_t LargestBlock = 300 << 20;

// For formats that don't list their streams at the start: reads ahead, so that FFmpeg finds them.
void MeetStreams(AVFormatContext* format) {
    if (!(format->ctx_flags & AVFMTCTX_NOHEADER)) return;
    const Packet packet(av_packet_alloc());
    int64_t read = 0;
    while (packet && read < format->probesize && av_read_frame(format, packet.get()) >= 0) {
        read += packet->size;
        av_packet_unref(packet.get());
    }
    av_seek_frame(format, -1, 0, AVSEEK_FLAG_BYTE);
}

// Discards all video streams and covers after the first eight, and returns how many are left.
int64_t ChoosePictures(AVFormatContext* format) {
    constexpr int64_t Most = 8;
    int64_t count = 0;
    for (AVStream* stream : std::span(format->streams, format->nb_streams)) {
        const AVMediaType kind = stream->codecpar->codec_type;
        if (kind != AVMEDIA_TYPE_VIDEO && kind != AVMEDIA_TYPE_UNKNOWN) continue;
        if (++count > Most) stream->discard = AVDISCARD_ALL;
    }
    return std::min(count, Most);
}

// FFmpeg decodes the first frames of each stream to learn its format. The streams share a limit of pixels, so
// that no file can take more memory than a large movie with its cover.
bool FindStreamInfo(AVFormatContext* format) {
    constexpr int64_t MostPixels = 4096 * 4096;
    MeetStreams(format);
    const std::string share = std::to_string(MostPixels / std::max<int64_t>(ChoosePictures(format) - 1, 1));
    std::vector<AVDictionary*> options(format->nb_streams);
    for (AVDictionary*& each : options) av_dict_set(&each, "max_pixels", share.c_str(), 0);
    // Streams that are found later would have no limit, so none may be added.
    const int mostStreams = std::exchange(format->max_streams, int(format->nb_streams));
    const bool found = avformat_find_stream_info(format, options.data()) >= 0;
    format->max_streams = mostStreams;
    for (AVDictionary*& each : options) av_dict_free(&each);
    return found;
}

} // namespace

Container::Container(MediaBytes given, const char* formats) : bytes(std::move(given)) {
    av_log_set_level(AV_LOG_QUIET);
    av_max_alloc(LargestBlock);
    if (!HasBelievableTables(bytes)) return;
    constexpr int BufferSize = 32768;
    auto* buffer = static_cast<uint8_t*>(av_malloc(BufferSize));
    io = buffer ? avio_alloc_context(buffer, BufferSize, 0, this, Read, nullptr, Seek) : nullptr;
    format = avformat_alloc_context();
    if (!io || !format) return;
    format->pb = io;
    format->flags |= AVFMT_FLAG_CUSTOM_IO;
    format->max_streams = 100; // FFmpeg opens a decoder for each
    format->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EPERM);
    };
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", formats, 0);
    isOpen = avformat_open_input(&format, nullptr, nullptr, &options) == 0 // frees `format` when it fails
             && FindStreamInfo(format);
    av_dict_free(&options);
}

Container::~Container() {
    avformat_close_input(&format);
    if (io) av_freep(&io->buffer);
    avio_context_free(&io);
}

int Container::OpenStream(AVMediaType kind, int64_t mostPixels, Codec& codec) const {
    const AVCodec* decoder = nullptr;
    int index = isOpen ? av_find_best_stream(format, kind, -1, -1, &decoder, 0) : -1;
    if (index < 0 || !decoder) return -1;
    codec.reset(avcodec_alloc_context3(decoder));
    if (!codec || avcodec_parameters_to_context(codec.get(), format->streams[index]->codecpar) < 0) return -1;
    codec->max_pixels = mostPixels;
    codec->thread_count = 1;
    codec->pkt_timebase = format->streams[index]->time_base;
    return avcodec_open2(codec.get(), decoder, nullptr) == 0 ? index : -1;
}

int Container::Read(void* self, uint8_t* out, int size) {
    auto& file = *static_cast<Container*>(self);
    int64_t count = file.bytes.readAt(file.place, {out, size_t(size)});
    if (count <= 0) return AVERROR_EOF;
    file.place += count;
    return int(count);
}

int64_t Container::Seek(void* self, int64_t offset, int whence) {
    auto& file = *static_cast<Container*>(self);
    whence &= ~AVSEEK_FORCE;
    if (whence == AVSEEK_SIZE) return file.bytes.size;
    int64_t from = whence == SEEK_CUR ? file.place : whence == SEEK_END ? file.bytes.size : 0;
    if (offset > file.bytes.size - from || offset < -from) return AVERROR(EINVAL);
    return file.place = from + offset;
}

bool NextFrame(AVFormatContext* format, int stream, AVCodecContext* codec, AVPacket* packet, AVFrame* frame) {
    while (true) {
        int result = avcodec_receive_frame(codec, frame);
        if (result == 0) return true;
        if (result == AVERROR_EOF) return false;
        while ((result = av_read_frame(format, packet)) == 0 && packet->stream_index != stream)
            av_packet_unref(packet);
        if (result == 0) {
            avcodec_send_packet(codec, packet);
            av_packet_unref(packet);
        } else {
            avcodec_send_packet(codec, nullptr); // asks for the frames that the decoder still holds
        }
    }
}

} // namespace Platform
