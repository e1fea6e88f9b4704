/*
 * Decodes pictures and sound from bytes that arrive through a callback, by way of FFmpeg.
 * `Container` puts that callback under the demuxer, `OpenStream` sets up a decoder for one stream,
 * and `NextFrame` moves packets from the one to the other until a frame comes out. Pictures then
 * go through a scaler to BGRA, and sound through `SampleConverter` to 16-bit samples, which wait
 * in `samples` until `Read` or `Skip` takes them. `MpegAudioDecoder` does without the demuxer,
 * since its caller hands it the coded frames.
 */
#include "platform/media/MediaReader.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <climits>
#include <cstring>
#include <string_view>

namespace Platform {

namespace {

constexpr const char* PictureFormats = "gif,ico,webp_pipe,jpeg_pipe,png_pipe,bmp_pipe,tiff_pipe,dds_pipe";
constexpr const char* SoundFormats = "wav,w64,mp3,asf,aac,mov,flac,aiff,au,caf,ogg,matroska";

// One deleter for all objects of the library that are freed through a pointer to their pointer.
template <auto Free>
struct Freer {
    template <class T>
    void operator()(T* object) const {
        Free(&object);
    }
};
using Packet = std::unique_ptr<AVPacket, Freer<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Freer<av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, Freer<avcodec_free_context>>;
using Resampler = std::unique_ptr<SwrContext, Freer<swr_free>>;

// An opened file: the demuxer with our own reading below it.
class Container {
public:
    Container(MediaBytes given, const char* formats) : bytes(std::move(given)) {
        av_log_set_level(AV_LOG_QUIET);
        constexpr int BufferSize = 32768;
        // The I/O layer may replace this buffer later, so it must come from av_malloc, and the
        // destructor frees `io->buffer` instead of this pointer.
        auto* buffer = static_cast<uint8_t*>(av_malloc(BufferSize));
        io = buffer ? avio_alloc_context(buffer, BufferSize, 0, this, Read, nullptr, Seek) : nullptr;
        format = avformat_alloc_context();
        if (!io || !format) return;
        format->pb = io;
        format->flags |= AVFMT_FLAG_CUSTOM_IO;
        // Some formats name further files to open; each such request is refused here.
        format->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
            return AVERROR(EPERM);
        };
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", formats, 0);
        isOpen = avformat_open_input(&format, nullptr, nullptr, &options) == 0 // frees `format` when it fails
                 && avformat_find_stream_info(format, nullptr) >= 0;
        av_dict_free(&options);
    }
    ~Container() {
        // The demuxer may still use the I/O context while it closes, so it goes first; the buffer
        // goes before the context that points to it. After a failed opening `format` is null,
        // which this call accepts.
        avformat_close_input(&format);
        if (io) av_freep(&io->buffer);
        avio_context_free(&io);
    }
    // The callbacks hold `this`, so the object must stay at its address; with this line it can't
    // be moved either.
    Container(const Container&) = delete;

    // The best stream of a kind with its decoder, or -1.
    int OpenStream(AVMediaType kind, int64_t mostPixels, Codec& codec) const {
        const AVCodec* decoder = nullptr;
        int index = isOpen ? av_find_best_stream(format, kind, -1, -1, &decoder, 0) : -1;
        if (index < 0 || !decoder) return -1;
        codec.reset(avcodec_alloc_context3(decoder));
        if (!codec || avcodec_parameters_to_context(codec.get(), format->streams[index]->codecpar) < 0)
            return -1;
        // Must be set before avcodec_open2, so that pictures above the limit are refused before
        // their memory is allocated.
        codec->max_pixels = mostPixels;
        codec->thread_count = 1;
        codec->pkt_timebase = format->streams[index]->time_base;
        return avcodec_open2(codec.get(), decoder, nullptr) == 0 ? index : -1;
    }

    AVFormatContext* format = nullptr;

private:
    static int Read(void* self, uint8_t* out, int size) {
        auto& file = *static_cast<Container*>(self);
        int64_t count = file.bytes.readAt(file.place, {out, size_t(size)});
        if (count <= 0) return AVERROR_EOF;
        file.place += count;
        return int(count);
    }
    static int64_t Seek(void* self, int64_t offset, int whence) {
        auto& file = *static_cast<Container*>(self);
        whence &= ~AVSEEK_FORCE;
        if (whence == AVSEEK_SIZE) return file.bytes.size;
        int64_t from = whence == SEEK_CUR ? file.place : whence == SEEK_END ? file.bytes.size : 0;
        // Written as differences so that no sum can overflow. With 1,000 bytes, SEEK_END and -128
        // give 872, while SEEK_END and 1 fail; the end itself is a valid place.
        if (offset > file.bytes.size - from || offset < -from) return AVERROR(EINVAL);
        return file.place = from + offset;
    }

