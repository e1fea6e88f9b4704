// Plays the game's background music, background sound and sound effects: by their number in the lists of the
// system database, or by file. Changes are faded. MIDI music goes to the `MidiPlayer`.
#pragma once

#include "runtime/presentation/sound/LoopTags.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Tarnel {

enum SoundKind { SoundBgm, SoundBgs, SoundEffect };

constexpr int NamedByFile = -3; // replaces the number of a spare entry, in saves too

// A volume in percent that moves evenly to its target.
struct Fade {
    double from = 0, to = 0;
    int length = 1, left = 0; // sixtieths of a second; none is left when the target is reached

    double Now() const { return to + (from - to) * std::min(left, length) / length; }

    // Starts from what is heard now, so that the loudness never jumps. A fade that is on its way to the same
    // target isn't held up, or a script that asks for it again and again would never get there.
    void Turn(double target, int frames) {
        if (target == to && left > 0) frames = std::min(frames, left);
        from = Now();
        to = target;
        length = left = frames;
    }
};

struct TrackSound {
    int handle = 0; // 0 none
    bool isMidi = false;
    Fade volume;
};

// Background music or background sound.
struct SoundTrack {
    TrackSound current;
    std::vector<TrackSound> ending; // what fades out under it
    int tempo = 100;                // percent
};

// A line of a sound list.
struct SoundEntry {
    std::string file;
    int volume = 0; // percent, as listed
    int tempo = 0;  // percent; 0 as recorded
    int extra = 0;  // where the loop begins in ms, or the key shift of MIDI music

    int Volume() const { return volume == 0 ? 100 : volume; }
};

// A loaded sound. It belongs to the list entry `number` as long as that entry names `file`. With
// `NamedByFile` it belongs to every spare entry that names the file.
struct LoadedSound {
    int kind = 0, number = NamedByFile;
    std::string file; // empty when the sound only fades out and serves no entry any more
    int hertz = 0;    // as recorded
    LoopTags loop;
};

// The spare entries at the end of a sound list, which sounds named by file use in turn.
struct SpareSounds {
    int first = 0; // first spare entry; the author's entries end before it
    int next = 0;  // next one to use, counted from `first`
};

class SoundManager {
public:
    std::map<int, LoadedSound> loaded; // by handle
    std::array<SoundTrack, 2> tracks;  // SoundBgm, SoundBgs
    int currentMidiItem = 0;
    std::array<SpareSounds, 3> spareSounds;       // by kind
    int bgmListVolume = 100, bgsListVolume = 100; // percent, before the master volume

    // Plays the list entry `number`; -1 stops. `frames` is the length of the fade or, for an effect, the
    // delay. `position` is in ms. `tag` marks an effect, so that it can be stopped; -1 stops all effects.
    void Play(int kind, int number, int frames, int position, int tag);
    // Enters a file into a sound list and returns the number to `Play`: -1 to stop, `AllDone` when nothing is
    // left to do. `text` holds the file name and, on further lines, volume, tempo and extra value if needed.
    static constexpr int AllDone = -10;
    int PlayFile(int kind, int frames, int extra, int volume, int tempo, int position,
                 const std::string& text);
    void Resume(int kind);            // plays what the game's state remembers
    void PlaySoundEffect(int number); // nothing for a negative number or an entry without a file
    void StopSoundEffects(int tag);
    void ClearPlayingSoundEffects(); // forgets them without stopping
    void UpdateFades();              // once per updated frame

    bool LoadSound(int kind, int number);
    void LoadSoundFile(int kind, int slot, const std::string& name); // into a list entry
    void ReleaseSound(int kind, int number);  // unless it plays as music or background sound
    void ReleaseSounds(bool all);             // without `all` only those that don't play
    int HandleOf(int kind, int number) const; // 0 when nothing is loaded for the entry
    int CountLoadedSounds() const { return int(loaded.size()); }
    void RecordSpareSoundSlots(); // after the databases were loaded
    void ResizeListFlags();       // after the databases were loaded
    void Reset();                 // stops and forgets everything

private:
    struct QueuedEffect {
        int handle = -1; // -1: a delayed stop
        int delay = 0;   // sixtieths of a second; -1 it has started
        int tag = 0;
        bool isDuplicate = false;
    };
    enum MidiFlag { NotMidi = 0, Midi = 1, MissingMidi = -1 };

    // SoundLists.cpp
    void PreloadLists();
    void RegisterMidi(int number);
    MidiFlag MidiFlagOf(int number) const;
    void SetMidiFlag(int number, MidiFlag flag);
    bool CreateSound(LoadedSound sound, std::vector<uint8_t> file);     // false when it can't be decoded
    int FindSound(int kind, int number, const std::string& file) const; // 0 none
    bool IsQueued(int handle) const;
    bool IsCurrent(int handle) const;
    void DeleteSound(int handle);
    void ReleaseSoundHandle(int handle); // unless it plays as music or background sound
    void ReleaseSoundFileHandles(const std::string& name);

    // SoundPlay.cpp
    void PlayTrack(int kind, int number, int frames, int position);
    void FadeOutCurrent(SoundTrack& track, int frames);
    void RestartMusic(int number, int position);
    void PlayMidi(int number, const SoundEntry& entry, int position);
    void StartTrack(int kind, int handle, const SoundEntry& entry, int position);
    void PlayEffect(int number, int delay, int tag);

    // SoundFades.cpp
    void UpdateTrack(SoundTrack& track);
    void UpdateVolume(TrackSound& sound) const;
    void EndSound(TrackSound& sound);
    void UpdateEffects();
    void SetVolume(int handle, int volume) const;

    // SoundByFile.cpp
    bool AdjustTrack(int kind, const SoundEntry& entry, int frames, int position);
    int ListFile(int kind, const SoundEntry& sound);

    std::vector<QueuedEffect> effects;
    std::vector<MidiFlag> midiFlags; // by number of the music list
    bool listsPrepared = false;
};

} // namespace Tarnel
