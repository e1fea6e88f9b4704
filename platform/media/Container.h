// Private to this folder: an opened media file and its decoders, in FFmpeg's own types.
#pragma once

#include "platform/media/FFmpeg.h"
#include "platform/media/MediaBytes.h"

#include <memory>

namespace Platform {

// A deleter for FFmpeg objects whose free function takes the address of the pointer.
template <auto& Free>
struct Freer {
    template <class T>
    void operator()(T* object) const {
        Free(&object);
    }
};
using Packet = std::unique_ptr<AVPacket, Freer<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Freer<av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, Freer<avcodec_free_context>>;

// FFmpeg's demuxer, which reads through our own callbacks.
class Container {
public:
    Container(MediaBytes given, const char* formats); // names of the allowed demuxers, with commas
    ~Container();
    Container(const Container&) = delete;

    bool IsOpen() const { return isOpen; }

    // Returns the index of the best stream of a kind, or -1, and opens its decoder in `codec`.
    int OpenStream(AVMediaType kind, int64_t mostPixels, Codec& codec) const;

    AVFormatContext* format = nullptr;

private:
    static int Read(void* self, uint8_t* out, int size);
    static int64_t Seek(void* self, int64_t offset, int whence);

    MediaBytes bytes;
    int64_t place = 0;
    AVIOContext* io = nullptr;
    bool isOpen = false;
};

// Reads the next decoded frame of a stream. Damaged packets are skipped.
bool NextFrame(AVFormatContext* format, int stream, AVCodecContext* codec, AVPacket* packet, AVFrame* frame);

} // namespace Platform