    MediaBytes bytes;
    int64_t place = 0;
    AVIOContext* io = nullptr;
    bool isOpen = false;
};

// The next decoded frame of a stream. Damaged packets are passed over.
bool NextFrame(AVFormatContext* format, int stream, AVCodecContext* codec, AVPacket* packet, AVFrame* frame) {
    while (true) {
        // Asks for a frame before it sends a packet, so that the decoder has room for the next
        // one. Errors other than the end lead on to the next packet.
        int result = avcodec_receive_frame(codec, frame);
        if (result == 0) return true;
        if (result == AVERROR_EOF) return false;
        while ((result = av_read_frame(format, packet)) == 0 && packet->stream_index != stream)
            av_packet_unref(packet);
        // A failed read counts as the end: the null packet starts the draining, and the loop then
        // runs until the decoder reports AVERROR_EOF.
        if (result == 0) {
            avcodec_send_packet(codec, packet);
            av_packet_unref(packet);
        } else {
            avcodec_send_packet(codec, nullptr); // the frames that the decoder still holds
        }
    }
}

// Turns decoded frames into interleaved 16-bit samples of a fixed channel count and rate.
class SampleConverter {
public:
    // The frame's samples at the end of `out`.
    bool Append(const AVFrame& frame, int channels, int sampleRate, std::vector<int16_t>& out) {
        int frameChannels = frame.ch_layout.nb_channels;
        if (frameChannels <= 0 || frame.sample_rate <= 0 || frame.nb_samples <= 0) return false;
        // Only the input side is compared. The output may change only together with it:
        // `SoundTrack` passes fixed values, `MpegAudioDecoder` those of the frame itself.
        if (!resampler || frame.format != format || frameChannels != fromChannels ||
            frame.sample_rate != fromRate) {
            AVChannelLayout to, from;
            av_channel_layout_default(&to, channels);
            av_channel_layout_default(&from, frameChannels);
            SwrContext* made = nullptr;
            int result = swr_alloc_set_opts2(&made, &to, AV_SAMPLE_FMT_S16, sampleRate, &from,
                                             AVSampleFormat(frame.format), frame.sample_rate, 0, nullptr);
            resampler.reset(made);
            av_channel_layout_uninit(&to);
            av_channel_layout_uninit(&from);
            if (result < 0 || swr_init(made) < 0) {
                resampler.reset();
                return false;
            }
            format = frame.format, fromChannels = frameChannels, fromRate = frame.sample_rate;
        }
        int room = swr_get_out_samples(resampler.get(), frame.nb_samples);
        if (room <= 0) return false;
        size_t start = out.size();
        // Makes room for the upper bound, then cuts to what came out: room for 1,200 stereo frames
        // adds 2,400 values, and 1,152 converted ones leave 2,304. A failed conversion leaves
        // `out` with its old length.
        out.resize(start + size_t(room) * channels);
        auto* place = reinterpret_cast<uint8_t*>(out.data() + start);
        int count = swr_convert(resampler.get(), &place, room,
                                const_cast<const uint8_t**>(frame.extended_data), frame.nb_samples);
        out.resize(start + size_t(std::max(count, 0)) * channels);
        return count >= 0;
    }
    // Drops samples that the resampler still holds, so that none from before a jump come out after
    // it.
    void Reset() { resampler.reset(); }

private:
    Resampler resampler;
    int format = -1, fromChannels = 0, fromRate = 0;
};

} // namespace

std::optional<MediaPicture> DecodePicture(std::span<const uint8_t> file, int64_t mostPixels) {
    MediaBytes bytes{[file](int64_t offset, std::span<uint8_t> out) -> int64_t {
                         if (offset < 0 || offset >= int64_t(file.size())) return 0;
                         size_t count = std::min(out.size(), file.size() - size_t(offset));
                         std::memcpy(out.data(), file.data() + offset, count);
                         return int64_t(count);
                     },
                     int64_t(file.size())};
    Container container(std::move(bytes), PictureFormats);
    Codec codec;
    int stream = container.OpenStream(AVMEDIA_TYPE_VIDEO, mostPixels, codec);
    Packet packet(av_packet_alloc());
    Frame frame(av_frame_alloc());
    if (stream < 0 || !packet || !frame ||
        !NextFrame(container.format, stream, codec.get(), packet.get(), frame.get()))
        return std::nullopt;

    MediaPicture picture{frame->width, frame->height, {}};
    if (picture.width <= 0 || picture.height <= 0 || int64_t(picture.width) * picture.height > mostPixels ||
        picture.width > INT_MAX / 4)
        return std::nullopt;
    picture.pixels.resize(size_t(picture.width) * picture.height * 4);
    std::unique_ptr<SwsContext, decltype(&sws_freeContext)> scaler(
        sws_getContext(picture.width, picture.height, AVPixelFormat(frame->format), picture.width,
                       picture.height, AV_PIX_FMT_BGRA, SWS_POINT | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT,
                       nullptr, nullptr, nullptr),
        sws_freeContext);
    if (!scaler) return std::nullopt;
    uint8_t* planes[] = {picture.pixels.data()};
    int strides[] = {picture.width * 4};
    if (sws_scale(scaler.get(), frame->data, frame->linesize, 0, picture.height, planes, strides) !=
        picture.height)
        return std::nullopt;
    return picture;
}

