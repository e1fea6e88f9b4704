// Decodes MPEG audio frame by frame, and trims nothing. The caller finds the frames.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace Platform {

class MpegAudioDecoder {
public:
    explicit MpegAudioDecoder(int layer); // 1 to 3
    ~MpegAudioDecoder();

    bool IsOpen() const; // false on a system without the decoder

    // Interleaved samples, valid until the next call; a damaged frame gives none.
    std::span<const int16_t> Decode(std::span<const uint8_t> frame);
    void Reset(); // call it before you continue at another place

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace Platform
