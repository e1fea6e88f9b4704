/*
 * Wraps FFmpeg's decoder for a single layer. Each Decode passes one piece of input through the
 * codec and the converter into `samples`, which the next call clears. If the constructor fails,
 * `codec` is empty, which IsOpen reports and Decode checks.
 */
#include "platform/media/MpegAudioDecoder.h"

#include "platform/media/SampleConverter.h"

#include <algorithm>
#include <climits>

namespace Platform {

struct MpegAudioDecoder::State {
    Codec codec;
    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()};
    SampleConverter converter;
    std::vector<int16_t> samples;
};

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

bool MpegAudioDecoder::IsOpen() const { return state->codec && state->packet && state->frame; }

std::span<const int16_t> MpegAudioDecoder::Decode(std::span<const uint8_t> bytes) {
    State& s = *state;
    s.samples.clear();
    // The size limit keeps the cast to int in range. The bytes are copied because a packet needs
    // padding behind its data, which av_new_packet adds.
    if (!IsOpen() || bytes.size() > INT_MAX / 2 || av_new_packet(s.packet.get(), int(bytes.size())) < 0)
        return {};
    std::copy(bytes.begin(), bytes.end(), s.packet->data);
    int result = avcodec_send_packet(s.codec.get(), s.packet.get());
    av_packet_unref(s.packet.get());
    // One packet may give no frame or several. The converter gets each frame's own channels and
    // rate, so only the sample format changes.
    while (result == 0 && (result = avcodec_receive_frame(s.codec.get(), s.frame.get())) == 0)
        s.converter.Append(*s.frame, s.frame->ch_layout.nb_channels, s.frame->sample_rate, s.samples);
    return s.samples;
}

void MpegAudioDecoder::Reset() {
    // Drops what the decoder keeps from earlier frames, which would otherwise mix into the new
    // place.
    if (state->codec) avcodec_flush_buffers(state->codec.get());
}

} // namespace Platform
