#include "runtime/presentation/sound/MidiPlayer.h"

#include "library/sound/music/MidiOutput.h"

#include <algorithm>

namespace Tarnel {
namespace {

int ToMilliseconds(int64_t microseconds) { return int(std::min<int64_t>(microseconds / 1000, INT32_MAX)); }

} // namespace

MidiPlayer::MidiPlayer() = default;
MidiPlayer::~MidiPlayer() = default;

int MidiPlayer::LoadMidiPlayer() {
    isLoaded = isLoaded || ReRuv::MidiOutput::IsAvailable();
    return isLoaded ? 0 : 1;
}

void MidiPlayer::OpenDevice(int) {
    if (isLoaded) output = ReRuv::MidiOutput::Open();
}

void MidiPlayer::AddListFromMemory(std::span<const uint8_t> data, int item) {
    if (!isLoaded) return;
    if (auto piece = ReRuv::ReadMidiFile(data))
        items[item] = std::make_shared<ReRuv::MidiPiece>(std::move(*piece));
    else
        items.erase(item);
}

void MidiPlayer::DeleteListItem(int item) { items.erase(item); }

void MidiPlayer::ClearList() {
    Stop();
    items.clear();
}

SmfInformation MidiPlayer::GetSmfInformation(int item) const {
    return {.length = items.contains(item) ? ToMilliseconds(items.at(item)->length) : 0};
}

void MidiPlayer::Play(int item, int position, int keyShift) {
    if (!items.contains(item)) return Stop();
    if (output) output->Play(items.at(item), {.position = int64_t(position) * 1000, .keyShift = keyShift});
}

void MidiPlayer::Stop() {
    if (output) output->Stop();
}

void MidiPlayer::Pause() {
    if (output) output->SetPaused(true);
}

void MidiPlayer::Restart() {
    if (output) output->SetPaused(false);
}

MidiPlayerStatus MidiPlayer::GetPlayerStatus() const {
    return {.position = output ? ToMilliseconds(output->Position()) : 0};
}

void MidiPlayer::SetMasterTempo(float factor) {
    if (output) output->SetTempo(std::clamp(double(factor), 0.0, 100.0));
}

// Follows the volume curve of a MIDI channel.
void MidiPlayer::SetMasterVolume(int volume) {
    const float share = float(std::clamp(volume, -127, 0) + 127) / 127;
    if (output) output->SetVolume(share * share);
}

} // namespace Tarnel
