// Each decoder reads one sound format, from a stream that must outlive it. It gives one or two channels,
// whatever the file holds.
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
    int bits = 16;          // 8: samples widened from 8 bits

    // Fills `out` from its start and returns the number of frames; 0 at the end.
    virtual int64_t Decode(std::span<int16_t> out) = 0;
    virtual bool Seek(int64_t frame) = 0;
    virtual void ExpectSeek(int64_t /*frame*/) {} // lets a decoder with slow seeks prepare while it decodes
};

// Takes a stream at its start. Null when that holds another format, or is damaged.
using OpenDecoder = std::unique_ptr<SoundDecoder> (*)(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenWaveDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenVorbisDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenByteVorbisDecoder(FileStream& stream); // in 8 bits
std::unique_ptr<SoundDecoder> OpenOpusDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenCompressedWaveDecoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMp3Decoder(FileStream& stream);
std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream); // whatever else the system can decode

// The media graph, which this folder can't include, adds its own MP3 decoder here; null removes it. It is
// tried between the last two decoders above, on the thread that loads the sound.
void SetMp3GraphDecoder(OpenDecoder open);

bool MayBeMpegAudio(FileStream& stream); // looks at the first bytes, and seeks back to the start
std::unique_ptr<SoundDecoder> OpenMp3Frames(std::vector<uint8_t> bytes);
// Also takes files whose format changes on the way, and gives all of it the highest rate and channel count.
std::unique_ptr<SoundDecoder> OpenChangingMp3Frames(std::vector<uint8_t> bytes);
std::unique_ptr<SoundDecoder> OpenSamples(std::shared_ptr<const WaveData> data);

} // namespace ReRuv
