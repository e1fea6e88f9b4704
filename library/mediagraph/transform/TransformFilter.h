// A filter with one input and one output, which fills a new sample from each one that it receives. The output
// can be connected only after the input, because its type depends on that of the input.
//
// The filter lock is taken before the receive lock. Data flows under the receive lock alone, so a stop waits
// for the sample in progress and a flush doesn't.
#pragma once

#include "library/mediagraph/base/PositionPassThrough.h"
#include "library/mediagraph/base/StreamingPins.h"

namespace ReRuv {

class D_CTransformFilter;

class D_CTransformInputPin : public D_CBaseInputPin {
public:
    D_CTransformInputPin(D_CTransformFilter& owner, std::string_view pinName);

    HRESULT ValidatePeer(D_IPin& other) override;
    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT ApplyMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT FinishConnection(D_IPin& other) override;
    HRESULT ReleaseConnection() override;
    HRESULT CheckReceiveState() override;

    std::string QueryId() override { return "In"; }
    HRESULT Receive(D_IMediaSample& sample) override;
    HRESULT EndOfStream() override;
    HRESULT BeginFlush() override;
    HRESULT EndFlush() override;
    HRESULT NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) override;

protected:
    D_CTransformFilter& transform;
};

class D_CTransformOutputPin : public D_CBaseOutputPin {
public:
    D_CTransformOutputPin(D_CTransformFilter& owner, std::string_view pinName);

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override; // seeking is passed upstream
    HRESULT ProposeMediaType(int index, AM_MEDIA_TYPE& type) override;
    HRESULT ValidatePeer(D_IPin& other) override;
    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT ApplyMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT FinishConnection(D_IPin& other) override;
    HRESULT ReleaseConnection() override;
    HRESULT ChooseBufferSize(D_IMemAllocator& candidate, ALLOCATOR_PROPERTIES& requested) override;

    std::string QueryId() override { return "Out"; }
    HRESULT Notify(D_IBaseFilter& sender, Quality quality) override;

protected:
    D_CTransformFilter& transform;

private:
    std::once_flag seekingMade;
    std::unique_ptr<D_CPosPassThru> seeking;
};

class D_CTransformFilter : public D_CBaseFilter {
public:
    // A derived filter's constructor may replace either pin by one of its own.
    explicit D_CTransformFilter(const GUID& ownClassId, D_IUnknown* outerObject = nullptr);

    int PinCount() override { return 2; }
    D_CBasePin* PinAt(int index) override; // the input first
    HRESULT Pause() override;
    HRESULT Stop() override;
    HRESULT JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) override;

    D_CTransformInputPin& Input() { return *input; }
    D_CTransformOutputPin& Output() { return *output; }

    // Each filter implements these. Only `S_OK` accepts.
    virtual HRESULT AcceptsInput(const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT AcceptsConversion(const AM_MEDIA_TYPE& from, const AM_MEDIA_TYPE& to) = 0;
    virtual HRESULT ProposeOutputType(int index, AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& requested) = 0;
    virtual HRESULT TransformSample(D_IMediaSample& from, D_IMediaSample& to) = 0; // `S_FALSE`: skip it

    // Optional hooks.
    virtual HRESULT StreamingStarts() { return S_OK; }
    virtual HRESULT StreamingStops() { return S_OK; }          // after a failure the filter keeps its state
    virtual HRESULT AdjustQuality(Quality) { return S_FALSE; } // `S_FALSE`: the notice goes upstream
    virtual HRESULT PinCheckPeer(PIN_DIRECTION, D_IPin&) { return S_OK; }
    virtual HRESULT PinTypeSet(PIN_DIRECTION, const AM_MEDIA_TYPE&) { return S_OK; }
    virtual HRESULT PinConnected(PIN_DIRECTION, D_IPin&) { return S_OK; }
    virtual HRESULT PinDisconnected(PIN_DIRECTION) { return S_OK; }

    // These pass on what arrives at the input.
    virtual HRESULT ProcessInput(D_IMediaSample& sample);
    virtual HRESULT InputEnded() { return output->PushEndOfStream(); }
    virtual HRESULT FlushBegins() { return output->PushBeginFlush(); }
    virtual HRESULT FlushEnds() { return output->PushEndFlush(); }
    virtual HRESULT SegmentBegins(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
        return output->PushNewSegment(start, stop, rate);
    }

    bool IsFullyConnected() const { return input->IsConnected() && output->IsConnected(); }

    D_CCritSec receiveLock;

protected:
    // Gets an empty output sample and gives it the times and flags of the received one.
    HRESULT PrepareOutputSample(D_IMediaSample& received, Ref<D_IMediaSample>& made);

    std::unique_ptr<D_CTransformInputPin> input;
    std::unique_ptr<D_CTransformOutputPin> output;
    std::atomic<bool> sampleSkipped = false; // the last input sample produced no output

private:
    HRESULT EnterPause();

    bool endOfStreamDelivered = false;
    std::atomic<bool> qualityChangeTold = false; // reported since the last pause
};

} // namespace ReRuv
