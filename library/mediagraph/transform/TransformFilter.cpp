/*
 * Carries samples through a filter that writes its results into separate output samples. Each
 * received media sample gets an output sample with matching properties, is transformed into it and
 * pushed on, unless the transform skips it. Starting and stopping take `filterLock` first and
 * `receiveLock` second; code that needs both must keep that order, or two threads could block each
 * other.
 */
#include "library/mediagraph/transform/TransformFilter.h"

#include "library/mediagraph/base/MediaSample.h"

namespace ReRuv {

// Derived filters may replace both pins in their constructors, as the in-place filter does.
D_CTransformFilter::D_CTransformFilter(const GUID& ownClassId, D_IUnknown* outerObject)
    : D_CBaseFilter(ownClassId, outerObject),
      input(std::make_unique<D_CTransformInputPin>(*this, "XForm In")),
      output(std::make_unique<D_CTransformOutputPin>(*this, "XForm Out")) {}

D_CBasePin* D_CTransformFilter::PinAt(int index) {
    if (index == 0) return input.get();
    return index == 1 ? output.get() : nullptr;
}

HRESULT D_CTransformFilter::Pause() {
    const ScopedCritSec guard(filterLock);
    const HRESULT result = state == State_Paused ? S_OK : EnterPause();
    sampleSkipped = qualityChangeTold = false;
    return result;
}

HRESULT D_CTransformFilter::EnterPause() {
    if (!IsFullyConnected()) {
        // Without an input no data comes, and the renderer must not wait for it.
        if (!input->IsConnected() && !std::exchange(endOfStreamDelivered, true)) output->PushEndOfStream();
        state = State_Paused;
        return S_OK;
    }
    if (IsStopped()) {
        const ScopedCritSec guard(receiveLock);
        // This comes before the base class activates the pins; on failure the filter stays
        // stopped.
        if (const HRESULT result = StreamingStarts(); Failed(result)) return result;
    }
    return D_CBaseFilter::Pause();
}

HRESULT D_CTransformFilter::Stop() {
    const ScopedCritSec guard(filterLock);
    if (IsStopped()) return S_OK;
    // Deactivated before `receiveLock` is taken, so that a streaming thread holding this lock can
    // get out and release it. Taking the lock first could wait for ever.
    if (IsFullyConnected()) input->Deactivate();
    const ScopedCritSec receiveGuard(receiveLock);
    HRESULT result = S_OK;
    if (IsFullyConnected()) {
        output->Deactivate();
        result = StreamingStops();
    }
    // After a failure the state is unchanged, so `Stop` can be tried again.
    if (Failed(result)) return result;
    state = State_Stopped;
    endOfStreamDelivered = false;
    return result;
}

// A filter that leaves its graph counts as stopped, even if its stop has failed. Otherwise it could never be
// disconnected, and would keep references to deleted pins.
HRESULT D_CTransformFilter::JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) {
    if (!newGraph) state = State_Stopped;
    return D_CBaseFilter::JoinFilterGraph(newGraph, newName);
}

HRESULT D_CTransformFilter::ProcessInput(D_IMediaSample& sample) {
    if (input->SampleProperties().streamId != AM_STREAM_MEDIA) return output->PushSample(sample);

    Ref<D_IMediaSample> made;
    if (const HRESULT result = PrepareOutputSample(sample, made); Failed(result)) return result;
    const HRESULT result = TransformSample(sample, *made);
    if (result == S_OK) {
        sampleSkipped = false;
        return output->PushSample(*made);
    }
    if (result != S_FALSE) return result;
    // The next buffer request reports the gap. The event is sent once until `Pause` clears its
    // flag, and `S_OK` keeps the upstream filter sending.
    sampleSkipped = true;
    if (!qualityChangeTold.exchange(true)) NotifyEvent(EC_QUALITY_CHANGE);
    return S_OK;
}

HRESULT D_CTransformFilter::PrepareOutputSample(D_IMediaSample& received, Ref<D_IMediaSample>& made) {
    AM_SAMPLE2_PROPERTIES properties = input->SampleProperties();
    const uint32_t flags = properties.sampleFlags;
    BufferRequest request;
    if (sampleSkipped) request.flags |= AM_GBF_PREVFRAMESKIPPED;
    if (!(flags & AM_SAMPLE_SPLICEPOINT)) request.flags |= AM_GBF_NOTASYNCPOINT;
    if (flags & AM_SAMPLE_TIMEVALID) request.start = properties.start;
    if (flags & AM_SAMPLE_STOPVALID) request.stop = properties.stop;
    if (const HRESULT result = output->AcquireOutputSample(made, request); Failed(result)) return result;

    // Cleared only now, because the request above still needed it.
    if (flags & AM_SAMPLE_DATADISCONTINUITY) sampleSkipped = false;
    if (const Ref<D_IMediaSample2> whole = Query<D_IMediaSample2>(*made)) {
        // Keeps the new sample's own length, since the received length says nothing about the
        // output. Only the fields before `streamId` are copied, so its media type and buffer stay
        // as they are.
        properties.actualLength = made->GetActualDataLength();
        whole->SetProperties(offsetof(AM_SAMPLE2_PROPERTIES, streamId), properties);
        return S_OK;
    }
    made->SetTime(request.start, request.stop);
    made->SetSyncPoint(flags & AM_SAMPLE_SPLICEPOINT);
    made->SetDiscontinuity(flags & AM_SAMPLE_DATADISCONTINUITY);
    CopyMediaTime(received, *made);
    return S_OK;
}

} // namespace ReRuv
