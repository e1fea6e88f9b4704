// The two pins of a connection through which samples are pushed. The output pin chooses the allocator, and
// prefers that of the input pin. Samples arrive on the streaming thread of the first filter that pushes them.
#pragma once

#include "library/mediagraph/base/BasePin.h"
#include "library/mediagraph/interfaces/Samples.h"

namespace ReRuv {

// The common base of both pins: a pin with an allocator.
class StreamingPin : public D_CBasePin {
public:
    using D_CBasePin::D_CBasePin;

    HRESULT Deactivate() override;        // decommits the allocator
    HRESULT ReleaseConnection() override; // decommits and releases the allocator

    Ref<D_IMemAllocator> allocator;
};

class D_CBaseInputPin : public StreamingPin, public D_IMemInputPin {
public:
    D_CBaseInputPin(D_CBaseFilter& owner, std::string_view pinName)
        : StreamingPin(owner, pinName, PINDIR_INPUT) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    HRESULT Deactivate() override;
    virtual HRESULT CheckReceiveState(); // `S_FALSE` while flushing

    HRESULT BeginFlush() override;
    HRESULT EndFlush() override;
    HRESULT Notify(D_IBaseFilter&, Quality) override { return S_OK; }
    HRESULT ForwardQualityNotice(Quality quality); // to the sink, or else upstream

    HRESULT GetAllocator(Ref<D_IMemAllocator>& preferred) override;
    HRESULT NotifyAllocator(D_IMemAllocator& chosen, bool readOnly) override;
    HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES&) override { return E_NOTIMPL; }
    // Checks the state and a change of the type, and reads the sample's properties. Derived pins call it
    // first.
    HRESULT Receive(D_IMediaSample& sample) override;
    HRESULT ReceiveMultiple(std::span<D_IMediaSample* const> samples, int32_t& processed) override;
    bool ReceiveCanBlock() override;

    const AM_SAMPLE2_PROPERTIES& SampleProperties() const { return sampleProperties; } // the last sample's

protected:
    bool isReadOnly = false; // the samples must not be changed
    std::atomic<bool> flushing = false;

private:
    HRESULT ReadProperties(D_IMediaSample& sample);

    AM_SAMPLE2_PROPERTIES sampleProperties;
    std::optional<AM_MEDIA_TYPE> changedType; // holds the type for `sampleProperties` if the sample doesn't
};

class D_CBaseOutputPin : public StreamingPin {
public:
    D_CBaseOutputPin(D_CBaseFilter& owner, std::string_view pinName)
        : StreamingPin(owner, pinName, PINDIR_OUTPUT) {}

    HRESULT Activate() override; // commits the allocator
    HRESULT ValidatePeer(D_IPin& other) override;
    HRESULT FinishConnection(D_IPin&) override { return NegotiateAllocator(*peerInput, allocator); }
    HRESULT ReleaseConnection() override;

    virtual HRESULT NegotiateAllocator(D_IMemInputPin& input, Ref<D_IMemAllocator>& chosen);
    virtual HRESULT ChooseBufferSize(D_IMemAllocator& candidate, ALLOCATOR_PROPERTIES& requested) = 0;
    virtual HRESULT CreateDefaultAllocator(Ref<D_IMemAllocator>& made);

    virtual HRESULT AcquireOutputSample(Ref<D_IMediaSample>& sample, const BufferRequest& request = {});
    virtual HRESULT PushSample(D_IMediaSample& sample);
    virtual HRESULT PushEndOfStream();
    virtual HRESULT PushBeginFlush();
    virtual HRESULT PushEndFlush();
    virtual HRESULT PushNewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate);

    // These travel downstream only.
    HRESULT EndOfStream() override { return E_UNEXPECTED; }
    HRESULT BeginFlush() override { return E_UNEXPECTED; }
    HRESULT EndFlush() override { return E_UNEXPECTED; }

    D_IMemInputPin* PeerInput() const { return peerInput.Get(); }

private:
    Ref<D_IMemInputPin> peerInput;
};

} // namespace ReRuv
