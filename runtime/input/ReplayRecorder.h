// The input of a whole game, run by run of equal frames, with the random seed it began with: enough to play
// the game again. One records the running game; each save slot holds another.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Tarnel {

class SaveReader;
class SaveWriter;

struct ReplayFrame {
    std::array<bool, 4> directions{}; // up, down, left, right
    std::array<bool, 4> buttons{};    // confirm, cancel, sub, fourth
};

class ReplayRecorder {
public:
    ReplayRecorder() = default;                                    // holds no recording
    explicit ReplayRecorder(uint32_t seed) { AddSeedEntry(seed); } // one that begins now

    void AddSeedEntry(uint32_t seed);
    void RecordFrame(const ReplayFrame& frame);

    // Removes the next frame from the recording and returns it. At the recording's end it sets
    // `Game().values.replayPlaybackEnd`.
    ReplayFrame PlayFrame();
    int PlayedFrames() const { return frameCount; }
    void SetRecordedSeed() const; // gives the random generator the seed that the recording began with

    void WriteBlock(SaveWriter& out) const;
    void ReadFromSave(SaveReader& in);

private:
    enum : uint8_t { LongestRun = 240, FirstSpecialCode = 250, SeedCode = 250, SeedCheckCode = 251 };

    struct Entry {
        uint8_t code = 0;  // below 250: the length of a run in frames
        int32_t value = 0; // the inputs of a run as bits, or a seed
    };

    void FlushRun();

    std::vector<Entry> entries;
    uint8_t runState = 0;
    int runLength = 0;
    size_t playIndex = 0;
    int frameCount = 0;
};

} // namespace Tarnel
