// With DirectMusic a repeating piece loops by itself. With MCI it ends, and the message step starts it again.
#include "library/sound/music/MusicHandles.h"

#include "library/core/HandleTable.h"
#include "library/sound/SoundServices.h"
#include "library/sound/music/MidiOutput.h"
#include "library/sound/output/OutputChoice.h"

namespace ReRuv {
namespace {

constexpr int MostPieces = 256;

std::unique_ptr<MidiOutput> output;
int playingHandle = -1;
bool startsAgain = false; // the message step restarts the piece at its end

void Sound_Win_StopMidi() {
    playingHandle = -1;
    output->Stop();
}

struct MusicHandleData : HandleRecord {
    // Deleting the handle of the playing piece stops the music.
    ~MusicHandleData() override {
        if (piece && handle == playingHandle) Sound_Win_StopMidi();
    }
    std::shared_ptr<const MidiPiece> piece;
};

HandleTable<MusicHandleData> musicHandles;

// Called when a piece has ended.
void Sound_Win_MidiCallback(const MusicHandleData& music) {
    // A restart plays from the very beginning, not from the loop marker; if it fails, no handle
    // counts as playing.
    if (!startsAgain || !output->Play(music.piece, {.loop = false})) playingHandle = -1;
}

} // namespace

int CreateMusicHandleFromMemImage(std::span<const uint8_t> image) {
    // Read first, so that data without MIDI takes up no handle.
    std::optional<MidiPiece> piece = ReadMidiFile(image);
    MusicHandleData* music = piece ? musicHandles.Find(musicHandles.Create()) : nullptr;
    if (!music) return -1;
    music->piece = std::make_shared<const MidiPiece>(std::move(*piece));
    return music->handle;
}

int PlayMusicHandle(int handle, bool repeat) {
    WaitBeforeSoundCall();
    const MusicHandleData* music = musicHandles.Find(handle);
    if (!music) return -1;
    // At most one of the two ways to repeat is on: under MCI the sequencer plays once and
    // `ProcessMusicHandles` restarts it; in the other modes the sequencer loops.
    startsAgain = repeat && SoundOutput()->settings.midiMode == MidiMode::Mci;
    const bool plays = output->Play(music->piece, {.loop = repeat && !startsAgain});
    playingHandle = plays ? handle : -1;
    return plays ? 0 : -1;
}

int StopMusicHandle(int handle) {
    const int playing = IsMusicHandlePlaying(handle);
    if (playing == 1) Sound_Win_StopMidi();
    // 1 and 0 both become 0, and -1 for an unknown handle stays.
    return std::min(playing, 0);
}

int IsMusicHandlePlaying(int handle) { return musicHandles.Find(handle) ? handle == playingHandle : -1; }

int StopPlayingMusic() {
    // The record's destructor stops the music and resets `playingHandle`.
    musicHandles.Delete(playingHandle);
    return 0;
}

void InitializeMusicHandles() {
    musicHandles.Register({HandleType::Music, MostPieces, "Music"});
    output = MidiOutput::Open();
}

void TerminateMusicHandles() {
    // Comes before the output goes: a record destroyed here may still stop its piece through it.
    musicHandles.Unregister();
    output.reset();
}

void ProcessMusicHandles() {
    const MusicHandleData* music = musicHandles.Find(playingHandle);
    // A paused piece still counts as playing, so it isn't restarted.
    if (music && !output->IsPlaying()) Sound_Win_MidiCallback(*music);
}

} // namespace ReRuv
