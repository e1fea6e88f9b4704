/*
 * Holds the one output device and drives the regular work of the sound system. A set `output`
 * means that the system runs, and most entry points test it first. InitializeSoundSystem opens it,
 * registers the handle tables and starts the streaming thread if there is more than one processor.
 * ProcessSoundSystem does the work of each message step, including the streaming passes when no
 * thread runs. TerminateSoundSystem stops the thread before it takes down what the passes use.
 */
#include "library/sound/SoundSystem.h"

#include "library/core/Log.h"
#include "library/sound/Beep.h"
#include "library/sound/SoundCapture.h"
#include "library/sound/SoundHandle.h"
#include "library/sound/SoundServices.h"
#include "library/sound/music/MusicHandles.h"
#include "library/sound/output/DeviceStream.h"
#include "library/sound/soft/SoftSoundHandle.h"
#include "platform/system/SystemInfo.h"
#include "platform/system/Threads.h"

#include <condition_variable>
#include <thread>

namespace ReRuv {
namespace {

constexpr int MostSounds = 32768, MostSoftSounds = 8192;

OutputSettings outputSettings;
void (*activeWait)() = nullptr;

std::unique_ptr<DeviceStream> output;

// Constructed at its first use, after the handle tables, so that a program that exits without ending the
// library stops the thread before it destroys them.
std::jthread& StreamThread() {
    static std::jthread thread;
    return thread;
}

void SoundStreamThread(std::stop_token stop) {
    constexpr auto Pause = std::chrono::milliseconds(10);
    Platform::SetCurrentThreadPriority(2);
    // Guards no data; the timed wait needs a lock. The wait gives false after each pause, which
    // runs a pass, and true as soon as a stop is requested.
    std::mutex idle;
    std::unique_lock guard(idle);
    std::condition_variable_any stopped;
    while (!stopped.wait_for(guard, stop, Pause, [&] { return stop.stop_requested(); }))
        RunSoundStreamPasses();
}

void Sound_Win_RestartWasapiOnDeviceChange() {
    if (!output->MustRestart()) return;
    // Read before the restart, which may change the rate; the mixer is then asked for anew.
    const int rate = SoundMixer()->SampleRate();
    output->Restart();
    if (SoundMixer()->SampleRate() != rate) FinishSoundCaptureFile(); // a file has only one rate
}

} // namespace

int SetSoundOutputSettings(const OutputSettings& settings) {
    if (output) return -1;
    outputSettings = settings;
    return 0;
}

int SetEnableXAudio2(int flag) {
    // Works on a copy, so a refusal while the system runs changes nothing.
    OutputSettings settings = outputSettings;
    settings.xaudio2Selected = flag != 0;
    // Clearing the flag takes back only the selection; the other three settings stay as they are.
    if (flag) {
        settings.wasapiSkipped = true;
        settings.asioRequested = settings.waveOutRequested = false;
    }
    return SetSoundOutputSettings(settings);
}

void SetSoundActiveWait(void (*wait)()) { activeWait = wait; }

void WaitBeforeSoundCall() {
    if (activeWait) activeWait();
}

int InitializeSoundSystem() {
    // The first test also keeps a second call from replacing the running output.
    if (output || !(output = DeviceStream::Open(outputSettings))) return -1;
    soundHandles.Register({HandleType::Sound, MostSounds, "Sound"});
    softSounds.Register({HandleType::SoftSound, MostSoftSounds, "SoftSound"});
    InitializeMusicHandles();
    InitializeBeeps();
    ResetSoundLoadSettings();
    // Starts last, because its passes visit the tables registered above.
    if (Platform::ProcessorCount() > 1) StreamThread() = std::jthread(SoundStreamThread);
    return 0;
}

int TerminateSoundSystem() {
    if (!output) return -1;
    LogText("サウンド関連の終了処理... ");
    // Assigning an empty thread requests the stop and joins, so no pass of that thread is under
    // way when the tables go.
    StreamThread() = {}; // waits for the thread
    TerminateBeeps();
    FinishSoundCaptureFile();
    soundHandles.Unregister();
    softSounds.Unregister();
    TerminateMusicHandles();
    // Goes after the handles, so SoundMixer still returns the mixer while they are removed.
    output.reset();
    LogText("完了\n");
    return 0;
}

void ProcessSoundSystem() {
    if (!output) return;
    Sound_Win_RestartWasapiOnDeviceChange();
    if (!StreamThread().joinable()) RunSoundStreamPasses();
    ProcessDeleteOnEndSounds();
    ProcessMusicHandles();
}

void RunSoundStreamPasses() {
    ProcessStreamSounds();
    ProcessBeeps();
    Process3DSoundHandles();
    RefillSoftSoundPlayers();
    WriteSoundCapture();
}

void PauseSoundSystem(bool paused) {
    PauseSoundHandles(paused);
    PauseBeeps(paused);
    PauseSoftSoundPlayers(paused);
    if (output) output->GetMixer()->PauseSources(paused);
}

int Sound_Win_GetReverbPreset(ReverbParameters* out, int preset) {
    const std::optional<ReverbParameters> found = ReverbPreset(preset);
    // The output is tested first, since SoundMixer returns null without it. A null `out` just asks
    // whether the preset is available.
    if (!output || !SoundMixer()->Rules().hasReverb || !found) return -1;
    if (out) *out = *found;
    return 0;
}

std::shared_ptr<Mixer> SoundMixer() { return output ? output->GetMixer() : nullptr; }
const ChosenOutput* SoundOutput() { return output ? &output->Chosen() : nullptr; }

} // namespace ReRuv
