// What a soft sound's handle stands for: a wave, or a player.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/RingBuffer.h"
#include "library/sound/mix/SoundBuffer.h"
#include "library/sound/soft/SoftWave.h"

namespace ReRuv {

struct SoftSoundPlayer {
    explicit SoftSoundPlayer(SoftFormat given);
    void Refill();

    const SoftFormat format;
    RingBuffer queue; // 16-bit samples
    StreamBuffer buffer;
};

struct SoftSoundHandleData : HandleRecord {
    SoftWave wave;
    std::unique_ptr<SoftSoundPlayer> player;
};

// The table's lock guards the players against the streaming thread.
inline HandleTable<SoftSoundHandleData> softSounds;

void RefillSoftSoundPlayers();
void PauseSoftSoundPlayers(int pause);

} // namespace ReRuv
