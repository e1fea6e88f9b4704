/*
 * Replaces the audio service with one whose device plays only on request. Constructing a
 * `FakeAudio` registers it; `Open` then creates a `Device`, which enters itself in its owner and
 * leaves on destruction. `Pump` lets the sound streams refill, pulls a piece of sound from the
 * device and gathers it as floats, and `PumpUntil` turns clock times into frame counts for it.
 */
#include "authoring/FakeAudio.h"

#include "library/sound/SoundSystem.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>

namespace Authoring {
namespace {

using Platform::SampleType;

// Shifts integers to the top of 32 bits, so that one scale fits all widths and the sign lands in
// place: 16-bit 0x4000 becomes 0x40000000, then 0.5.
float ReadSample(const uint8_t* place, SampleType type) {
    const int bytes = type == SampleType::Int24In32 ? 3 : Platform::SampleBytes(type);
    uint32_t bits = 0;
    std::memcpy(&bits, place, size_t(bytes));
    return type == SampleType::Float ? std::bit_cast<float>(bits)
                                     : float(int32_t(bits << (32 - 8 * bytes))) * 0x1p-31f;
}

} // namespace

class FakeAudio::Device : public Platform::AudioDevice {
public:
    Device(FakeAudio& owner, const Platform::AudioRequest& given)
        : request(given), audio(owner), latency(owner.latency) {
        name = "fake";
        format = request.takesOwnFormat ? audio.ownFormat : request.format;
        // `periodFrames` stays 0, so that effects begin with the next frame that a test plays.
        audio.device = this;
    }
    ~Device() override { audio.device = nullptr; }

    void Start(Pull given) override { pull = std::move(given); }
    // Stays 0 until more frames than the latency were pulled.
    int64_t HeardFrames() const override { return std::max<int64_t>(pulled - latency, 0); }
    bool IsLost() const override { return isLost; }

    void Play(int frames, std::vector<float>& heard) {
        std::vector<uint8_t> bytes(size_t(frames * format.channels * Platform::SampleBytes(format.type)));
        const Platform::AudioBlock block = Platform::SilentBlock(format, bytes.data(), frames);
        pull(block);
        pulled += frames;
        // Mono has no right side and is heard twice, so each frame gives two values.
        for (int i = 0; i < frames; ++i)
            for (const uint8_t* side : {block.left, block.right ? block.right : block.left})
                heard.push_back(ReadSample(side + i * block.stride, format.type));
    }

    const Platform::AudioRequest request;
    bool isLost = false;

private:
    FakeAudio& audio;
    const int latency;
    Pull pull;
    std::atomic<int64_t> pulled = 0;
};

FakeAudio::FakeAudio() { Platform::SetAudioService(this); }
FakeAudio::~FakeAudio() { Platform::SetAudioService(nullptr); }

std::unique_ptr<Platform::AudioDevice> FakeAudio::Open(const Platform::AudioRequest& request) {
    return !accepts || accepts(request) ? std::make_unique<Device>(*this, request) : nullptr;
}

std::vector<float> FakeAudio::Pump(int64_t frames) {
    std::vector<float> heard;
    while (device && frames > 0) {
        // Pieces of a hundredth of a second, 441 frames at 44100 Hz, give streams a refill before
        // each.
        const int piece = int(std::min<int64_t>(frames, device->Format().sampleRate / 100));
        ReRuv::RunSoundStreamPasses();
        device->Play(piece, heard);
        frames -= piece;
    }
    return heard;
}

std::vector<float> FakeAudio::PumpUntil(int64_t nanoseconds) {
    const int64_t before = pumpedUntil.value_or(nanoseconds);
    pumpedUntil = nanoseconds;
    if (!device) return {};
    // Subtracting two absolute positions keeps rounding errors from adding up over many calls.
    // Dividing by 1000 first leaves room for the product.
    const auto frameAt = [&](int64_t time) { return time / 1000 * device->Format().sampleRate / 1'000'000; };
    return Pump(frameAt(nanoseconds) - frameAt(before));
}

void FakeAudio::LoseDevice() { device->isLost = true; }

const Platform::AudioRequest* FakeAudio::OpenRequest() const { return device ? &device->request : nullptr; }

} // namespace Authoring
