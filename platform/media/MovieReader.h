// The video of a movie file: the source of its packets, their decoder, and the reader that joins the two. See
// SoundReader.h for the sound.
//
// Times are in units of 100 ns from the file's first time stamp, whether of video or of sound. Each object
// serves one thread at a time.
#pragma once

#include "platform/media/MediaBytes.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

namespace Platform {

inline constexpr int64_t MediaTimePerSecond = 10'000'000;

struct Ratio {
    int32_t numerator = 1, denominator = 1; // both above 0
};

struct VideoFormat {
    int width = 0, height = 0;
    Ratio frameRate; // 60 / 1 when the file tells none
    Ratio pixelAspect;
    int64_t duration = 0; // the whole file, including its sound
    bool hasSound = false;
};

// One coded picture.
struct VideoPacket {
    std::span<const uint8_t> bytes;
    std::optional<int64_t> time, decodeTime; // presentation and decoding time
    bool isKey = false;
    std::span<const uint8_t> palette; // 256 colours, if the picture has a palette
};

// One decoded picture, always of the format's size: 8 bits of limited range, with one U and one V for each
// block of 2 x 2 pixels. With an odd size, the last column or row has its own U and V.
struct VideoFrame {
    struct Plane {
        const uint8_t* pixels = nullptr;
        int pitch = 0;
    };
    Plane y, u, v;
    int64_t time = 0;
};

struct VideoCoding; // what a decoder must know of a stream

// Reads the video packets of a file.
class VideoSource {
public:
    // Null without a video that we can decode, and when its pictures have more than `mostPixels`.
    static std::unique_ptr<VideoSource> Open(MediaBytes bytes, int64_t mostPixels);
    virtual ~VideoSource() = default;

    virtual const VideoFormat& Format() const = 0;
    virtual std::shared_ptr<const VideoCoding> Coding() const = 0;

    virtual std::optional<VideoPacket> ReadPacket() = 0; // valid until the next call; none at the end
    virtual bool Seek(int64_t time) = 0; // to a key frame that is shown no later, or to the first packet
};

// Frames come out some packets later than they went in, in the order in which they are shown.
class VideoDecoder {
public:
    static std::unique_ptr<VideoDecoder> Open(std::shared_ptr<const VideoCoding> coding); // null on failure
    virtual ~VideoDecoder() = default;

    // Take all frames before you send the next packet. A damaged packet gives none.
    virtual void Send(const VideoPacket& packet) = 0;
    virtual void SendEnd() = 0; // lets the last frames out; call `Reset` before the next packet
    virtual std::optional<VideoFrame> Receive() = 0; // valid until the next call
    virtual void Reset() = 0;                        // after a seek
};

// A source with its decoder.
class MovieReader {
public:
    static std::unique_ptr<MovieReader> Open(MediaBytes bytes, int64_t mostPixels);
    MovieReader(std::unique_ptr<VideoSource> source, std::unique_ptr<VideoDecoder> decoder);

    const VideoFormat& Format() const { return source->Format(); }
    std::optional<VideoFrame> ReadFrame(); // valid until the next call; none at the end
    bool Seek(int64_t time);               // the next frames may still be earlier ones

private:
    std::unique_ptr<VideoSource> source;
    std::unique_ptr<VideoDecoder> decoder;
    bool sourceEnded = false;
};

} // namespace Platform
