// Sound files in memory, as editors and encoders write them.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Authoring {

struct Sound {
    int channels = 2, sampleRate = 44100;
    std::vector<int16_t> samples; // interleaved
    int bitRate = 160'000;        // for `EncodeSound`

    int64_t Frames() const { return int64_t(samples.size()) / channels; }
};

// Two tones that rise all the way, so that no two places sound the same.
Sound RisingTones(int frames, int channels = 2, int sampleRate = 44100);

using FileBytes = std::vector<uint8_t>;
FileBytes WaveFile(const Sound& sound);

// Any format that FFmpeg writes: EncodeSound("ogg", "libvorbis", sound, {{"LOOPSTART", "1000"}}).
FileBytes EncodeSound(const std::string& container, const std::string& encoder, const Sound& sound,
                      const std::map<std::string, std::string>& tags = {});

} // namespace Authoring
