/*
 * Converts frames with libswresample and appends the result to the caller's vector. The context is
 * kept from call to call and rebuilt when the frame's format, channel count or rate changes.
 */
#include "platform/media/SampleConverter.h"

#include <algorithm>

namespace Platform {

bool SampleConverter::Append(const AVFrame& frame, int channels, int sampleRate, std::vector<int16_t>& out) {
    int frameChannels = frame.ch_layout.nb_channels;
    if (frameChannels <= 0 || frame.sample_rate <= 0 || frame.sample_rate > HighestRate ||
        frame.nb_samples <= 0)
        return false;
    // The wanted `channels` and `sampleRate` aren't compared: keep them fixed until Reset, or let
    // them follow the frame's own.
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
    // An upper bound, which also counts samples the resampler still holds. A room of 1152 in
    // stereo adds 2304 values.
    int room = swr_get_out_samples(resampler.get(), frame.nb_samples);
    if (room <= 0) return false;
    size_t start = out.size();
    out.resize(start + size_t(room) * channels);
    auto* place = reinterpret_cast<uint8_t*>(out.data() + start);
    int count = swr_convert(resampler.get(), &place, room, const_cast<const uint8_t**>(frame.extended_data),
                            frame.nb_samples);
    // Cuts the vector to what was written; after an error, that is its old length.
    out.resize(start + size_t(std::max(count, 0)) * channels);
    return count >= 0;
}

} // namespace Platform
