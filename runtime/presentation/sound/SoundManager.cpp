/*
 * Gives the sound manager silent bodies: nothing is played, faded, loaded or released, `PlayFile`
 * answers -1, the number that means stop, `LoadSound` reports false and the count of loaded sounds
 * is 0.
 */
#include "runtime/presentation/sound/SoundManager.h"

namespace Tarnel {

void SoundManager::Play(int, int, int, int, int) {}
int SoundManager::PlayFile(int, int, int, int, int, int, const std::string&) { return -1; }
void SoundManager::PlaySoundEffect(int) {}
void SoundManager::StopSoundEffects(int) {}
void SoundManager::ClearPlayingSoundEffects() {}
void SoundManager::UpdateFades() {}
bool SoundManager::LoadSound(int, int) { return false; }
void SoundManager::LoadSoundFile(int, int, const std::string&) {}
void SoundManager::ReleaseSound(int, int) {}
void SoundManager::ReleaseSounds(bool) {}
int SoundManager::CountLoadedSounds() const { return 0; }
void SoundManager::ResizeListFlags() {}
void SoundManager::Reset() {}

} // namespace Tarnel
