// Private to this folder: an opened media file and its decoders, in FFmpeg's own types.
#pragma once

#include "platform/media/FFmpeg.h"
#include "platform/media/MediaBytes.h"

#include <memory>

namespace Platform {

// One deleter for all objects of the library that are freed through a pointer to their pointer.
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
    Container(MediaBytes given, const char* formats); // the demuxers that may take it, with commas between
    ~Container();
    Container(const Container&) = delete;

    bool IsOpen() const { return isOpen; }

    // The best stream of a kind with its decoder, or -1.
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

// The next decoded frame of a stream. Damaged packets are passed over.
bool NextFrame(AVFormatContext* format, int stream, AVCodecContext* codec, AVPacket* packet, AVFrame* frame);

} // namespace Platform
