/*
 * Starts, switches and stops music, background sound and effects. `Play` is the way in: it sends
 * effects to `PlayEffect` and a changed track number to `PlayTrack`, which moves the old sound
 * into `ending`, turns the fade, records the entry and hands over to `PlayMidi` or `StartTrack`.
 * `Play` compares with the number in the game's state, so that record has to keep step with the
 * tracks. Effects are queued here, not started.
 */
#include "library/sound/SoundApi.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundLists.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr int OldStopNumber = 65535; // old commands store -1 in 16 bits
constexpr int SilentMidi = -127;
constexpr int LargestKeyShift = 24;

// `state` is const, but its members are references, so these assignments reach the game's record.
void ForgetState(int kind) {
    const TrackState state = StateOf(kind);
    state.number = -1;
    state.file.clear();
    state.listVolume = 0;
}

void Remember(int kind, int number, const SoundEntry& entry) {
    const TrackState state = StateOf(kind);
    state.number = number;
    state.file = entry.file;
    // Unset values are stored as what they mean: volume 0, tempo 0 and extra 500 become 100, 100
    // and 500.
    state.values = {entry.Volume(), entry.tempo == 0 ? 100 : entry.tempo, entry.extra};
    state.listVolume = entry.Volume();
}

// The frame in which a sound starts still has the old volumes.
void StartFade(Fade& volume, double target, int frames) {
    volume.Turn(target, FadeFrames(frames));
    // `left` may exceed `length`, and `Now` caps it: with 30 frames and a factor of 2 it starts at
    // 32 and the old volume holds until `left` drops below 30.
    volume.left += Game().values.frameFactor;
}

} // namespace

void SoundManager::Play(int kind, int number, int frames, int position, int tag) {
    if (number == OldStopNumber) number = -1;
    if (number < -1) return;
    if (!IsAllowed(kind)) { // remembers the sound until it is allowed again
        if (kind == SoundEffect) return;
        return number == -1 ? ForgetState(kind) : Remember(kind, number, ReadSoundEntry(kind, number));
    }
    PreloadLists();
    if (kind == SoundEffect) return PlayEffect(number, frames, tag);
    // The same number again never reaches `PlayTrack`: background sound simply goes on, and a
    // second stop does nothing.
    if (number != StateOf(kind).number) return PlayTrack(kind, number, frames, position);
    if (kind == SoundBgm && number >= 0) RestartMusic(number, position);
}

void SoundManager::PlaySoundEffect(int number) {
    if (number >= 0 && !ReadSoundEntry(SoundEffect, number).file.empty()) Play(SoundEffect, number, 0, 0, -1);
}

// Music and background sound.

void SoundManager::PlayTrack(int kind, int number, int frames, int position) {
    SoundTrack& track = tracks[size_t(kind)];
    const int known = HandleOf(kind, number);
    // Two list numbers can share one handle, and such a sound goes on without a break. The test
    // for 0 is needed because MIDI music has handle 0 too and would otherwise pass for the same
    // sound.
    if (known == 0 || known != track.current.handle) FadeOutCurrent(track, frames);
    if (number == -1) {
        // `FadeOutCurrent` has just put the old sound into `ending` with a fade of at least one
        // frame, so an immediate stop must end it here.
        if (frames <= 0)
            for (TrackSound& sound : std::exchange(track.ending, {})) EndSound(sound);
        return ForgetState(kind);
    }

    const SoundEntry entry = ReadSoundEntry(kind, number);
    const MidiFlag midi = kind == SoundBgm ? MidiFlagOf(number) : NotMidi;
    const int volume = ScaledVolume(entry.Volume(), StateOf(kind).masterVolume);
    // Music may fade to 0, but background sound keeps at least 1 percent.
    StartFade(track.current.volume, kind == SoundBgm ? volume : std::max(volume, 1), frames);
    // Recorded before loading, so the entry stays remembered when one of the next returns is
    // taken. It is forgotten only if loading succeeds but yields no handle.
    Remember(kind, number, entry);
    if (midi == Midi) return PlayMidi(number, entry, position);
    if (midi == MissingMidi) return;
    if (!LoadSound(kind, number)) return;

    if (const int handle = HandleOf(kind, number)) return StartTrack(kind, handle, entry, position);
    ForgetState(kind);
    if (kind == SoundBgm)
        ShowRuntimeError(GetMessageText("サウンドデータを正常に読み込めませんでした"), entry.file);
}

void SoundManager::FadeOutCurrent(SoundTrack& track, int frames) {
    // Turning to the target a sound already has can shorten a running fade but not lengthen it:
    // with 40 frames left, 10 cuts it to 10 and 60 leaves it at 40.
    for (TrackSound& sound : track.ending) sound.volume.Turn(sound.volume.to, FadeFrames(frames));
    TrackSound sound = std::exchange(track.current, {});
    const double heard = sound.volume.Now();
    // An empty track has volume 0 and leaves here as well, so `ending` receives only what can
    // still be heard.
    if (heard < 1) return EndSound(sound);
    if (sound.handle != 0) loaded[sound.handle].file.clear(); // it serves no entry any more
    // MIDI always falls by 100 over the whole fade: heard at 80 it heads for -20 and passes 0
    // after four fifths of the time.
    StartFade(sound.volume, sound.isMidi ? heard - 100 : 0, frames);
    track.ending.push_back(sound);
}

