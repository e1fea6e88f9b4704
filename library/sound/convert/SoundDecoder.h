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
    int bits = 16;          // 8: the samples are bytes that were widened

    // Frames written from the start of `out`, which has room for whole ones; 0 at the end.
    virtual int64_t Decode(std::span<int16_t> out) = 0;
    virtual bool Seek(int64_t frame) = 0;
    virtual void ExpectSeek(int64_t /*frame*/) {} // one that seeks slowly gets ready while it decodes
};

// Null when the stream, which stands at its start, holds something else or nonsense.
using OpenDecoder = std::unique_ptr<SoundDecoder> (*)(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenWaveDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenVorbisDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenByteVorbisDecoder(FileStream& stream); // in 8 bits
std::unique_ptr<SoundDecoder> OpenOpusDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenCompressedWaveDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMp3Decoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream); // whatever else the system can decode

// The media graph stands above the sound engine and hands in its decoder at its start; null takes it out. It
// is asked between the last two above, on whichever thread loads the sound.
void SetMp3GraphDecoder(OpenDecoder open);

bool MayBeMpegAudio(FileStream& stream); // by its first bytes; leaves it at its start
std::unique_ptr<SoundDecoder> OpenMp3Frames(std::vector<uint8_t> bytes);
// Also frames whose format changes on the way: all are given at the highest rate and number of channels.
std::unique_ptr<SoundDecoder> OpenChangingMp3Frames(std::vector<uint8_t> bytes);
std::unique_ptr<SoundDecoder> OpenSamples(std::shared_ptr<const WaveData> data);

} // namespace ReRuv
