/*
 * Runs a filter that works on samples where they lie, by making its two pins mirror each other.
 * Types offered or accepted on one side are checked with the filter on the other side, and
 * allocator requests on the input go through to the pin downstream. When the second pin connects,
 * the first is reconnected if needed, so that both sides agree. While streaming, `ProcessInput`
 * compares the allocators of both pins: the same one means that the received sample is worked on
 * directly, different ones that it is copied into an output buffer first.
 */
#include "library/mediagraph/transform/InPlaceFilter.h"

#include "library/mediagraph/base/MediaSample.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Requests buffers, and fails when it gets less than `least`.
HRESULT RequestAtLeast(D_IMemAllocator& allocator, const ALLOCATOR_PROPERTIES& requested,
                       const ALLOCATOR_PROPERTIES& least) {
    ALLOCATOR_PROPERTIES granted;
    if (const HRESULT result = allocator.SetProperties(requested, granted); Failed(result)) return result;
    const bool isEnough =
        granted.count >= least.count && granted.size >= least.size && granted.alignment >= least.alignment;
    return isEnough ? S_OK : E_FAIL;
}

// A type must suit the filter and, if the other pin is connected, the filter on that side.
HRESULT AcceptsThrough(D_CTransformFilter& filter, D_CBasePin& otherPin, const AM_MEDIA_TYPE& type) {
    const HRESULT result = filter.AcceptsInput(type);
    return result == S_OK && otherPin.IsConnected() ? otherPin.ConnectedTo()->QueryAccept(type) : result;
}

HRESULT EnumTypesThrough(D_CBasePin& otherPin, Ref<D_IEnumMediaTypes>& types) {
    return otherPin.IsConnected() ? otherPin.ConnectedTo()->EnumMediaTypes(types) : VFW_E_NOT_CONNECTED;
}

} // namespace

D_CTransInPlaceInputPin::D_CTransInPlaceInputPin(D_CTransInPlaceFilter& owner)
    : D_CTransformInputPin(owner, "Input"), inPlace(owner) {}

HRESULT D_CTransInPlaceInputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    return AcceptsThrough(transform, transform.Output(), type);
}

HRESULT D_CTransInPlaceInputPin::EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) {
    return EnumTypesThrough(transform.Output(), types);
}

HRESULT D_CTransInPlaceInputPin::GetAllocatorRequirements(ALLOCATOR_PROPERTIES& requirements) {
    D_IMemInputPin* downstream = transform.Output().PeerInput();
    return downstream ? downstream->GetAllocatorRequirements(requirements) : E_NOTIMPL;
}

HRESULT D_CTransInPlaceInputPin::GetAllocator(Ref<D_IMemAllocator>& preferred) {
    const ScopedCritSec guard(pinLock);
    D_CTransformOutputPin& output = transform.Output();
    if (!output.IsConnected()) return D_CTransformInputPin::GetAllocator(preferred);
    const HRESULT result = output.PeerInput()->GetAllocator(preferred);
    // Offering the downstream allocator lets one buffer travel through the whole filter. The
    // output remembers it, because `ProcessInput` compares the two pins' allocators.
    if (Succeeded(result)) output.allocator = preferred;
    return result;
}

HRESULT D_CTransInPlaceInputPin::NotifyAllocator(D_IMemAllocator& chosen, bool readOnly) {
    const ScopedCritSec guard(pinLock);
    if (D_CTransformOutputPin& output = transform.Output(); output.IsConnected()) {
        // Samples that must not be written to can't be shared with a filter that modifies them, so
        // the output then needs buffers of its own. Otherwise the upstream choice is passed on
        // downstream.
        const bool mustCopy = readOnly && inPlace.modifiesData;
        const HRESULT result = mustCopy ? GiveOutputItsOwnAllocator(chosen)
                                        : output.PeerInput()->NotifyAllocator(chosen, readOnly);
        if (Failed(result)) return result;
        if (!mustCopy) output.allocator = &chosen;
    }
    return D_CTransformInputPin::NotifyAllocator(chosen, readOnly);
}

HRESULT D_CTransInPlaceInputPin::GiveOutputItsOwnAllocator(D_IMemAllocator& upstream) {
    D_CTransformOutputPin& output = transform.Output();
    // This is a reference, so whatever is obtained below lands in the output pin. An allocator
    // already there is kept, then the downstream one is tried, then a new default one.
    Ref<D_IMemAllocator>& own = output.allocator;
    if (!own && Failed(output.PeerInput()->GetAllocator(own)))
        if (const HRESULT result = output.CreateDefaultAllocator(own); Failed(result)) return result;
    // With the upstream allocator the copies would share its read-only pool, and `ProcessInput`
    // would take equal allocators as leave to work in place.
    if (own.Get() == &upstream) return E_FAIL;
    const ALLOCATOR_PROPERTIES properties = upstream.GetProperties();
    // The same properties serve as request and minimum: if upstream has 4 buffers and only 3 are
    // granted, this fails.
    const HRESULT result = RequestAtLeast(*own, properties, properties);
    return Failed(result) ? result : output.PeerInput()->NotifyAllocator(*own, false);
}

