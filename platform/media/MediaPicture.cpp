/*
 * Decodes the first frame of an image held in memory and converts it to tightly packed BGRA. The
 * bytes go through `MediaBytesOf` into a `Container`, `NextFrame` delivers the frame, and a scaler
 * changes its pixel format; when one of these steps fails, there is no picture.
 */
#include "platform/media/MediaPicture.h"

#include "platform/media/Container.h"

#include <climits>

namespace Platform {

std::optional<MediaPicture> DecodePicture(std::span<const uint8_t> file, int64_t mostPixels) {
    Container container(MediaBytesOf(file),
                        "gif,ico,webp_pipe,jpeg_pipe,png_pipe,bmp_pipe,tiff_pipe,dds_pipe");
    Codec codec;
    int stream = container.OpenStream(AVMEDIA_TYPE_VIDEO, mostPixels, codec);
    Packet packet(av_packet_alloc());
    Frame frame(av_frame_alloc());
    if (stream < 0 || !packet || !frame ||
        !NextFrame(container.format, stream, codec.get(), packet.get(), frame.get()))
        return std::nullopt;

    MediaPicture picture{frame->width, frame->height, {}};
    // The frame is measured again, since the buffer is made from its size; the last test keeps
    // `width * 4` within an int for the stride.
    if (picture.width <= 0 || picture.height <= 0 || int64_t(picture.width) * picture.height > mostPixels ||
        picture.width > INT_MAX / 4)
        return std::nullopt;
    picture.pixels.resize(size_t(picture.width) * picture.height * 4);
    // Source and target have the same size, so only the pixel format changes.
    std::unique_ptr<SwsContext, decltype(sws_freeContext)&> scaler(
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

} // namespace Platform
