/*
 * Plays a tone by feeding a short sine table over and over into a stream buffer of the mixer.
 * Three buffers take turns: a new beep starts silently in the next one while the old one sounds on
 * for 15 ms, and then they swap. `ProcessBeeps` does the swap, the refills and the stops, so it
 * has to be called regularly. One lock guards the buffers against calls from different threads.
 */
#include "library/sound/Beep.h"

#include "library/sound/SoundServices.h"
#include "library/sound/mix/SoundBuffer.h"
#include "library/sound/soft/SoftWave.h"

#include <numeric>

namespace ReRuv {
namespace {

constexpr WaveFormat BeepFormat = {1, 44100};
constexpr int64_t BufferFrames = 22050, RefillFrames = 5512;
constexpr double SwitchSeconds = 0.015;

// Holds whole periods of the tone, so that it can be repeated without a jump.
std::vector<int16_t> WaveTable(int hertz) {
    // For 441 Hz the divisor is 441 and the table has 100 samples, one period. For 440 Hz it is
    // 20, which gives 2205 samples with 22 periods.
    std::vector<int16_t> table(size_t(BeepFormat.sampleRate / std::gcd(BeepFormat.sampleRate, hertz)));
    // The product is formed in 64 bits, as it can outgrow an `int`.
    for (size_t i = 0; i < table.size(); ++i)
        table[i] = IntegerSine(int64_t(i) * hertz * SineTableSize / BeepFormat.sampleRate);
    return table;
}

// A beep starts silent and gets its volume at the moment when the beep before it stops.
class BeepBuffer {
public:
    explicit BeepBuffer(const std::shared_ptr<Mixer>& mixer) : buffer(mixer, BeepFormat, BufferFrames) {}

    // The buffer may still hold an older beep, so it is emptied first. Level and samples are set
    // before `Play`, otherwise the start would be heard or find nothing to play. Clearing `stopAt`
    // drops a stop that was meant for the older beep.
    void Start(int hertz, double now) {
        buffer.Stop();
        buffer.Empty();
        table = WaveTable(hertz);
        tablePosition = 0;
        SetLevel(SilentLevel);
        loudAt = now + SwitchSeconds;
        stopAt.reset();
        Refill();
        buffer.Play(true);
    }

    void StopSoon(double now) {
        // The first request counts; repeated ones don't put off the end.
        if (!stopAt) stopAt = now + SwitchSeconds;
    }

    void Process(double now) {
        if (!buffer.IsPlaying()) return;
        // A refill lasts about 125 ms (5512 / 44100), so calls that come further apart can let the
        // buffer run dry.
        if (buffer.Queued() <= RefillFrames) Refill();
        if (loudAt && now > *loudAt) {
            SetLevel(0);
            loudAt.reset();
        }
        if (stopAt && now > *stopAt) buffer.Stop();
    }

    void HoldBack(bool held) { buffer.HoldBack(held); }

private:
    void SetLevel(int level) { buffer.Apply({.levels = {level, level}}); }

    void Refill() {
        std::array<int16_t, RefillFrames> piece;
        // The position runs on from one refill to the next, which keeps the wave unbroken between
        // pieces.
        for (int16_t& sample : piece) sample = table[tablePosition++ % table.size()];
        buffer.Feed(piece);
    }

    StreamBuffer buffer;
    std::vector<int16_t> table;
    size_t tablePosition = 0;
    std::optional<double> loudAt, stopAt; // in the mixer's seconds
};

struct Beeps {
    // Has to stand before `buffers`, whose initializers use it.
    std::shared_ptr<Mixer> mixer = SoundMixer();
    std::array<BeepBuffer, 3> buffers = {BeepBuffer(mixer), BeepBuffer(mixer), BeepBuffer(mixer)};
    size_t current = 0;
};

std::mutex lock;
std::unique_ptr<Beeps> beeps;

// Returns -1 while the sound system is not running.
int WithBeeps(const std::function<void(double now)>& use) {
    const std::lock_guard guard(lock);
    if (beeps) use(beeps->mixer->Seconds());
    return beeps ? 0 : -1;
}

} // namespace

int PlayBeep(int hertz) {
    // The tone must stay below half the sample rate, so 22049 is the highest.
    if (hertz < 1 || hertz >= BeepFormat.sampleRate / 2) return -1;
    return WithBeeps([&](double now) {
        // The next buffer is the one that has been out of use longest. If it is still sounding
        // because beeps follow quickly, `Start` cuts it off.
        beeps->buffers[beeps->current].StopSoon(now);
        beeps->current = (beeps->current + 1) % beeps->buffers.size();
        beeps->buffers[beeps->current].Start(hertz, now);
    });
}

int StopBeep() {
    return WithBeeps([](double now) { beeps->buffers[beeps->current].StopSoon(now); });
}

void InitializeBeeps() {
    const std::lock_guard guard(lock);
    beeps = std::make_unique<Beeps>();
}

void TerminateBeeps() {
    const std::lock_guard guard(lock);
    beeps.reset();
}

void ProcessBeeps() {
    WithBeeps([](double now) {
        for (BeepBuffer& buffer : beeps->buffers) buffer.Process(now);
    });
}

void PauseBeeps(bool paused) {
    WithBeeps([&](double) {
        for (BeepBuffer& buffer : beeps->buffers) buffer.HoldBack(paused);
    });
}

} // namespace ReRuv