// Position 0 leaves the music playing and only refreshes its list volume; any other position
// starts it again from there.
void SoundManager::RestartMusic(int number, int position) {
    const TrackSound& music = tracks[SoundBgm].current;
    if (position != 0 && music.isMidi) {
        Game().midi.Stop();
        Game().midi.Play(currentMidiItem, position, 0);
    } else if (position != 0) {
        ReRuv::StopSoundHandle(music.handle);
        ReRuv::SetSoundHandlePositionMs(position, music.handle);
        ReRuv::PlaySoundHandle(music.handle, ReRuv::PlayLooping, 0);
    }
    bgmListVolume = ReadSoundEntry(SoundBgm, number).Volume();
}

// The track keeps handle 0 and is known by `isMidi` alone. Older MIDI sounds are dropped from
// `ending` without `EndSound`, since the player goes straight on to the new piece.
void SoundManager::PlayMidi(int number, const SoundEntry& entry, int position) {
    if (!Game().values.midiAvailable) return;
    MidiPlayer& player = Game().midi;
    SoundTrack& track = tracks[SoundBgm];
    // The player has one piece at a time.
    std::erase_if(track.ending, [](const TrackSound& sound) { return sound.isMidi; });
    track.current.isMidi = true;
    track.tempo = entry.tempo == 0 ? 100 : entry.tempo;
    // The player's items count from 1, the list from 0.
    currentMidiItem = number + 1;
    player.SetMasterVolume(SilentMidi);
    player.SetMasterTempo(float(track.tempo) * 0.01f);
    player.Play(currentMidiItem, position, std::clamp(entry.extra, -LargestKeyShift, LargestKeyShift));
    if (track.current.volume.to == 0) player.Pause();
}

void SoundManager::StartTrack(int kind, int handle, const SoundEntry& entry, int position) {
    SoundTrack& track = tracks[size_t(kind)];
    // `exchange` hands back the previous handle, so this is true when the sound is already the
    // current one.
    const bool goesOn = std::exchange(track.current.handle, handle) == handle;

    const LoadedSound& sound = loaded[handle];
    // A loop start in the list wins over the one in the file's tags, which counts only when
    // `extra` is 0.
    if (entry.extra == 0 && sound.loop.start != 0)
        ReRuv::SetSoundHandleLoopPosSamples(sound.loop.start, handle);
    else
        ReRuv::SetSoundHandleLoopPosMs(entry.extra, handle);
    if (kind == SoundBgm && sound.loop.end != 0) ReRuv::SetSoundHandleLoopEndSamples(sound.loop.end, handle);

    track.tempo = entry.tempo > 0 ? entry.tempo : 100;
    ReRuv::SetSoundHandleFrequency(TempoHertz(sound.hertz, entry.tempo), handle);
    if (!goesOn) ReRuv::SetSoundHandleVolume(0, handle); // the fade brings it up
    // A given position moves even a sound that goes on. Without one, a sound that goes on is not
    // played again, or it would jump back to its beginning.
    if (position >= 1) {
        ReRuv::SetSoundHandlePositionMs(position, handle);
        ReRuv::PlaySoundHandle(handle, ReRuv::PlayLooping, 0);
    } else if (!goesOn) {
        ReRuv::PlaySoundHandle(handle, ReRuv::PlayLooping, 1);
    }
}

// Effects. `UpdateEffects` starts them when their delay is over.

void SoundManager::PlayEffect(int number, int delay, int tag) {
    const int master = Game().state.seVolume;
    if (master <= 0) return;
    delay = std::max(delay, 0);
    if (number == -1) {
        if (delay == 0) return StopSoundEffects(tag);
        effects.push_back({.handle = -1, .delay = delay, .tag = tag});
        return;
    }
    if (!LoadSound(SoundEffect, number)) return;
    const int listed = HandleOf(SoundEffect, number);
    if (listed == 0) return;
    // Long sounds are decoded while they play and can't be duplicated.
    const int duplicate = tag == 0 ? -1 : ReRuv::DuplicateSoundHandle(listed, 1);
    const int handle = duplicate == -1 ? listed : duplicate;
    effects.push_back({.handle = handle, .delay = delay, .tag = tag, .isDuplicate = duplicate != -1});

    const SoundEntry entry = ReadSoundEntry(SoundEffect, number);
    // An unset list volume counts as 100 percent, which leaves just the master volume. A listed
    // one never drops below 1.
    SetVolume(handle, entry.volume == 0 ? master : std::max(ScaledVolume(entry.volume, master), 1));
    // The copy has no record in `loaded`, so the recorded frequency comes from the original.
    ReRuv::SetSoundHandleFrequency(TempoHertz(loaded[listed].hertz, entry.tempo), handle);
}

// Takes the matching effects out of the queue first, delayed stops with that tag included, then
// silences them. Only copies are deleted, as the other handles still belong to `loaded`.
void SoundManager::StopSoundEffects(int tag) {
    std::vector<QueuedEffect> stopped;
    std::erase_if(effects, [&](const QueuedEffect& effect) {
        const bool isMeant = tag == -1 || effect.tag == tag;
        if (isMeant) stopped.push_back(effect);
        return isMeant;
    });
    for (const QueuedEffect& effect : stopped) {
        ReRuv::StopSoundHandle(effect.handle);
        if (effect.isDuplicate) ReRuv::DeleteSoundHandle(effect.handle);
    }
    // Effects with tag 0 play on the loaded handles, which may sound without being queued, so tags
    // 0 and -1 stop all of those too.
    if (tag != 0 && tag != -1) return;
    for (const auto& [handle, sound] : loaded)
        if (sound.kind == SoundEffect) ReRuv::StopSoundHandle(handle);
}

void SoundManager::ClearPlayingSoundEffects() { effects.clear(); }

} // namespace Tarnel