// The state behind a `SoundTrack`. `DecodeMore` fills `samples`, and `Read` and `Skip` advance
// `taken`; both count single values and stay whole multiples of `channels`.
struct SoundTrack::Decoder {
    explicit Decoder(MediaBytes bytes) : container(std::move(bytes), SoundFormats) {}

    Container container;
    Codec codec;
    int stream = -1, channels = 0, sampleRate = 0;
    int64_t frameCount = -1;
    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()};
    SampleConverter converter;
    std::vector<int16_t> samples; // decoded, not yet read
    size_t taken = 0;

    AVRational TimeBase() const { return container.format->streams[stream]->time_base; }

    // Replaces what is in `samples`, so callers use it once all is taken or after a jump. Frames
    // that convert to nothing are passed over, and false means that the stream gives no more.
    bool DecodeMore() {
        samples.clear();
        taken = 0;
        while (samples.empty()) {
            if (!NextFrame(container.format, stream, codec.get(), packet.get(), frame.get())) return false;
            converter.Append(*frame, channels, sampleRate, samples);
        }
        return true;
    }

    // WAVE files have no table of times, so that places in compressed ones are estimates.
    bool JumpsExactly() const {
        const std::string_view name = container.format->iformat->name;
        // Among the codec numbers, the plain PCM kinds come before the first ADPCM one. A WAVE
        // file with PCM thus counts as exact, one with ADPCM or MP3 doesn't.
        const bool hasPlainSamples = codec->codec_id < AV_CODEC_ID_ADPCM_IMA_QT;
        return (name != "wav" && name != "w64") || hasPlainSamples;
    }

    // Counts in frames and returns how many were passed; fewer than asked means that the sound
    // ended. With two channels and 2,304 waiting values, skipping 500 frames moves `taken` by
    // 1,000.
    int64_t Skip(int64_t frames) {
        int64_t left = frames;
        while (left > 0) {
            if (taken == samples.size() && !DecodeMore()) break;
            int64_t count = std::min<int64_t>(left, int64_t(samples.size() - taken) / channels);
            taken += size_t(count) * channels;
            left -= count;
        }
        return frames - left;
    }

    // To the first sample, or a packet before the wanted one. Gives the sample where it landed, or -1.
    int64_t JumpBefore(int64_t wanted) {
        AVRational samplesUnit{1, sampleRate};
        AVStream& track = *container.format->streams[stream];
        int64_t first = track.start_time == AV_NOPTS_VALUE ? 0 : track.start_time;
        // Stream times start at `first`, not at 0. With a time base of 1/1000 and 48,000 samples a
        // second, sample 96,000 lies at `first` + 2,000.
        int64_t target = first + av_rescale_q(wanted, samplesUnit, TimeBase());
        if (av_seek_frame(container.format, stream, target, AVSEEK_FLAG_BACKWARD) < 0) return -1;
        // The decoder and the resampler may still hold sound from the old place, and after the end
        // the decoder takes packets again only once it is flushed.
        avcodec_flush_buffers(codec.get());
        converter.Reset();
        if (!DecodeMore()) return -1;
        // Without a time stamp the landing place is unknown, except after a jump to the start,
        // which is taken to be sample 0.
        if (frame->best_effort_timestamp == AV_NOPTS_VALUE) return wanted == 0 ? 0 : -1;
        return av_rescale_q(frame->best_effort_timestamp - first, TimeBase(), samplesUnit);
    }
};

SoundTrack::SoundTrack(std::unique_ptr<Decoder> given) : decoder(std::move(given)) {}
SoundTrack::~SoundTrack() = default;