HRESULT D_CTransInPlaceOutputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    // While samples are being copied, the type can't change.
    if (transform.Input().allocator != allocator && !filter.IsStopped())
        return MediaType_Equals(type, ConnectionType()) ? S_OK : VFW_E_TYPE_NOT_ACCEPTED;
    return AcceptsThrough(transform, transform.Input(), type);
}

HRESULT D_CTransInPlaceOutputPin::EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) {
    return EnumTypesThrough(transform.Input(), types);
}

HRESULT D_CTransInPlaceOutputPin::FinishConnection(D_IPin& other) {
    const HRESULT result = D_CBaseOutputPin::FinishConnection(other);
    return Failed(result) ? result : transform.PinConnected(PINDIR_OUTPUT, other);
}

D_CTransInPlaceFilter::D_CTransInPlaceFilter(const GUID& ownClassId, bool changesData,
                                             D_IUnknown* outerObject)
    : D_CTransformFilter(ownClassId, outerObject), modifiesData(changesData) {
    // These replace the plain transform pins that the base constructor has made.
    input = std::make_unique<D_CTransInPlaceInputPin>(*this);
    output = std::make_unique<D_CTransInPlaceOutputPin>(*this);
}

// Reconnects the side that was connected first, so that both get the same type and allocator.
HRESULT D_CTransInPlaceFilter::PinConnected(PIN_DIRECTION direction, D_IPin&) {
    if (!graph) return VFW_E_NOT_IN_GRAPH;
    if (!IsFullyConnected()) return S_OK;
    // The input was connected without knowing the downstream allocator, so it is reconnected even
    // if the types match. In the other order, the allocator has already been passed through, and
    // only a different type needs a reconnection.
    if (direction == PINDIR_OUTPUT) return ReconnectPin(*input, output->ConnectionType());
    if (MediaType_Equals(input->ConnectionType(), output->ConnectionType())) return S_OK;
    return ReconnectPin(*output, input->ConnectionType());
}

HRESULT D_CTransInPlaceFilter::ReconnectPin(D_IPin& pin, const AM_MEDIA_TYPE& type) {
    const Ref<D_IFilterGraph2> newer = Query<D_IFilterGraph2>(*graph);
    // Only the newer interface can be told which type to use.
    return newer ? newer->ReconnectEx(pin, &type) : graph->Reconnect(pin);
}

HRESULT D_CTransInPlaceFilter::ChooseOutputBuffers(D_IMemAllocator& allocator,
                                                   ALLOCATOR_PROPERTIES& requested) {
    // These minimal values stand in while the input has no allocator. An upstream count or size of
    // 0 is also raised to 1 in the request, but not in the minimum.
    ALLOCATOR_PROPERTIES upstream{.count = 1, .size = 1};
    if (input->IsConnected() && input->allocator) upstream = input->allocator->GetProperties();
    requested.alignment = upstream.alignment;
    requested.size = std::max(upstream.size, 1);
    requested.count = std::max(upstream.count, 1);
    return RequestAtLeast(allocator, requested, upstream);
}

HRESULT D_CTransInPlaceFilter::ProcessInput(D_IMediaSample& sample) {
    if (input->SampleProperties().streamId != AM_STREAM_MEDIA) return output->PushSample(sample);
    const Ref<D_IMediaSample> worked = input->allocator == output->allocator ? &sample : CopySample(sample);
    if (!worked) return E_UNEXPECTED;
    const HRESULT result = TransformInPlace(*worked);
    return result == S_OK ? output->PushSample(*worked) : result;
}

Ref<D_IMediaSample> D_CTransInPlaceFilter::CopySample(D_IMediaSample& sample) {
    // Read and cleared in one step, so a gap is reported with just one sample.
    const bool followsGap = sampleSkipped.exchange(false);
    BufferRequest request{.flags = followsGap ? AM_GBF_PREVFRAMESKIPPED : 0};
    if (REFERENCE_TIME start = 0, stop = 0; sample.GetTime(start, stop) == S_OK)
        request = {start, stop, request.flags};
    Ref<D_IMediaSample> copy;
    if (Failed(output->AcquireOutputSample(copy, request))) return nullptr;

    if (const Ref<D_IMediaSample2> whole = Query<D_IMediaSample2>(*copy)) {
        // Copies only the fields that lie before `buffer`, so the copy keeps its own memory and
        // size.
        if (Failed(whole->SetProperties(offsetof(AM_SAMPLE2_PROPERTIES, buffer), input->SampleProperties())))
            return nullptr;
    } else {
        copy->SetTime(request.start, request.stop);
        copy->SetSyncPoint(sample.IsSyncPoint());
        copy->SetDiscontinuity(sample.IsDiscontinuity() || followsGap);
        copy->SetPreroll(sample.IsPreroll());
        copy->SetMediaType(sample.GetMediaType());
    }
    return Succeeded(CopySampleData(sample, *copy)) ? copy : nullptr;
}

} // namespace ReRuv
