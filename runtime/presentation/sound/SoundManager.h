// Plays the game's background music, background sound and sound effects: by their number in the lists of the
// system database, or by file. Changes fade over. MIDI music goes to the `MidiPlayer`.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Tarnel {

enum SoundKind { SoundBgm, SoundBgs, SoundEffect };

// Background music or background sound: what plays, and what fades out under it. Volumes in percent.
struct SoundTrack {
    int handle = 0, oldHandle = 0;         // 0 none
    int fadeCounter = -1, fadeLength = -1; // frames; -1 no fade
    int volume = 100;                      // where the fade leads
    int oldVolume = 0, startVolume = 0;    // where the old and the new one start
    int tempo = 100;
    bool isMidi = false, oldIsMidi = false;
};

class SoundManager {
public:
    std::array<std::map<int, int>, 3> handles; // by kind: list number to sound handle
    std::map<int, int> baseFrequency;          // by handle, in Hz
    std::array<SoundTrack, 2> tracks;          // SoundBgm, SoundBgs
    int currentMidiItem = 0;

    // List number -1 stops. The tag names an effect for stopping, -1 stands for all. Position in ms.
    void Play(int kind, int number, int frames, int position, int tag);
    // Registers a file and gives the list number to play, -1 to stop, -10 when all is done. The text may hold
    // volume, tempo and extra value on further lines.
    int PlayFile(int kind, int frames, int extra, int volume, int tempo, int position,
                 const std::string& text);
    void PlaySoundEffect(int number); // nothing for a negative number or an entry without a file
    void StopSoundEffects(int tag);
    void ClearPlayingSoundEffects(); // forgets them without stopping
    void UpdateFades();              // once per updated frame

    bool LoadSound(int kind, int number);
    void LoadSoundFile(int kind, int slot, const std::string& name); // into a list entry
    void ReleaseSound(int kind, int number); // not what plays as music or background sound
    void ReleaseSounds(bool all);            // else only those that do not play
    int CountLoadedSounds() const;
    void ResizeListFlags(); // after the databases were loaded
    void Reset();           // stops and forgets everything

private:
    std::vector<int> midiFlags; // by number of the music list: 1 MIDI, -1 missing MIDI file
};

} // namespace Tarnel
