/*
 * Makes sounds and turns them into the bytes of sound files. WaveFile builds a wave image
 * directly, while EncodeSound runs FFmpeg through an Encoder that lives for one call. The encoder
 * cuts the samples into frames, converts them to the codec's sample format, and passes the packets
 * to the container, whose output lands in a byte vector through callbacks. Failed steps that are
 * checked throw a runtime_error that names the step.
 */
#include "authoring/SoundWriter.h"

#include "library/sound/WaveFile.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Authoring {
namespace {

void Check(int result, const char* step) {
    if (result < 0) throw std::runtime_error(step);
}

// The codec must list at least one format, as the first entry is read without a test.
AVSampleFormat FirstFormat(const AVCodec* codec) {
#if LIBAVCODEC_VERSION_INT < AV_VERSION_INT(61, 13, 100)
    return codec->sample_fmts[0];
#else
    const void* formats = nullptr;
    avcodec_get_supported_config(nullptr, codec, AV_CODEC_CONFIG_SAMPLE_FORMAT, 0, &formats, nullptr);
    return *static_cast<const AVSampleFormat*>(formats);
#endif
}

class Encoder {
public:
    // The order matters: the codec's settings must stand before avcodec_open2, and the stream
    // takes its parameters afterwards, because opening fills in things such as the codec's header
    // data.
    Encoder(const std::string& container, const std::string& name, const Sound& given) : sound(given) {
        const AVCodec* codec = avcodec_find_encoder_by_name(name.c_str());
        if (!codec) throw std::runtime_error("no encoder " + name);
        Check(avformat_alloc_output_context2(&format, nullptr, container.c_str(), nullptr), "container");
        context = avcodec_alloc_context3(codec);
        context->sample_fmt = FirstFormat(codec);
        context->sample_rate = sound.sampleRate;
        context->bit_rate = sound.bitRate;
        // Lets FFmpeg open encoders that it marks as experimental.
        context->strict_std_compliance = FF_COMPLIANCE_EXPERIMENTAL;
        av_channel_layout_default(&context->ch_layout, sound.channels);
        // Such containers want the codec's header data once at the front instead of inside the
        // packets.
        if (format->oformat->flags & AVFMT_GLOBALHEADER) context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Check(avcodec_open2(context, codec, nullptr), "codec");
        stream = avformat_new_stream(format, nullptr);
        Check(avcodec_parameters_from_context(stream->codecpar, context), "parameters");
        stream->time_base = {1, sound.sampleRate};
        constexpr int BufferSize = 4096;
        format->pb = avio_alloc_context(static_cast<uint8_t*>(av_malloc(BufferSize)), BufferSize, 1, this,
                                        nullptr, WriteBytes, Seek);
    }
    ~Encoder() {
        avcodec_free_context(&context);
        // avio_context_free leaves the buffer alone, so it goes first. It is reached through `pb`
        // because FFmpeg may have replaced the one allocated above. Both must go before `format`,
        // which leads to them.
        av_freep(&format->pb->buffer);
        avio_context_free(&format->pb);
        avformat_free_context(format);
        av_packet_free(&packet);
    }

    // Works once per Encoder, since the flush at the end closes the codec for further frames.
    FileBytes Write(const std::map<std::string, std::string>& tags) {
        for (const auto& [key, value] : tags) {
            av_dict_set(&format->metadata, key.c_str(), value.c_str(), 0);
            // Some containers, Ogg among them, keep tags with the stream and others with the whole
            // file, so both get them.
            av_dict_set(&stream->metadata, key.c_str(), value.c_str(), 0);
        }
        Check(avformat_write_header(format, nullptr), "header");
        // Codecs with a fixed frame size take only that many samples at a time, and the last frame
        // may be shorter: 2500 samples at a size of 1152 go as 1152, 1152 and 196. PCM codecs
        // report 0 and get 1024.
        const int64_t piece = context->frame_size ? context->frame_size : 1024;
        for (int64_t from = 0; from < sound.Frames(); from += piece)
            Send(MakeFrame(from, std::min(piece, sound.Frames() - from)));
        // No frame means the end: the codec gives out the packets it still holds, which must be
        // written before the trailer.
        Send(nullptr);
        Check(av_write_trailer(format), "trailer");
        return file;
    }

private:
    // Some containers go back to put lengths into their header. The bytes are const since FFmpeg 7.
    static int WriteBytes(void* self, auto* bytes, int size) {
        Encoder& encoder = *static_cast<Encoder*>(self);
        // Grows the file only when the piece reaches past its end. Four bytes at place 4 of a
        // 100-byte file replace what is there; at place 98 they make it 102 long.
        encoder.file.resize(std::max(encoder.file.size(), size_t(encoder.place + size)));
        std::copy_n(bytes, size, encoder.file.begin() + encoder.place);
        encoder.place += size;
        return size;
    }
    static int64_t Seek(void* self, int64_t offset, int whence) {
        Encoder& encoder = *static_cast<Encoder*>(self);
        // A question for the size leaves the place as it is. Any other `whence` is taken as an
        // offset from the start.
        return whence == AVSEEK_SIZE ? std::ssize(encoder.file) : encoder.place = offset;
    }

