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
    UpdateTrack(SoundBgm);
    UpdateTrack(SoundBgs);
    UpdateEffects();
}

void SoundManager::UpdateTrack(int kind) {
    SoundTrack& track = tracks[size_t(kind)];
    if (track.fadeCounter == -1) return;
    if (track.oldHandle == track.handle) track.oldHandle = 0; // the same sound goes on
    FadeOut(kind);
    FadeIn(kind);
    if (track.fadeCounter == 0) {
        ReleaseSoundHandle(std::exchange(track.oldHandle, 0));
        track.oldIsMidi = false;
    }
    track.fadeCounter = CountDown(track.fadeCounter);
}

void SoundManager::FadeOut(int kind) {
    const SoundTrack& track = tracks[size_t(kind)];
    const double left = double(track.fadeCounter) / track.fadeLength;
    if (track.oldIsMidi && !track.isMidi) {
        Game().midi.SetMasterVolume(BgmVolumeCurve((track.oldVolume - 110) * 1.27 - (1 - left) * 127));
        if (track.fadeCounter == 0) Game().midi.Stop();
    }
    if (track.oldHandle != 0) SetVolume(track.oldHandle, Truncated(left * track.oldVolume));
}

void SoundManager::FadeIn(int kind) {
    const SoundTrack& track = tracks[size_t(kind)];
    const double left = double(track.fadeCounter) / track.fadeLength;
    const int start = Truncated(left * track.startVolume);
    const double risen = (1 - left) * track.volume;
    if (track.handle != 0) SetVolume(track.handle, Truncated(risen) + start);
    if (!track.isMidi) return;

    MidiPlayer& player = Game().midi;
    const bool isSilent = track.volume == 0 || Game().state.bgmVolume == 0;
    if (isSilent && track.fadeCounter == 0) {
        if (!std::exchange(midiPaused, true)) player.Pause();
        return;
    }
    if (track.volume != 0 && std::exchange(midiPaused, false)) player.Restart();
    player.SetMasterVolume(BgmVolumeCurve((risen + start - 110) * 1.27));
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
