/*
 * Lets a callback look at passing samples, and can have them written into memory that the caller
 * provides. The accepted type and, if wanted, the buffer are set before connecting; the input pin
 * then proposes the major type and insists on an allocator built around the buffer. While
 * streaming, `TransformInPlace` hands media samples to the callback, if there is one, with times
 * shifted by the segment's start. `grabberLock` guards the accepted type and the callback, and is
 * held during the call.
 */
#include "library/mediagraph/transform/SampleGrabber.h"

#include "library/mediagraph/base/Allocator.h"

namespace ReRuv {
namespace {

constexpr GUID SampleGrabberClass{0x2FA4F053'6D60'4CB0, 0x9503'8E89234F3F73};

} // namespace

// An allocator with a single sample, which lies in the caller's buffer.
class D_CSampleGrabberAllocator final : public D_CMemAllocator {
public:
    D_CSampleGrabberAllocator(const ALLOCATOR_PROPERTIES& given, uint8_t* givenBuffer)
        : callers(given), buffer(givenBuffer) {}

    HRESULT SetProperties(const ALLOCATOR_PROPERTIES& requested, ALLOCATOR_PROPERTIES& granted) override {
        if (requested.alignment != callers.alignment) return VFW_E_BADALIGN;
        // Alignment and prefix must match exactly, while size and count may be smaller but not
        // larger. The full set is granted either way: with a buffer of 1000 bytes, a request for
        // 800 yields 1000.
        if (requested.prefix != callers.prefix || requested.size > callers.size ||
            requested.count > callers.count)
            return E_FAIL;
        const ScopedCritSec guard(lock);
        const HRESULT result = D_CMemAllocator::SetProperties(requested, granted);
        if (Succeeded(result)) granted = properties = callers;
        return result;
    }

    const ALLOCATOR_PROPERTIES callers;

private:
    std::shared_ptr<uint8_t> ObtainBlock(size_t) override {
        // The empty deleter leaves the memory to the caller, who must keep it as long as the
        // allocator may use it.
        return {buffer, [](uint8_t*) {}};
    }

    uint8_t* const buffer;
};

class D_CSampleGrabberInPin final : public D_CTransInPlaceInputPin {
public:
    explicit D_CSampleGrabberInPin(D_CSampleGrabber& owner)
        : D_CTransInPlaceInputPin(owner), grabber(owner) {}

    HRESULT ApplyMediaType(const AM_MEDIA_TYPE& type) override {
        // Cleared by the first sample that reaches a callback; without a callback it stays set.
        typeChanged = true;
        return D_CTransInPlaceInputPin::ApplyMediaType(type);
    }

    HRESULT ProposeMediaType(int index, AM_MEDIA_TYPE& type) override {
        if (index != 0) return index < 0 ? E_INVALIDARG : VFW_S_NO_MORE_ITEMS;
        type = {.majortype = grabber.AcceptedMajorType()};
        return S_OK;
    }

    HRESULT EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) override {
        // Without an output connection the inherited version would return `VFW_E_NOT_CONNECTED`,
        // so the base pin's enumeration is called directly.
        if (grabber.Output().IsConnected()) return D_CTransInPlaceInputPin::EnumMediaTypes(types);
        return D_CBasePin::EnumMediaTypes(types);
    }

    HRESULT GetAllocator(Ref<D_IMemAllocator>& preferred) override {
        if (!privateAllocator) return D_CTransInPlaceInputPin::GetAllocator(preferred);
        preferred = privateAllocator;
        return S_OK;
    }

    HRESULT NotifyAllocator(D_IMemAllocator& chosen, bool readOnly) override {
        // Any other allocator would place the samples outside the caller's buffer.
        if (privateAllocator && &chosen != privateAllocator.Get()) return E_FAIL;
        return D_CTransInPlaceInputPin::NotifyAllocator(chosen, readOnly);
    }

    HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES& requirements) override {
        if (!privateAllocator) return D_CTransInPlaceInputPin::GetAllocatorRequirements(requirements);
        requirements = privateAllocator->callers;
        return S_OK;
    }

    Ref<D_CSampleGrabberAllocator> privateAllocator; // set when the caller provides the buffer
    bool typeChanged = false;

private:
    D_CSampleGrabber& grabber;
};

D_CSampleGrabber::D_CSampleGrabber(D_IUnknown* outerObject)
    : D_CTransInPlaceFilter(SampleGrabberClass, false, outerObject) {
    // `GrabberInput` casts to this class without a check, so no other input pin may be put here.
    input = std::make_unique<D_CSampleGrabberInPin>(*this);
}

D_CSampleGrabberInPin& D_CSampleGrabber::GrabberInput() {
    return static_cast<D_CSampleGrabberInPin&>(*input);
}

HRESULT D_CSampleGrabber::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (Offer<D_IGrabberSample>(*this, id, out)) return S_OK;
    return D_CTransInPlaceFilter::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CSampleGrabber::AcceptsInput(const AM_MEDIA_TYPE& type) {
    const ScopedCritSec guard(grabberLock);
    for (const auto id : {&AM_MEDIA_TYPE::majortype, &AM_MEDIA_TYPE::subtype, &AM_MEDIA_TYPE::formattype}) {
        // With a major type and subtype but no format type, all formats of that subtype pass. A
        // null major type accepts everything, whatever follows it.
        if (accepted.*id == GUID_NULL) break;
        if (accepted.*id != type.*id) return VFW_E_INVALIDMEDIATYPE;
    }
    return S_OK;
}

HRESULT D_CSampleGrabber::TransformInPlace(D_IMediaSample& sample) {
    const ScopedCritSec guard(grabberLock);
    if (!callback) return S_OK;
    REFERENCE_TIME start = 0, stop = 0;
    sample.GetTime(start, stop);
    // With a segment start of 50000000, a sample from 400000 to 800000 is reported as 50400000 to
    // 50800000.
    const REFERENCE_TIME origin = input->CurrentSegment().start;
    return callback(sample, origin + start, origin + stop, std::exchange(GrabberInput().typeChanged, false));
}

HRESULT D_CSampleGrabber::SetAcceptedType(const AM_MEDIA_TYPE& type) {
    const ScopedCritSec guard(grabberLock);
    return MediaType_Copy(accepted, type);
}

GUID D_CSampleGrabber::AcceptedMajorType() {
    const ScopedCritSec guard(grabberLock);
    return accepted.majortype;
}

HRESULT D_CSampleGrabber::GetConnectedType(AM_MEDIA_TYPE& type) { return input->ConnectionMediaType(type); }

HRESULT D_CSampleGrabber::SetSampleCallback(SampleGrabberCallback newCallback) {
    const ScopedCritSec guard(grabberLock);
    callback = std::move(newCallback);
    return S_OK;
}

HRESULT D_CSampleGrabber::ProvideSampleBuffer(ALLOCATOR_PROPERTIES properties, uint8_t* buffer) {
    const ScopedCritSec guard(filterLock);
    // Allocators are agreed on while connecting, so a later buffer would come too late. Another
    // call before that replaces the earlier buffer.
    if (input->IsConnected() || output->IsConnected() || properties.count != 1) return E_INVALIDARG;
    if (!buffer) return E_POINTER;
    GrabberInput().privateAllocator = MakeCounted<D_CSampleGrabberAllocator>(properties, buffer);
    return S_OK;
}

std::unique_ptr<D_CSampleGrabber> CreateSampleGrabber() { return std::make_unique<D_CSampleGrabber>(); }

} // namespace ReRuv
