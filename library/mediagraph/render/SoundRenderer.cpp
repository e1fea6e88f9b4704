// The sound engine reads ahead and keeps its own time, so samples don't wait for the clock here: they wait
// for room in a queue, which the engine empties. Each segment has its own queue and its own handle.
//
// The engine may wait for the queue, and the queue for the streaming thread, which needs the renderer's
// locks. So the engine is called without those locks, or after the queue is closed.
#include "library/mediagraph/render/SoundRenderer.h"

#include "library/mediagraph/render/BaseRenderer.h"
#include "library/sound/SoundApi.h"
#include "library/sound/convert/SoundDecoder.h"

#include <algorithm>
#include <condition_variable>

namespace ReRuv {
namespace {

// A queue with room for one sample of the graph.
class SoundQueue {
public:
    void Push(std::span<const uint8_t> bytes, int channels) {
        std::unique_lock guard(lock);
        changed.wait(guard, [&] { return closed || IsEmpty(); });
        if (closed) return;
        samples.resize(bytes.size() / size_t(2 * channels) * size_t(channels));
        std::copy_n(bytes.data(), 2 * samples.size(), reinterpret_cast<uint8_t*>(samples.data()));
        taken = 0;
        changed.notify_all();
    }

    // Returns the number of samples taken; 0 at the end. When nothing arrives for too long, it gives silence.
    size_t Pop(std::span<int16_t> out) {
        constexpr std::chrono::seconds Patience{2};
        std::unique_lock guard(lock);
        if (!changed.wait_for(guard, Patience, [&] { return closed || !IsEmpty(); })) {
            std::ranges::fill(out, 0);
            return out.size();
        }
        const size_t count = std::min(out.size(), samples.size() - taken);
        std::copy_n(samples.data() + taken, count, out.data());
        taken += count;
        changed.notify_all();
        return count;
    }

    // Accepts nothing more and ends all waits.
    void Close() {
        const std::lock_guard guard(lock);
        closed = true;
        changed.notify_all();
    }

private:
    bool IsEmpty() const { return taken == samples.size(); }

    std::mutex lock;
    std::condition_variable changed;
    std::vector<int16_t> samples;
    size_t taken = 0;
    bool closed = false;
};

class QueueDecoder final : public SoundDecoder {
public:
    QueueDecoder(std::shared_ptr<SoundQueue> filled, const WaveFormat& given) : queue(std::move(filled)) {
        format = given;
    }

    int64_t Decode(std::span<int16_t> out) override { return int64_t(queue->Pop(out)) / format.channels; }
    bool Seek(int64_t) override { return false; }

private:
    const std::shared_ptr<SoundQueue> queue;
};

class SoundRenderer final : public D_CBaseRenderer, public D_IBasicAudio {
public:
    SoundRenderer() : D_CBaseRenderer(PrivateGuid(101)) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override {
        return Offer<D_IBasicAudio>(*this, id, out) ? S_OK
                                                    : D_CBaseRenderer::NonDelegatingQueryInterface(id, out);
    }

    HRESULT Run(REFERENCE_TIME start) override {
        const HRESULT result = D_CBaseRenderer::Run(start);
        if (Succeeded(result) && input.IsConnected()) Play();
        return result;
    }

    HRESULT Pause() override {
        StopSoundHandle(sound);
        return D_CBaseRenderer::Pause();
    }

    HRESULT put_Volume(int newVolume) override {
        volume = newVolume;
        SetSoundHandleVolumeDb(volume - Silence, sound);
        return S_OK;
    }

private:
    HRESULT TestInputType(const AM_MEDIA_TYPE& type) override {
        const WAVEFORMATEX wave = type.Format<WAVEFORMATEX>().value_or(WAVEFORMATEX{});
        const bool isPlayable = type.formattype == FORMAT_WaveFormatEx &&
                                wave.formatTag == WAVEFORMATEX::Pcm && wave.bitsPerSample == 16 &&
                                (wave.channels == 1 || wave.channels == 2);
        return isPlayable && (IsStopped() || MediaType_Equals(type, input.ConnectionType())) ? S_OK : S_FALSE;
    }

    HRESULT InputMediaTypeSet(const AM_MEDIA_TYPE& type) override {
        const WAVEFORMATEX wave = *type.Format<WAVEFORMATEX>();
        if (IsStopped()) format = {wave.channels, int(wave.sampleRate)};
        return S_OK;
    }

    // Replaces the queue only when the streaming thread has left it.
    void AllowSourceWait(bool allowed) override {
        D_CBaseRenderer::AllowSourceWait(allowed);
        if (allowed && !queue) queue = std::make_shared<SoundQueue>();
        if (allowed || !queue) return;
        queue->Close();
        WaitForReceiveToEnd();
        queue.reset();
        DeleteSoundHandle(std::exchange(sound, -1));
    }

    bool PlanSample(D_IMediaSample&) override { return true; }

    HRESULT HandleSample(D_IMediaSample& sample) override {
        if (const HRESULT result = AdmitSample(sample); Failed(result)) return result;
        SetStateComplete();
        PresentSample(sample);
        LeaveReceive();
        const ScopedCritSec guard(filterLock); // waits for the end of a change of state
        DropPendingSample();
        return S_OK;
    }

    HRESULT PresentSample(D_IMediaSample& sample) override {
        queue->Push(sample.Data(), format.channels);
        return S_OK;
    }

    HRESULT InputEndOfStream() override {
        if (queue) queue->Close();
        return D_CBaseRenderer::InputEndOfStream();
    }

    void Play() {
        if (sound == -1)
            sound = CreateSoundHandleFromDecoder(std::make_unique<QueueDecoder>(queue, format), true);
        if (sound == -1) return queue->Close(); // nobody would empty the queue
        put_Volume(volume);
        const double hertz = format.sampleRate * input.CurrentSegment().rate;
        SetSoundHandleFrequency(int(std::clamp<double>(hertz, 1, INT32_MAX)), sound);
        PlaySoundHandle(sound, PlayOnce, 0);
    }

    WaveFormat format;
    std::shared_ptr<SoundQueue> queue;
    int sound = -1, volume = 0;
};

} // namespace

Ref<D_CBaseFilter> CreateSoundRenderer() { return MakeCounted<SoundRenderer>(); }

} // namespace ReRuv
