/*
 * Gathers the mixed sound in memory and writes it to disk in batches. The mixer's tap appends
 * 16-bit samples to one buffer; WriteCollected swaps that buffer out and writes it, and Finish
 * writes the rest and then the header again with the final size. One lock lets a single control
 * call run at a time and guards the capture in progress.
 */
#include "library/sound/SoundCapture.h"

#include "library/sound/SoundServices.h"
#include "library/sound/WaveFile.h"
#include "library/sound/mix/Mixer.h"
#include "platform/system/Files.h"

namespace ReRuv {
namespace {

constexpr size_t MostBytes = 0xFFFF'FF00; // the sizes in the header have 32 bits

class Capture {
public:
    Capture(std::shared_ptr<Mixer> given, Platform::File opened)
        : mixer(std::move(given)), formatChunk(WaveFormatChunk({2, mixer->SampleRate()})),
          file(std::move(opened)) {
        // Holds the place at the start of the file; the size is still 0 and is filled in by
        // Finish.
        WriteHeader();
        mixer->SetTap([this](std::span<const float> mix) {
            for (const float sample : mix) collected.push_back(SampleOfFloat(sample));
        });
    }
    // The tap's lambda holds `this`, so it must go before the members do.
    ~Capture() { mixer->SetTap({}); }

    void WriteCollected() {
        writing.clear();
        {
            const std::lock_guard guard(mixer->lock);
            std::swap(writing, collected); // both keep their capacity
        }
        const std::span<const uint8_t> bytes = BytesOfSamples(writing);
        // At the limit `count` becomes 0: later samples are dropped and the capture still counts
        // as good.
        const size_t count = std::min(bytes.size(), MostBytes - written);
        isGood = isGood && (count == 0 || file.Write(bytes.first(count)));
        if (isGood) written += count;
    }

    bool Finish() {
        WriteCollected();
        isGood &= file.Seek(0);
        WriteHeader();
        return file.Close() && isGood;
    }

private:
    void WriteHeader() { isGood &= file.Write(WaveFileHeader(formatChunk, uint32_t(written))); }

    const std::shared_ptr<Mixer> mixer;
    const std::vector<uint8_t> formatChunk;
    Platform::File file;
    std::vector<int16_t> collected; // guarded by the mixer's lock
    std::vector<int16_t> writing;
    size_t written = 0; // bytes of samples
    bool isGood = true;
};

std::mutex lock;
std::unique_ptr<Capture> capture;

} // namespace

int StartSoundCaptureFile(std::string_view path) {
    const std::lock_guard guard(lock);
    if (capture || !SoundMixer()) return -1;
    auto file = Platform::File::Open(path, Platform::File::Mode::Create);
    if (file) capture = std::make_unique<Capture>(SoundMixer(), std::move(*file));
    return capture ? 0 : -1;
}

int FinishSoundCaptureFile() {
    const std::lock_guard guard(lock);
    // `ending` is destroyed before `guard`, so the tap is removed before another capture can
    // start.
    const std::unique_ptr<Capture> ending = std::move(capture);
    return ending && ending->Finish() ? 0 : -1;
}

void WriteSoundCapture() {
    const std::lock_guard guard(lock);
    if (capture) capture->WriteCollected();
}

} // namespace ReRuv
