#include "runtime/presentation/sound/MidiPlayer.h"

#include "library/sound/SoundApi.h"
#include "platform/audio/MidiSynth.h"
#include "runtime/presentation/sound/MidiSequencer.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace Tarnel {
namespace {

constexpr int SampleRate = 44100; // of the mixer

int ToMilliseconds(int64_t microseconds) { return int(std::min<int64_t>(microseconds / 1000, INT32_MAX)); }

} // namespace

struct MidiPlayer::State {
    std::map<int, std::shared_ptr<const MidiPiece>> items; // main thread only

    std::mutex lock;                            // for the rest: the sound thread renders
    std::unique_ptr<Platform::MidiSynth> synth; // from the first piece on
    MidiSequencer sequencer;
    double tempo = 1;
    bool paused = false;

    std::shared_ptr<const MidiPiece> Find(int item) const {
        const auto found = items.find(item);
        return found == items.end() ? nullptr : found->second;
    }

    void Send(std::span<const uint8_t> message) { synth->Send(message); }

    void Render(std::span<float> interleaved) {
        constexpr size_t PieceFrames = 64; // between looks at the messages
        const std::lock_guard guard(lock);
        if (!sequencer.IsStarted() || paused) {
            std::ranges::fill(interleaved, 0.0f);
            return;
        }
        while (!interleaved.empty()) {
            const std::span<float> piece = interleaved.first(std::min(PieceFrames * 2, interleaved.size()));
            synth->Render(piece);
            const double time = double(piece.size() / 2) * 1'000'000 / SampleRate;
            sequencer.Advance(time * tempo, [&](std::span<const uint8_t> message) { Send(message); });
            interleaved = interleaved.subspan(piece.size());
        }
    }
};

MidiPlayer::MidiPlayer() = default;
MidiPlayer::~MidiPlayer() {
    if (state) ReRuv::SetMusicSource({});
}

int MidiPlayer::LoadMidiPlayer() {
    if (state) return 0;
    if (!Platform::MidiSynth::IsAvailable()) return 1;
    state = std::make_unique<State>();
    return 0;
}

void MidiPlayer::OpenDevice() {
    if (state)
        ReRuv::SetMusicSource([player = state.get()](std::span<float> out, int) { player->Render(out); });
}

void MidiPlayer::AddListFromMemory(std::span<const uint8_t> data, int item) {
    if (!state) return;
    if (auto piece = ReadMidiFile(data))
        state->items[item] = std::make_shared<MidiPiece>(std::move(*piece));
    else
        state->items.erase(item);
}

void MidiPlayer::DeleteListItem(int item) {
    if (state) state->items.erase(item);
}

void MidiPlayer::ClearList() {
    Stop();
    if (state) state->items.clear();
}

int MidiPlayer::ItemLength(int item) const {
    const auto piece = state ? state->Find(item) : nullptr;
    return piece ? ToMilliseconds(piece->length) : 0;
}

void MidiPlayer::Play(int item, int position, int keyShift) {
    if (!state) return;
    const std::lock_guard guard(state->lock);
    if (!state->synth) state->synth = Platform::MidiSynth::Open(SampleRate);
    if (!state->synth) return;
    state->synth->Reset();
    state->sequencer.Stop();
    state->paused = false;
    if (auto piece = state->Find(item))
        state->sequencer.Start(std::move(piece), int64_t(position) * 1000, keyShift,
                               [&](std::span<const uint8_t> message) { state->Send(message); });
}

void MidiPlayer::Stop() {
    if (!state) return;
    const std::lock_guard guard(state->lock);
    state->sequencer.Stop();
    if (state->synth) state->synth->Reset();
}

void MidiPlayer::Pause() {
    if (!state) return;
    const std::lock_guard guard(state->lock);
    state->paused = true;
}

void MidiPlayer::Restart() {
    if (!state) return;
    const std::lock_guard guard(state->lock);
    state->paused = false;
}

int MidiPlayer::Position() const {
    if (!state) return 0;
    const std::lock_guard guard(state->lock);
    return state->sequencer.IsStarted() ? ToMilliseconds(state->sequencer.Position()) : 0;
}

void MidiPlayer::SetMasterTempo(float factor) {
    if (!state) return;
    const std::lock_guard guard(state->lock);
    state->tempo = std::clamp(double(factor), 0.0, 100.0);
}

// As loud as the same number makes a MIDI channel.
void MidiPlayer::SetMasterVolume(int volume) {
    const float share = float(std::clamp(volume, -127, 0) + 127) / 127;
    ReRuv::SetMusicSourceVolume(share * share);
}

} // namespace Tarnel
