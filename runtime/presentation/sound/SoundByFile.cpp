// Sounds that scripts and maps name by their file.
#include "library/sound/SoundApi.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundLists.h"
#include "runtime/presentation/sound/SoundManager.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr int StopsSound = -1;
constexpr int UnknownSound = -100; // differs from every number, so the next `Play` counts as a change
constexpr int ResumeFadeFrames = 20;

// The text has lines for file, volume, tempo and extra value. Missing lines change nothing.
void ReadLines(std::string_view text, SoundEntry& entry) {
    size_t end = text.find('\n');
    entry.file = text.substr(0, end);
    for (int* value : {&entry.volume, &entry.tempo, &entry.extra}) {
        if (end == std::string_view::npos) return;
        text.remove_prefix(end + 1);
        end = text.find('\n');
        *value = ReRuv::ParseDecimal(text.substr(0, end));
    }
}

void WriteEntry(int kind, int number, const SoundEntry& entry) {
    Database& database = Game().systemDatabase;
    const int type = kind + 1;
    if (database.GetDatabaseDataCount(type) <= number) database.SetDatabaseDataCount(type, number + 1);
    database.WriteDatabaseString(type, number, 0, entry.file);
    database.WriteDatabaseValue(type, number, 1, entry.volume);
    database.WriteDatabaseValue(type, number, 2, entry.tempo);
    if (kind != SoundEffect) database.WriteDatabaseValue(type, number, 3, entry.extra);
}

} // namespace

int SoundManager::PlayFile(int kind, int frames, int extra, int volume, int tempo, int position,
                           const std::string& given) {
    if (given == "INITIALIZE") {
        Play(SoundBgm, -1, 0, 0, -1);
        Play(SoundBgs, -1, 0, 0, -1);
        Reset();
        return AllDone;
    }
    std::string text = given;
    std::erase(text, '\r');
    if (text.empty() || text.find('\n') <= 1) return StopsSound;
    SoundEntry entry{.volume = volume, .tempo = tempo, .extra = extra};
    ReadLines(text, entry);

    if (position != 0) ReleaseSoundFileHandles(entry.file); // so that the file starts anew
    if (kind != SoundEffect && AdjustTrack(kind, entry, frames, position)) return AllDone;
    return ListFile(kind, entry);
}

void SoundManager::Resume(int kind) {
    const TrackState state = StateOf(kind);
    int number = std::exchange(state.number, UnknownSound);
    if (number == NamedByFile || number >= ListLength(kind)) {
        const auto [volume, tempo, extra] = state.values;
        number = state.file.empty() ? StopsSound : ListFile(kind, {state.file, volume, tempo, extra});
    }
    Play(kind, number, ResumeFadeFrames, 0, -1);
}

// Loads a file into the next spare entry and returns the number of the entry.
int SoundManager::ListFile(int kind, const SoundEntry& sound) {
    SpareSounds& spare = spareSounds[size_t(kind)];
    const auto entry = [&](int n) { return spare.first + (spare.next + n) % SpareSoundEntries; };
    // Skips the number of the playing sound, for which `Play` would see no change.
    if (kind != SoundEffect && entry(0) == StateOf(kind).number) ++spare.next;
    const int number = entry(0), previous = entry(SpareSoundEntries - 1);
    spare.next = (spare.next + 1) % SpareSoundEntries;
    LoadSoundFile(kind, number, sound.file);
    WriteEntry(kind, number, sound);
    Game().systemDatabase.WriteDatabaseString(kind + 1, previous, 0, "");
    return number;
}

// Returns true when the file is playing already. Then only volume, tempo and position change.
bool SoundManager::AdjustTrack(int kind, const SoundEntry& entry, int frames, int position) {
    SoundTrack& track = tracks[size_t(kind)];
    const TrackState state = StateOf(kind);
    const bool isMidi = kind == SoundBgm && track.current.isMidi && entry.file == state.file;
    const int handle = FindSound(kind, NamedByFile, entry.file);
    if (!isMidi && (handle == 0 || handle != track.current.handle)) return false;

    track.current.volume.Turn(ScaledVolume(entry.volume, state.masterVolume), FadeFrames(frames));
    track.tempo = entry.tempo;
    state.listVolume = state.values[0] = entry.volume;
    state.values[1] = entry.tempo;
    if (!isMidi) {
        ReRuv::SetSoundHandleFrequency(TempoHertz(loaded[handle].hertz, entry.tempo), handle);
        return true;
    }
    Game().midi.SetMasterTempo(float(entry.tempo) * 0.01f);
    if (position != 0) {
        Game().midi.Stop();
        Game().midi.Play(currentMidiItem, position, 0);
    }
    return true;
}

} // namespace Tarnel
