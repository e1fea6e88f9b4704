// Finds the frames of MPEG audio in a file. Loop points of games count every frame, also a first one that
// only holds the encoder's information, so no frame is skipped.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace ReRuv {

struct Mp3Header {
    int layer = 0; // 1 to 3
    int channels = 0, sampleRate = 0;
    int frameBytes = 0, frameSamples = 0; // `frameBytes` includes the header

    bool SameFormat(const Mp3Header& other) const {
        return layer == other.layer && channels == other.channels && sampleRate == other.sampleRate;
    }
};
std::optional<Mp3Header> ReadMp3Header(std::span<const uint8_t> bytes); // uses the first 4

struct Mp3Frame {
    size_t start = 0, size = 0;
};
struct Mp3Frames {
    Mp3Header header; // the first frame's; all frames have this format
    std::vector<Mp3Frame> frames;
};
// Nothing when the file is something else, or when its format changes on the way.
std::optional<Mp3Frames> FindMp3Frames(std::span<const uint8_t> file);
// The same frames in runs that each have one format; empty when the file is something else.
std::vector<Mp3Frames> FindMp3Runs(std::span<const uint8_t> file);

} // namespace ReRuv
