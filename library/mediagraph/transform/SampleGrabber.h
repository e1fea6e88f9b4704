// Calls a function for each sample that passes through, and passes the sample on unchanged.
#pragma once

#include "library/mediagraph/transform/InPlaceFilter.h"

#include <functional>

namespace ReRuv {

// Called on the streaming thread. The times are those of the sample plus the start of the segment; missing
// times count as 0. `typeChanged` is true for the first sample after a connection. The sample is passed on
// only after `S_OK`.
using SampleGrabberCallback = std::function<HRESULT(D_IMediaSample& sample, REFERENCE_TIME start,
                                                    REFERENCE_TIME stop, bool typeChanged)>;

struct D_IGrabberSample : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IGrabberSample";
    // Takes effect with the next connection. The major type, the subtype and the format type are compared in
    // this order, up to the first that is `GUID_NULL`.
    virtual HRESULT SetAcceptedType(const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT GetConnectedType(AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT SetSampleCallback(SampleGrabberCallback callback) = 0; // waits for a running callback
    // From now on samples are written directly into the caller's buffer. Fails while a pin is connected.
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
