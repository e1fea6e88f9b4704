#include "library/core/Math.h"
#include "library/sound/SoundApi.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

// The MIDI player counts volume from -127, silent, to 0.
int BgmVolumeCurve(double wanted) {
    const int volume = ReRuv::TruncateToInt(wanted);
    if (Game().basicData.HasFlatVolume()) return volume <= 0 ? volume / 2 : volume;
    return volume < -110 ? volume - (volume + 110) / 2 : volume;
}

int Truncated(double value) { return ReRuv::TruncateToInt(value); }

int CountDown(int counter) { return counter > 0 ? std::max(counter - Game().values.frameFactor, 0) : -1; }

} // namespace

void SoundManager::SetVolume(int handle, int volume) const {
    ReRuv::SetSoundHandleVolume(Truncated(volume * (Game().basicData.HasFlatVolume() ? 1.0 : 2.5)), handle);
}

void SoundManager::UpdateFades() {
    for (SoundTrack& track : tracks) UpdateTrack(track);
    UpdateEffects();
}

void SoundManager::UpdateTrack(SoundTrack& track) {
    if (track.current.volume.left > 0) UpdateVolume(track.current);
    for (TrackSound& sound : track.ending) {
        UpdateVolume(sound);
        if (sound.volume.left == 0) EndSound(sound);
    }
    std::erase_if(track.ending, [](const TrackSound& sound) { return sound.volume.left == 0; });
}

void SoundManager::UpdateVolume(TrackSound& sound) const {
    Fade& volume = sound.volume;
    volume.left = std::max(volume.left - Game().values.frameFactor, 0);
    if (sound.handle != 0) SetVolume(sound.handle, Truncated(volume.Now()));
    if (!sound.isMidi) return;

    MidiPlayer& player = Game().midi;
    player.SetMasterVolume(BgmVolumeCurve((volume.Now() - 110) * 1.27));
    if (volume.to != 0)
        player.Restart();
    else if (volume.left == 0)
        player.Pause(); // silent music stands still
}

void SoundManager::EndSound(TrackSound& sound) {
    if (sound.isMidi) Game().midi.Stop();
    ReleaseSoundHandle(sound.handle);
}

void SoundManager::UpdateEffects() {
    const auto isDueStop = [](const QueuedEffect& effect) {
        return effect.delay == 0 && effect.handle == -1;
    };
    for (auto stop = std::ranges::find_if(effects, isDueStop); stop != effects.end();
         stop = std::ranges::find_if(effects, isDueStop))
        StopSoundEffects(stop->tag); // removes the queued stop, too
    for (const QueuedEffect& effect : effects)
        if (effect.delay == 0) ReRuv::PlaySoundHandle(effect.handle, ReRuv::PlayOnce, 1);

    std::vector<QueuedEffect> ended;
    std::erase_if(effects, [&](QueuedEffect& effect) {
        const bool hasEnded = effect.delay < 0 && ReRuv::IsSoundHandlePlaying(effect.handle) != 1;
        if (hasEnded) ended.push_back(effect);
        effect.delay = CountDown(effect.delay);
        return hasEnded;
    });
    for (const QueuedEffect& effect : ended)
        if (effect.isDuplicate)
            ReRuv::DeleteSoundHandle(effect.handle);
        else if (!IsQueued(effect.handle))
            DeleteSound(effect.handle); // loaded again when it is next played
}

} // namespace Tarnel
