// Functions that the parts of the sound system call in each other.
#pragma once

#include <memory>

namespace ReRuv {

class Mixer;
struct ChosenOutput;

// Null while the system is not running.
std::shared_ptr<Mixer> SoundMixer();
const ChosenOutput* SoundOutput();

void WaitBeforeSoundCall();
void ResetSoundLoadSettings();

// Each of these visits all sound handles.
void ProcessStreamSounds();
void Process3DSoundHandles();
void ProcessDeleteOnEndSounds();
void PauseSoundHandles(int pause);

} // namespace ReRuv
