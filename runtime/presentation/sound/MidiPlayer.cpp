#include "runtime/presentation/sound/MidiPlayer.h"

namespace Tarnel {

int MidiPlayer::LoadMidiPlayer() { return 1; }
void MidiPlayer::OpenDevice(int) {}
void MidiPlayer::AddListFromMemory(std::span<const uint8_t>, int) {}
void MidiPlayer::DeleteListItem(int) {}
void MidiPlayer::ClearList() {}
int MidiPlayer::ItemLength(int) const { return 0; }
void MidiPlayer::Play(int, int, int) {}
void MidiPlayer::Stop() {}
void MidiPlayer::Pause() {}
void MidiPlayer::Restart() {}
int MidiPlayer::Position() const { return 0; }
void MidiPlayer::SetMasterTempo(float) {}
void MidiPlayer::SetMasterVolume(int) {}

} // namespace Tarnel
