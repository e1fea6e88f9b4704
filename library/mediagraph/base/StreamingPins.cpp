/*
 * Settles one allocator between an output and an input pin, then pushes samples, flushes and other
 * notices across the connection. While connecting, `ValidatePeer` finds the peer's sample
 * interface, which `NegotiateAllocator` then uses to agree on the allocator. Activating the output
 * pin commits the allocator; deactivating or releasing either pin decommits it. For each sample,
 * the input pin checks its state before it reads the properties, and `flushing` and `runtimeError`
 * decide there whether the sample gets in.
 */
#include "library/mediagraph/base/StreamingPins.h"

#include "library/mediagraph/base/Allocator.h"
#include "library/mediagraph/base/Enumerators.h"

namespace ReRuv {

HRESULT StreamingPin::Deactivate() {
    D_CBasePin::Deactivate();
    return allocator ? allocator->Decommit() : VFW_E_NO_ALLOCATOR;
}

HRESULT StreamingPin::ReleaseConnection() {
    if (!allocator) return S_OK;
    // A failed decommit leaves the allocator in place, and the output pin then keeps its
    // `peerInput` too.
    if (const HRESULT result = allocator->Decommit(); Failed(result)) return result;
    allocator = nullptr;
    return S_OK;
}

HRESULT D_CBaseInputPin::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    return Offer<D_IMemInputPin>(*this, id, out) ? S_OK : D_CBasePin::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CBaseInputPin::Deactivate() {
    // Ends a flush that is still open, or the pin would go on refusing samples after a restart.
    if (allocator) flushing = false;
    return StreamingPin::Deactivate();
}

HRESULT D_CBaseInputPin::CheckReceiveState() {
    if (filter.IsStopped()) return VFW_E_WRONG_STATE;
    // `S_FALSE` is a success code, so callers must compare with `S_OK` to notice a flush.
    if (flushing) return S_FALSE;
    return runtimeError ? VFW_E_RUNTIME_ERROR : S_OK;
}

HRESULT D_CBaseInputPin::BeginFlush() {
    const ScopedCritSec guard(pinLock);
    flushing = true;
    return S_OK;
}

HRESULT D_CBaseInputPin::EndFlush() {
    const ScopedCritSec guard(pinLock);
    // A flush also lifts an earlier error, so samples can get in again.
    flushing = runtimeError = false;
    return S_OK;
}

HRESULT D_CBaseInputPin::ForwardQualityNotice(Quality quality) {
    Ref<D_IQualityControl> receiver = qualitySink.load();
    if (!receiver && peer) receiver = Query<D_IQualityControl>(*peer);
    return receiver ? receiver->Notify(filter, quality) : VFW_E_NOT_FOUND;
}

HRESULT D_CBaseInputPin::GetAllocator(Ref<D_IMemAllocator>& preferred) {
    const ScopedCritSec guard(pinLock);
    // Made on the first request and handed out again later, until `NotifyAllocator` replaces it or
    // the connection is released.
    if (!allocator) allocator = NewMemAllocator();
    preferred = allocator;
    return S_OK;
}

HRESULT D_CBaseInputPin::NotifyAllocator(D_IMemAllocator& chosen, bool readOnly) {
    const ScopedCritSec guard(pinLock);
    allocator = &chosen;
    isReadOnly = readOnly;
    return S_OK;
}

HRESULT D_CBaseInputPin::ReadProperties(D_IMediaSample& sample) {
    if (const Ref<D_IMediaSample2> whole = Query<D_IMediaSample2>(sample))
        return whole->GetProperties(sizeof sampleProperties, sampleProperties);

    // `sampleProperties` points into this field, so its type pointer holds only until a later
    // sample overwrites it.
    changedType = sample.GetMediaType();
    sampleProperties = {.size = sizeof sampleProperties,
                        .actualLength = sample.GetActualDataLength(),
                        .mediaType = changedType ? &*changedType : nullptr,
                        .buffer = sample.GetPointer(),
                        .bufferSize = sample.GetSize()};
    uint32_t& flags = sampleProperties.sampleFlags;
    if (sample.IsDiscontinuity()) flags |= AM_SAMPLE_DATADISCONTINUITY;
    if (sample.IsPreroll()) flags |= AM_SAMPLE_PREROLL;
    if (sample.IsSyncPoint()) flags |= AM_SAMPLE_SPLICEPOINT;
    if (changedType) flags |= AM_SAMPLE_TYPECHANGED;
    if (Succeeded(sample.GetTime(sampleProperties.start, sampleProperties.stop)))
        flags |= AM_SAMPLE_TIMEVALID | AM_SAMPLE_STOPVALID;
    return S_OK;
}

HRESULT D_CBaseInputPin::Receive(D_IMediaSample& sample) {
    if (const HRESULT result = CheckReceiveState(); result != S_OK) return result;
    if (const HRESULT result = ReadProperties(sample); Failed(result)) return result;
    if (!(sampleProperties.sampleFlags & AM_SAMPLE_TYPECHANGED)) return S_OK;
    if (AcceptsMediaType(*sampleProperties.mediaType) == S_OK) return S_OK;

    EndOfStream(); // before the error is set, because that would block it
    // From here on `CheckReceiveState` answers `VFW_E_RUNTIME_ERROR`, until `EndFlush` resets the
    // error.
    runtimeError = true;
    filter.NotifyEvent(EC_ERRORABORT, VFW_E_TYPE_NOT_ACCEPTED);
    return VFW_E_INVALIDMEDIATYPE;
}

HRESULT D_CBaseInputPin::ReceiveMultiple(std::span<D_IMediaSample* const> samples, int32_t& processed) {
    processed = 0;
    for (D_IMediaSample* sample : samples) {
        // If the second of three samples meets a flush, the result is `S_FALSE` with `processed`
        // at 1, and the third isn't tried.
        if (const HRESULT result = Receive(*sample); result != S_OK) return result;
        ++processed;
    }
    return S_OK;
}

// False when the filter only passes samples on to pins that can't block either.
bool D_CBaseInputPin::ReceiveCanBlock() {
    // Stays false without a connected output: the samples then end in this filter, which may wait,
    // so the answer is true. A peer without `D_IMemInputPin` can't be asked and counts as
    // blocking.
    bool passesOn = false;
    for (const Ref<D_IPin>& output : PinsOf(filter, PINDIR_OUTPUT)) {
        const Ref<D_IPin> next = output->ConnectedTo();
        if (!next) continue;
        const Ref<D_IMemInputPin> input = Query<D_IMemInputPin>(*next);
        if (!input || input->ReceiveCanBlock()) return true;
        passesOn = true;
    }
    return !passesOn;
}

HRESULT D_CBaseOutputPin::Activate() { return allocator ? allocator->Commit() : VFW_E_NO_ALLOCATOR; }

HRESULT D_CBaseOutputPin::ValidatePeer(D_IPin& other) {
    if (const HRESULT result = D_CBasePin::ValidatePeer(other); Failed(result)) return result;
    // `FinishConnection` dereferences this pointer, so a peer that takes no samples must be
    // refused here.
    peerInput = Query<D_IMemInputPin>(other);
    return peerInput ? S_OK : E_NOINTERFACE;
}

HRESULT D_CBaseOutputPin::ReleaseConnection() {
    if (const HRESULT result = StreamingPin::ReleaseConnection(); Failed(result)) return result;
    peerInput = nullptr;
    return S_OK;
}

HRESULT D_CBaseOutputPin::NegotiateAllocator(D_IMemInputPin& input, Ref<D_IMemAllocator>& chosen) {
    ALLOCATOR_PROPERTIES requirements;
    // The result doesn't matter: an input pin without wishes, such as `D_CBaseInputPin`, returns
    // `E_NOTIMPL` and leaves the defaults.
    input.GetAllocatorRequirements(requirements);
    if (requirements.alignment == 0) requirements.alignment = 1;

    // Carries on from the attempt to get an allocator, and skips the remaining steps after a
    // failure. `chosen` is this pin's own `allocator` when called from `FinishConnection`, so a
    // rejected candidate must not stay in it.
    const auto agree = [&](HRESULT result) {
        ALLOCATOR_PROPERTIES requested = requirements; // a copy, because a failed attempt may change it
        if (Succeeded(result)) result = ChooseBufferSize(*chosen, requested);
        if (Succeeded(result)) result = input.NotifyAllocator(*chosen, false);
        if (Succeeded(result)) return S_OK;
        chosen = nullptr;
        return result;
    };
    // The argument is evaluated first, so `chosen` is filled before `agree` uses it. If the input
    // pin's allocator fails at any step, a new one goes through the same steps, and its result is
    // returned.
    return Succeeded(agree(input.GetAllocator(chosen))) ? S_OK : agree(CreateDefaultAllocator(chosen));
}

HRESULT D_CBaseOutputPin::CreateDefaultAllocator(Ref<D_IMemAllocator>& made) {
    made = NewMemAllocator();
    return S_OK;
}

HRESULT D_CBaseOutputPin::AcquireOutputSample(Ref<D_IMediaSample>& sample, const BufferRequest& request) {
    return allocator ? allocator->GetBuffer(sample, request) : E_NOINTERFACE;
}

HRESULT D_CBaseOutputPin::PushSample(D_IMediaSample& sample) {
    // Samples go through the peer's `D_IMemInputPin`, the notices below through its `D_IPin`. An
    // `S_FALSE` from a flushing peer reaches the caller unchanged.
    return peerInput ? peerInput->Receive(sample) : VFW_E_NOT_CONNECTED;
}

HRESULT D_CBaseOutputPin::PushEndOfStream() { return peer ? peer->EndOfStream() : VFW_E_NOT_CONNECTED; }

HRESULT D_CBaseOutputPin::PushBeginFlush() { return peer ? peer->BeginFlush() : VFW_E_NOT_CONNECTED; }

HRESULT D_CBaseOutputPin::PushEndFlush() { return peer ? peer->EndFlush() : VFW_E_NOT_CONNECTED; }

HRESULT D_CBaseOutputPin::PushNewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
    return peer ? peer->NewSegment(start, stop, rate) : VFW_E_NOT_CONNECTED;
}

} // namespace ReRuv
