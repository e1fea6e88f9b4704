// One sound format each. A decoder reads the stream that it was opened on, which must outlive it, and gives
// one or two channels whatever the file holds.
#pragma once

#include "library/files/FileStream.h"
#include "library/sound/WaveFormat.h"

namespace ReRuv {

class SoundDecoder {
public:
    virtual ~SoundDecoder() = default;

    WaveFormat format;
    int64_t frameCount = 0; // as the file says
    LoopArea loop;          // likewise

    // Frames written from the start of `out`, which has room for whole ones; 0 at the end.
    virtual int64_t Decode(std::span<int16_t> out) = 0;
    virtual bool Seek(int64_t frame) = 0;
};

// Null when the stream, which stands at its start, holds something else or nonsense.
std::unique_ptr<SoundDecoder> OpenWaveDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenVorbisDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenOpusDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMp3Decoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream); // whatever else the system can decode

std::unique_ptr<SoundDecoder> OpenSamples(std::shared_ptr<const WaveData> data);

} // namespace ReRuv
