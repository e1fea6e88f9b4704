// A player that has run dry is silent, and goes on with whatever is queued next.
#include "library/sound/SoundServices.h"
#include "library/sound/WaveFile.h"
#include "library/sound/soft/SoftSound.h"
#include "library/sound/soft/SoftSoundHandle.h"

namespace ReRuv {
namespace {

// Runs `use` under the table's lock and returns its result, or -1 if the handle is missing or
// holds a wave.
int WithPlayer(int handle, const std::function<int(SoftSoundPlayer&)>& use) {
    SoftSoundHandleData* sound = softSounds.Find(handle);
    if (!sound || !sound->player) return -1;
    const TracedLockGuard guard(softSounds.Lock());
    return use(*sound->player);
}

void ForEachPlayer(const std::function<void(SoftSoundPlayer&)>& visit) {
    const TracedLockGuard guard(softSounds.Lock());
    softSounds.ForEach([&](SoftSoundHandleData& sound) {
        if (sound.player) visit(*sound.player);
    });
}

} // namespace

// The bits are left out of the buffer's format, since Refill feeds 16-bit samples whatever type
// the player's waves have.
SoftSoundPlayer::SoftSoundPlayer(SoftFormat given)
    : format(given), buffer(SoundMixer(), {given.channels, given.sampleRate}, given.sampleRate) {}

// Moves samples from the queue to the buffer until about a fifth of a second lies ahead. Its
// callers hold the table's lock, as it changes both.
void SoftSoundPlayer::Refill() {
    // Rounded up: 44100 Hz gives 8786 frames.
    const int64_t lead = (format.sampleRate * 51 + 255) / 256; // a fifth of a second
    // Refill tops the buffer up to `lead` at most, which keeps the difference from going negative.
    // Feeding more elsewhere would wrap it round to a huge size.
    const size_t room = size_t((lead - buffer.Queued()) * format.channels);
    std::vector<int16_t> samples(std::min(room, queue.Stored() / sizeof(int16_t)));
    if (samples.empty()) return;
    queue.Read({reinterpret_cast<uint8_t*>(samples.data()), samples.size() * sizeof(int16_t)});
    buffer.Feed(samples);
}

int AddSoftSoundPlayerData(int handle, int data) {
    const SoftWave* wave = GetSoftSoundWave(data);
    if (!wave) return -1;
    // Converted before the lock is taken, so that the streaming thread does not wait for it.
    const WaveData converted = ToWaveData(*wave);
    return WithPlayer(handle, [&](SoftSoundPlayer& player) {
        // The whole format must match, bits included, although the queue holds 16-bit samples in
        // any case.
        if (wave->format != player.format || player.queue.Write(BytesOfSamples(converted.samples)) != 0)
            return -1;
        // Feeds the buffer at once instead of leaving the new samples to the next
        // RefillSoftSoundPlayers.
        player.Refill();
        return 0;
    });
}

int StartSoftSoundPlayer(int handle) {
    WaitBeforeSoundCall();
    return WithPlayer(handle, [](SoftSoundPlayer& player) {
        player.buffer.Play(true);
        return 0;
    });
}

// Samples still in `queue` stay there, so a player stopped early does not count as ended.
int StopSoftSoundPlayer(int handle) {
    return WithPlayer(handle, [](SoftSoundPlayer& player) {
        player.buffer.Stop();
        return 0;
    });
}

int IsSoftSoundPlayerEnded(int handle) {
    return WithPlayer(handle, [](SoftSoundPlayer& player) {
        // Both must be empty, as samples pass from the queue to the buffer before they are heard.
        // A player that was never given data counts as ended, too.
        return player.queue.Stored() == 0 && player.buffer.Queued() == 0;
    });
}

void RefillSoftSoundPlayers() { ForEachPlayer(&SoftSoundPlayer::Refill); }

void PauseSoftSoundPlayers(int pause) {
    ForEachPlayer([&](SoftSoundPlayer& player) { player.buffer.HoldBack(pause != 0); });
}

} // namespace ReRuv
