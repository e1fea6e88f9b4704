// Private to this folder: what a video source tells its decoders.
#pragma once

#include "platform/media/Container.h"
#include "platform/media/MovieReader.h"

namespace Platform {

inline constexpr AVRational MediaTimeUnit{1, MediaTimePerSecond};

struct VideoCoding {
    std::unique_ptr<AVCodecParameters, Freer<avcodec_parameters_free>> parameters{avcodec_parameters_alloc()};
    int64_t frameTime = 0; // for frames without a time stamp
    int64_t mostPixels = 0;
};

} // namespace Platform
