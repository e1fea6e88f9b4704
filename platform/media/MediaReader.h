// Decodes what the system's media library knows beyond our own loaders: pictures and sound tracks. The bytes
// are hostile: they come through a callback, and nothing that they name is ever opened.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Platform {

struct MediaPicture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // blue, green, red, alpha; rows from the top without padding
};

// The first picture of an image file; none when it is damaged, unknown or has more than `mostPixels`.
std::optional<MediaPicture> DecodePicture(std::span<const uint8_t> file, int64_t mostPixels);

struct MediaBytes {
    std::function<int64_t(int64_t offset, std::span<uint8_t> out)> readAt; // bytes read, 0 at the end
    int64_t size = 0;
};

// One sound file, decoded to interleaved 16-bit samples at its own rate.
class SoundTrack {
public:
    // Null when there is no sound that we can decode.
    static std::unique_ptr<SoundTrack> Open(MediaBytes bytes);
    ~SoundTrack();

    int Channels() const;
    int SampleRate() const;
    // As the file says; -1 when it doesn't. A frame is one sample of each channel.
    int64_t FrameCount() const;

    int64_t Read(std::span<int16_t> out); // frames; fewer than asked only at the end
    bool Seek(int64_t frame);             // the next read begins exactly there

private:
    struct Decoder;
    explicit SoundTrack(std::unique_ptr<Decoder> decoder);
    std::unique_ptr<Decoder> decoder;
};

// Decodes the frames of MPEG audio that the caller found, one by one, with nothing trimmed.
class MpegAudioDecoder {
public:
    explicit MpegAudioDecoder(int layer); // 1 to 3
    ~MpegAudioDecoder();

    // Interleaved samples, valid until the next call; a damaged frame gives none.
    std::span<const int16_t> Decode(std::span<const uint8_t> frame);
    void Reset(); // before a jump

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace Platform
