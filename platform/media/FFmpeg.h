// Private to this folder: FFmpeg, loaded when the first file needs it. Loaded at the start, with all that it
// depends on, it would take about a quarter of the start-up time. Functions that aren't listed here don't
// link.
#pragma once

#include "platform/system/LateFunction.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace Platform {

// The major version comes from the headers that the code is compiled with and is joined to the
// name as text: major version N gives libavutil.so.N. Structures and signatures may change between
// major versions, so a library with another number must not be loaded in its place.
inline constexpr char AvUtil[] = "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR);
LATE_FUNCTION(AvUtil, av_channel_layout_default);
LATE_FUNCTION(AvUtil, av_channel_layout_uninit);
LATE_FUNCTION(AvUtil, av_dict_free);
LATE_FUNCTION(AvUtil, av_dict_set);
LATE_FUNCTION(AvUtil, av_frame_alloc);
// `Freer` in Container.h takes this name, like the other two free functions there, as a template
// argument by reference, so the macro has to declare something with static storage that can be
// called with the address of a pointer.
LATE_FUNCTION(AvUtil, av_frame_free);
LATE_FUNCTION(AvUtil, av_freep);
// The log level belongs to the whole process, as does the limit that av_max_alloc sets on a single
// allocation.
LATE_FUNCTION(AvUtil, av_log_set_level);
LATE_FUNCTION(AvUtil, av_malloc);
LATE_FUNCTION(AvUtil, av_max_alloc);
LATE_FUNCTION(AvUtil, av_rescale);
LATE_FUNCTION(AvUtil, av_rescale_q);

inline constexpr char AvCodec[] = "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR);
LATE_FUNCTION(AvCodec, av_new_packet);
LATE_FUNCTION(AvCodec, av_packet_alloc);
LATE_FUNCTION(AvCodec, av_packet_free);
LATE_FUNCTION(AvCodec, av_packet_get_side_data);
LATE_FUNCTION(AvCodec, av_packet_new_side_data);
LATE_FUNCTION(AvCodec, av_packet_unref);
LATE_FUNCTION(AvCodec, avcodec_alloc_context3);
LATE_FUNCTION(AvCodec, avcodec_find_decoder);
LATE_FUNCTION(AvCodec, avcodec_flush_buffers);
LATE_FUNCTION(AvCodec, avcodec_free_context);
LATE_FUNCTION(AvCodec, avcodec_open2);
LATE_FUNCTION(AvCodec, avcodec_parameters_alloc);
LATE_FUNCTION(AvCodec, avcodec_parameters_copy);
LATE_FUNCTION(AvCodec, avcodec_parameters_free);
LATE_FUNCTION(AvCodec, avcodec_parameters_to_context);
LATE_FUNCTION(AvCodec, avcodec_receive_frame);
LATE_FUNCTION(AvCodec, avcodec_send_packet);

inline constexpr char AvFormat[] = "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR);
LATE_FUNCTION(AvFormat, av_find_best_stream);
LATE_FUNCTION(AvFormat, av_guess_frame_rate);
LATE_FUNCTION(AvFormat, av_guess_sample_aspect_ratio);
LATE_FUNCTION(AvFormat, av_read_frame);
LATE_FUNCTION(AvFormat, av_seek_frame);
LATE_FUNCTION(AvFormat, avformat_alloc_context);
LATE_FUNCTION(AvFormat, avformat_close_input);
LATE_FUNCTION(AvFormat, avformat_find_stream_info);
LATE_FUNCTION(AvFormat, avformat_open_input);
LATE_FUNCTION(AvFormat, avio_alloc_context);
LATE_FUNCTION(AvFormat, avio_context_free);

inline constexpr char SwResample[] = "libswresample.so." AV_STRINGIFY(LIBSWRESAMPLE_VERSION_MAJOR);
LATE_FUNCTION(SwResample, swr_alloc_set_opts2);
LATE_FUNCTION(SwResample, swr_convert);
LATE_FUNCTION(SwResample, swr_free);
// Gives an upper bound that includes samples still held back, so that a caller can size its buffer
// before swr_convert.
LATE_FUNCTION(SwResample, swr_get_out_samples);
LATE_FUNCTION(SwResample, swr_init);

inline constexpr char SwScale[] = "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR);
LATE_FUNCTION(SwScale, sws_freeContext);
// May free the context it is given and return another, so callers must keep only the result.
LATE_FUNCTION(SwScale, sws_getCachedContext);
LATE_FUNCTION(SwScale, sws_getContext);
LATE_FUNCTION(SwScale, sws_scale);
LATE_FUNCTION(SwScale, sws_scale_frame);

} // namespace Platform