    AVFrame* MakeFrame(int64_t from, int64_t count) const {
        AVFrame* frame = av_frame_alloc();
        frame->nb_samples = int(count);
        frame->format = context->sample_fmt;
        frame->sample_rate = sound.sampleRate;
        // Time is counted in samples per channel, matching the 1 / sampleRate unit that Send
        // converts from.
        frame->pts = from;
        av_channel_layout_copy(&frame->ch_layout, &context->ch_layout);
        Check(av_frame_get_buffer(frame, 0), "frame");
        SwrContext* converter = nullptr;
        // Only the sample format changes, for example from interleaved 16-bit to planar float.
        // With equal rates on both sides, `count` samples go in and as many come out, so a new
        // converter per frame loses nothing at the seams.
        swr_alloc_set_opts2(&converter, &context->ch_layout, context->sample_fmt, sound.sampleRate,
                            &context->ch_layout, AV_SAMPLE_FMT_S16, sound.sampleRate, 0, nullptr);
        Check(swr_init(converter), "converter");
        const auto* samples = reinterpret_cast<const uint8_t*>(sound.samples.data() + from * sound.channels);
        swr_convert(converter, frame->extended_data, int(count), &samples, int(count));
        swr_free(&converter);
        return frame;
    }

    // Takes over the frame and frees it; the codec holds its own reference if it needs the data
    // longer. One frame may yield no packet or several, so packets are fetched until the codec has
    // none ready.
    void Send(AVFrame* frame) {
        Check(avcodec_send_frame(context, frame), "encode");
        av_frame_free(&frame);
        while (avcodec_receive_packet(context, packet) == 0) {
            // Writing the header may have changed the stream's time base, so it is read anew here.
            av_packet_rescale_ts(packet, {1, sound.sampleRate}, stream->time_base);
            // Takes the packet's data and leaves it blank, ready for the next round.
            Check(av_interleaved_write_frame(format, packet), "write");
        }
    }

    // Only a reference: the sound must outlive the encoder.
    const Sound& sound;
    FileBytes file;
    int64_t place = 0;
    AVFormatContext* format = nullptr;
    AVCodecContext* context = nullptr;
    AVStream* stream = nullptr;
    AVPacket* packet = av_packet_alloc();
};

} // namespace

Sound RisingTones(int frames, int channels, int sampleRate) {
    Sound sound{channels, sampleRate, {}};
    double phase = 0;
    for (int i = 0; i < frames; ++i) {
        // Adding up steps keeps the wave unbroken while the pitch rises. The step grows from 0.02
        // to nearly 0.12, which at 44100 Hz is about 140 to 840 Hz. The second channel runs at
        // twice the phase, an octave higher, so swapped or mixed channels can be told apart.
        phase += 0.02 + 0.1 * i / frames;
        for (int channel = 0; channel < channels; ++channel)
            sound.samples.push_back(int16_t(9000 * std::sin(phase * (channel + 1))));
    }
    return sound;
}

FileBytes WaveFile(const Sound& sound) {
    return ReRuv::BuildWaveFileImage(ReRuv::WaveFormatChunk({sound.channels, sound.sampleRate}),
                                     ReRuv::BytesOfSamples(sound.samples));
}

// `container` and `encoder` are FFmpeg's short names, such as "ogg" and "libvorbis". An encoder
// that the FFmpeg build lacks throws.
FileBytes EncodeSound(const std::string& container, const std::string& encoder, const Sound& sound,
                      const std::map<std::string, std::string>& tags) {
    return Encoder(container, encoder, sound).Write(tags);
}

} // namespace Authoring
