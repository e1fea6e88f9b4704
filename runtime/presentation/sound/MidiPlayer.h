// Plays standard MIDI files as background music, through the sound font that the system has. Without one
// every call does nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace Tarnel {

class MidiPlayer {
public:
    MidiPlayer();
    ~MidiPlayer();

    int LoadMidiPlayer(); // 0, or 1 when there is no MIDI here
    void OpenDevice();

    // Items are pieces kept by number: list number of the music + 1.
    void AddListFromMemory(std::span<const uint8_t> data, int item);
    void DeleteListItem(int item);
    void ClearList();
    int ItemLength(int item) const; // ms

    void Play(int item, int position, int keyShift); // ms, half-tones
    void Stop();
    void Pause();
    void Restart();       // after a pause
    int Position() const; // ms
    void SetMasterTempo(float factor);
    void SetMasterVolume(int volume); // -127 silent to 0 full

private:
    struct State;
    std::unique_ptr<State> state; // null without MIDI
};

} // namespace Tarnel
