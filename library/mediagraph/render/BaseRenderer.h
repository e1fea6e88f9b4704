// The base class of renderers, the last filters of a stream. A renderer holds one sample at a time, blocks
// the streaming thread until the sample is due and then presents it. While paused it keeps the first sample.
// At the stop time of the last sample it sends `EC_COMPLETE` to the graph.
//
// The filter lock is taken before the renderer lock. The streaming thread waits without either lock, so that
// a stop or a flush can always release it.
#pragma once

#include "library/mediagraph/base/PositionPassThrough.h"
#include "library/mediagraph/base/StreamingPins.h"
#include "platform/system/Timers.h"

namespace ReRuv {

class D_CBaseRenderer;

class D_CRendererInputPin final : public D_CBaseInputPin {
public:
    explicit D_CRendererInputPin(D_CBaseRenderer& owner);

    HRESULT Activate() override;
    HRESULT Deactivate() override;
    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT ApplyMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT FinishConnection(D_IPin& other) override;
    HRESULT ReleaseConnection() override;

    std::string QueryId() override { return "In"; }
    HRESULT Receive(D_IMediaSample& sample) override;
    HRESULT EndOfStream() override;
    HRESULT BeginFlush() override;
    HRESULT EndFlush() override;

private:
    void ReportFailure(HRESULT failure);

    D_CBaseRenderer& renderer;
};

class D_CBaseRenderer : public D_CBaseFilter {
public:
    // If the end of the stream is nearer than this, it is signalled at once.
    static constexpr REFERENCE_TIME ShortestEndDelay = 50 * OneMillisecond;

    explicit D_CBaseRenderer(const GUID& ownClassId, D_IUnknown* outerObject = nullptr);
    ~D_CBaseRenderer() override;

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    int PinCount() override { return 1; }
    D_CBasePin* PinAt(int index) override { return index == 0 ? &input : nullptr; }

    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run(REFERENCE_TIME start) override;
    HRESULT GetState(uint32_t milliseconds, FILTER_STATE& current) override;

    virtual bool HasPendingSample();
    virtual Ref<D_IMediaSample> TakePendingSample(); // the sample stays pending

protected:
    friend class D_CRendererInputPin;

    // Each renderer implements these.
    virtual HRESULT TestInputType(const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT PresentSample(D_IMediaSample& sample) = 0; // called with both locks held

    // Optional hooks.
    virtual HRESULT InputMediaTypeSet(const AM_MEDIA_TYPE&) { return S_OK; }
    virtual HRESULT InputActive() { return S_OK; }
    virtual HRESULT StreamingBegins() { return S_OK; }
    virtual HRESULT StreamingEnds() { return S_OK; }
    virtual void FirstSampleArrived(D_IMediaSample&) {} // while paused
    virtual void WaitBegins() {}
    virtual void WaitEnds() {}
    virtual void ReceiveEnds() {}
    virtual void DrawBegins(D_IMediaSample&) {}
    virtual void DrawEnds(D_IMediaSample&) {}
    // `S_OK`: draw now. `S_FALSE`: draw at `start`, which the call may change. A failure drops the sample.
    virtual HRESULT DecideDrawTime(D_IMediaSample&, REFERENCE_TIME& /*start*/, REFERENCE_TIME& /*stop*/) {
        return S_FALSE;
    }

    // From the arrival of a sample to its end.
    virtual HRESULT HandleSample(D_IMediaSample& sample);
    virtual HRESULT AdmitSample(D_IMediaSample& sample); // makes it pending and resets `outsideReceive`
    virtual bool PlanSample(D_IMediaSample& sample);     // false: it is dropped
    virtual HRESULT ReadSampleTimes(D_IMediaSample& sample, REFERENCE_TIME& start, REFERENCE_TIME& stop);
    virtual HRESULT WaitUntilDue();
    virtual HRESULT DrawSample(D_IMediaSample* sample);
    virtual void DropPendingSample();
    virtual HRESULT CancelClockAdvise();
    virtual void AllowSourceWait(bool allowed); // false releases the streaming thread, now and later
    void LeaveReceive();
    void WaitForReceiveToEnd() { outsideReceive.Wait(); }

    // States.
    virtual HRESULT GetSeekingInterface(InterfaceId id, void*& out) {
        return seeking.NonDelegatingQueryInterface(id, out);
    }
    virtual HRESULT FinishStateChange(bool pendingSampleCounts);
    virtual HRESULT BeginStreaming();
    virtual HRESULT EndStreaming();
    virtual HRESULT InputConnected(D_IPin& peer);
    virtual HRESULT InputDisconnected();
    virtual HRESULT InputInactive();
    virtual HRESULT InputBeginFlush();
    virtual HRESULT InputEndFlush();
    void SetStateComplete() { stateComplete.Set(); }

    // The end of the stream.
    virtual HRESULT InputEndOfStream();
    virtual HRESULT SignalEndOfStream(); // sends `EC_COMPLETE` now, later or not at all
    virtual HRESULT ClearEndOfStream();
    HRESULT NotifyEndOfStream();
    void EndOfStreamTimerFired();
    void KillEndOfStreamTimer();

    D_CRendererInputPin input{*this};
    D_CCritSec rendererLock;            // guards all members below except the events
    Ref<D_IQualityControl> qualitySink; // until the input is disconnected
    bool streaming = false;             // running with a connected input

private:
    HRESULT CheckAndKeep(D_IMediaSample& sample);
    bool HoldWhilePaused(D_IMediaSample& sample);
    void ReopenInput(FILTER_STATE before);

    D_CRendererPosPassThru seeking{this, input};
    Ref<D_IMediaSample> pendingSample;
    D_IReferenceClock::Cookie adviseCookie = 0;
    REFERENCE_TIME lastStopTime = 0;
    bool endOfStream = false, endOfStreamDelivered = false;
    Platform::TimerId endOfStreamTimer = 0;

    EventHandle sampleDue{EventHandle::AutoReset};
    EventHandle threadRelease{EventHandle::ManualReset};
    EventHandle stateComplete{EventHandle::ManualReset};
    EventHandle outsideReceive{EventHandle::ManualReset};
};

} // namespace ReRuv
