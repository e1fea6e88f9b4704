// Plays standard MIDI files as background music, with the sound font that is installed. Without one every
// call does nothing.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>

namespace ReRuv {
class MidiOutput;
struct MidiPiece;
} // namespace ReRuv

namespace Tarnel {

struct MidiPlayerStatus {
    int position = 0; // ms
};

struct SmfInformation { // facts about a standard MIDI file
    int length = 0;     // ms
};

class MidiPlayer {
public:
    MidiPlayer();
    ~MidiPlayer();

    int LoadMidiPlayer();        // 0, or 1 when there is no MIDI here
    void OpenDevice(int device); // `device` is ignored: there is one synthesiser

    // An item is a MIDI file in memory. Its number is that in the music list + 1.
    void AddListFromMemory(std::span<const uint8_t> data, int item);
    void DeleteListItem(int item);
    void ClearList();
    SmfInformation GetSmfInformation(int item) const;

    void Play(int item, int position, int keyShift); // ms, half-tones
    void Stop();
    void Pause();
    void Restart(); // after a pause
    MidiPlayerStatus GetPlayerStatus() const;
    void SetMasterTempo(float factor);
    void SetMasterVolume(int volume); // -127 silent to 0 full

private:
    bool isLoaded = false;
    std::map<int, std::shared_ptr<const ReRuv::MidiPiece>> items;
    std::unique_ptr<ReRuv::MidiOutput> output; // null until the device is open
};

} // namespace Tarnel
