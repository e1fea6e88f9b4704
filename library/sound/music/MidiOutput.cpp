/*
 * Renders a MIDI piece through a synthesiser and adds it to the mix. The main thread takes the
 * performance out under the lock, prepares it without the lock and puts it back; `AddTo` meets an
 * empty performance in between and adds nothing. Each block is rendered in small parts, and the
 * sequencer moves on after each part. Tempo and volume live outside the performance, so they stay
 * from piece to piece.
 */
#include "library/sound/music/MidiOutput.h"

#include "library/sound/SoundServices.h"

#include <utility>

namespace ReRuv {
namespace {

void LoadInstruments(Platform::MidiSynth& synth, const MidiPiece& piece) {
    constexpr uint8_t Controller = 0xB0, ProgramChange = 0xC0, BankSelect = 0;
    std::array<int, MidiChannelCount> banks{};
    for (const MidiEvent& event : piece.events) {
        const std::span<const uint8_t> message = piece.Message(event);
        const size_t kind = message[0] & 0xF0, channel = message[0] & 15;
        if (kind == Controller && message.size() == 3 && message[1] == BankSelect)
            banks[channel] = message[2];
        if (kind != ProgramChange || message.size() != 2) continue;
        const int usualBank = channel == MidiDrumChannel ? Platform::MidiSynth::DrumBank : 0;
        // Bank 8 and then program 5 on channel 0 load 0/5 and 8/5; on the drum channel the drum
        // bank takes the place of bank 0.
        for (const int bank : {usualBank, banks[channel]}) synth.LoadInstrument(bank, message[1] & 0x7F);
    }
}

} // namespace

bool MidiOutput::IsAvailable() { return !Platform::MidiSynth::SoundFont().empty(); }

std::unique_ptr<MidiOutput> MidiOutput::Open() {
    return SoundMixer() ? std::make_unique<MidiOutput>(SoundMixer()) : nullptr;
}

MidiOutput::MidiOutput(std::shared_ptr<Mixer> given)
    : mixer(std::move(given)), sampleRate(mixer->SampleRate()), limiter(sampleRate / 2) {
    // Comes last, because the mixer may ask for samples from here on.
    mixer->AddSource(*this);
}

MidiOutput::~MidiOutput() { mixer->RemoveSource(*this); }

MidiSequencer::Send MidiOutput::Performance::Sender() const {
    return [this](std::span<const uint8_t> message) { synth->Send(message); };
}

MidiOutput::Performance MidiOutput::TakeOut() {
    const std::lock_guard guard(lock);
    return std::exchange(performance, {});
}

void MidiOutput::PutIn(Performance prepared) {
    const std::lock_guard guard(lock);
    performance = std::move(prepared);
}

bool MidiOutput::Play(std::shared_ptr<const MidiPiece> piece, const MidiPlay& how) {
    Stop();
    Performance next = TakeOut();
    // Opened for the first piece and kept for later ones; on failure the performance stays empty.
    if (!next.synth) next.synth = Platform::MidiSynth::Open(sampleRate);
    if (!next.synth) return false;
    LoadInstruments(*next.synth, *piece);
    next.piece = piece;
    next.sequencer.Start(std::move(piece), how, next.Sender());
    PutIn(std::move(next));
    return true;
}

void MidiOutput::Stop() {
    Performance old = TakeOut();
    if (old.piece) old.synth->Reset();
    // Only the synthesiser goes back, so the pause and the position are forgotten.
    PutIn({std::move(old.synth)});
}

void MidiOutput::SetPaused(bool paused) {
    const std::lock_guard guard(lock);
    performance.paused = paused;
}

void MidiOutput::SetTempo(double factor) {
    const std::lock_guard guard(lock);
    tempo = factor;
}

void MidiOutput::SetVolume(float factor) {
    const std::lock_guard guard(lock);
    volume = factor;
}

bool MidiOutput::IsPlaying() const {
    const std::lock_guard guard(lock);
    return performance.sequencer.IsStarted();
}

int64_t MidiOutput::Position() const {
    const std::lock_guard guard(lock);
    return performance.sequencer.IsStarted() ? performance.sequencer.Position() : 0;
}

// The piece continues with its next notes on a new synthesiser.
void MidiOutput::SetSampleRate(int rate) {
    Performance moved = TakeOut();
    // `AddTo` reads the rate and the limiter only while a piece is in place, which is why they
    // change after `TakeOut`.
    sampleRate = rate;
    limiter = PeakLimiter(rate / 2);
    moved.synth = moved.piece ? Platform::MidiSynth::Open(rate) : nullptr;
    // Without a piece the old synthesiser is dropped too, and the next `Play` opens one at the new
    // rate.
    if (!moved.synth) return;
    LoadInstruments(*moved.synth, *moved.piece);
    moved.sequencer.SendSettings(moved.Sender());
    PutIn(std::move(moved));
}

void MidiOutput::AddTo(std::span<float> interleaved) {
    std::array<float, 2 * 64> room; // 64 frames between two checks for due messages
    const std::lock_guard guard(lock);
    while (performance.piece && !performance.paused && !interleaved.empty()) {
        const std::span<float> part = std::span(room).first(std::min(room.size(), interleaved.size()));
        performance.synth->Render(part);
        for (float& sample : part) sample *= volume;
        limiter.Process(part);
        for (size_t i = 0; i < part.size(); ++i) interleaved[i] += part[i];
        // Counts frames, not samples: 64 at 44100 Hz are about 1451 microseconds, and at tempo 2
        // the piece advances by 2902.
        const double microseconds = double(part.size() / 2) * 1'000'000 / sampleRate;
        performance.sequencer.Advance(microseconds * tempo, performance.Sender());
        interleaved = interleaved.subspan(part.size());
    }
}

} // namespace ReRuv
