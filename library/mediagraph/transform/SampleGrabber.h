// Shows each sample that passes to a function of the caller, and passes it on unchanged.
#pragma once

#include "library/mediagraph/transform/InPlaceFilter.h"

#include <functional>

namespace ReRuv {

// Runs on the streaming thread. The times are the sample's plus the start of the segment; a sample without
// any counts 0. `typeChanged` is true for the first after a connection. Anything but `S_OK` stops the sample
// here.
using SampleGrabberCallback = std::function<HRESULT(D_IMediaSample& sample, REFERENCE_TIME start,
                                                    REFERENCE_TIME stop, bool typeChanged)>;

struct D_IGrabberSample : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IGrabberSample";
    // For the next connection. Its three identifiers count, in their order, up to the first that is
    // `GUID_NULL`.
    virtual HRESULT SetAcceptedType(const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT GetConnectedType(AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT SetSampleCallback(SampleGrabberCallback callback) = 0; // waits for a call that runs
    // Samples will be written right into the caller's one buffer. Only while neither pin is connected.
    virtual HRESULT ProvideSampleBuffer(ALLOCATOR_PROPERTIES properties, uint8_t* buffer) = 0;
};

class D_CSampleGrabberInPin;

class D_CSampleGrabber final : public D_CTransInPlaceFilter, public D_IGrabberSample {
public:
    explicit D_CSampleGrabber(D_IUnknown* outerObject = nullptr);

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    HRESULT AcceptsInput(const AM_MEDIA_TYPE& type) override;
    HRESULT TransformInPlace(D_IMediaSample& sample) override;

    HRESULT SetAcceptedType(const AM_MEDIA_TYPE& type) override;
    HRESULT GetConnectedType(AM_MEDIA_TYPE& type) override;
    HRESULT SetSampleCallback(SampleGrabberCallback newCallback) override;
    HRESULT ProvideSampleBuffer(ALLOCATOR_PROPERTIES properties, uint8_t* buffer) override;

    GUID AcceptedMajorType();

private:
    D_CSampleGrabberInPin& GrabberInput();

    D_CCritSec grabberLock; // taken after the receive lock
    OwnedMediaType accepted;
    SampleGrabberCallback callback;
};

std::unique_ptr<D_CSampleGrabber> CreateSampleGrabber();

} // namespace ReRuv