std::unique_ptr<SoundTrack> SoundTrack::Open(MediaBytes bytes) {
    auto decoder = std::make_unique<Decoder>(std::move(bytes));
    Decoder& d = *decoder;
    d.stream = d.container.OpenStream(AVMEDIA_TYPE_AUDIO, 0, d.codec);
    if (d.stream < 0 || !d.packet || !d.frame) return nullptr;
    // Six channels are mixed down to two by the converter, and 0 becomes 1, so that later
    // divisions by `channels` hold.
    d.channels = std::clamp(d.codec->ch_layout.nb_channels, 1, 2);
    d.sampleRate = d.codec->sample_rate;
    if (d.sampleRate <= 0) return nullptr;
    int64_t duration = d.container.format->streams[d.stream]->duration;
    // An unknown length is negative in FFmpeg and leaves -1. At 1/1000, a duration of 2,500 with
    // 44,100 samples a second gives 110,250 frames.
    if (duration > 0) d.frameCount = av_rescale_q(duration, d.TimeBase(), {1, d.sampleRate});
    return std::unique_ptr<SoundTrack>(new SoundTrack(std::move(decoder)));
}

int SoundTrack::Channels() const { return decoder->channels; }
int SoundTrack::SampleRate() const { return decoder->sampleRate; }
int64_t SoundTrack::FrameCount() const { return decoder->frameCount; }

int64_t SoundTrack::Read(std::span<int16_t> out) {
    Decoder& d = *decoder;
    size_t wanted = out.size() / d.channels * d.channels, got = 0;
    while (got < wanted) {
        if (d.taken == d.samples.size() && !d.DecodeMore()) break;
        size_t count = std::min(wanted - got, d.samples.size() - d.taken);
        std::copy_n(d.samples.begin() + d.taken, count, out.begin() + got);
        d.taken += count;
        got += count;
    }
    return int64_t(got) / d.channels;
}

bool SoundTrack::Seek(int64_t frame) {
    if (frame < 0) return false;
    // Compressed formats need some packets before the wanted sample until their output is right.
    constexpr int64_t RunUp = 16384;
    // Frame 50,000 aims at 33,616; landing at 33,408 leaves 16,592 to decode and throw away.
    // Frames up to 16,384, and files without exact jumps, start from 0.
    int64_t landed = decoder->JumpBefore(decoder->JumpsExactly() ? std::max<int64_t>(frame - RunUp, 0) : 0);
    // A landing past the wanted frame can't be mended by skipping, so the sound is then decoded
    // from its start.
    if (landed < 0 || landed > frame) landed = decoder->JumpBefore(0);
    return landed >= 0 && landed <= frame && decoder->Skip(frame - landed) == frame - landed;
}

struct MpegAudioDecoder::State {
    Codec codec;
    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()};
    SampleConverter converter;
    std::vector<int16_t> samples;
};

// Layers other than 1 and 2 select MP3. If the decoder can't be opened, `codec` stays null and
// `Decode` gives no samples.
MpegAudioDecoder::MpegAudioDecoder(int layer) : state(std::make_unique<State>()) {
    av_log_set_level(AV_LOG_QUIET);
    const AVCodec* decoder = avcodec_find_decoder(layer == 1   ? AV_CODEC_ID_MP1
                                                  : layer == 2 ? AV_CODEC_ID_MP2
                                                               : AV_CODEC_ID_MP3);
    state->codec.reset(decoder ? avcodec_alloc_context3(decoder) : nullptr);
    if (!state->codec) return;
    state->codec->thread_count = 1;
    if (avcodec_open2(state->codec.get(), decoder, nullptr) < 0) state->codec.reset();
}
MpegAudioDecoder::~MpegAudioDecoder() = default;

std::span<const int16_t> MpegAudioDecoder::Decode(std::span<const uint8_t> bytes) {
    State& s = *state;
    s.samples.clear();
    if (!s.codec || !s.packet || !s.frame || bytes.size() > INT_MAX / 2 ||
        av_new_packet(s.packet.get(), int(bytes.size())) < 0)
        return {};
    std::copy(bytes.begin(), bytes.end(), s.packet->data);
    int result = avcodec_send_packet(s.codec.get(), s.packet.get());
    av_packet_unref(s.packet.get());
    // Normally ends with AVERROR(EAGAIN), when the decoder wants another packet. Channels and rate
    // are the frame's own, so only the sample format changes.
    while (result == 0 && (result = avcodec_receive_frame(s.codec.get(), s.frame.get())) == 0)
        s.converter.Append(*s.frame, s.frame->ch_layout.nb_channels, s.frame->sample_rate, s.samples);
    return s.samples;
}

void MpegAudioDecoder::Reset() {
    // MP3 frames can draw on data from earlier ones, which would be the wrong data after a jump.
    if (state->codec) avcodec_flush_buffers(state->codec.get());
}

} // namespace Platform
