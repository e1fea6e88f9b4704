// States, flushes and the end of the stream. RendererReceive.cpp handles the samples.
#include "library/mediagraph/render/BaseRenderer.h"

#include "library/mediagraph/base/GraphTime.h"
#include "library/mediagraph/render/PumpingWait.h"

namespace ReRuv {

D_CBaseRenderer::D_CBaseRenderer(const GUID& ownClassId, D_IUnknown* outerObject)
    : D_CBaseFilter(ownClassId, outerObject) {
    stateComplete.Set();
    outsideReceive.Set();
}

D_CBaseRenderer::~D_CBaseRenderer() {
    KillEndOfStreamTimer();
    D_CBaseRenderer::CancelClockAdvise();
}

HRESULT D_CBaseRenderer::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (D_CPosPassThru::Serves(id)) return GetSeekingInterface(id, out);
    return D_CBaseFilter::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CBaseRenderer::GetState(uint32_t milliseconds, FILTER_STATE& current) {
    const bool isComplete = WaitPumpingMessages(std::array{&stateComplete}, milliseconds) == 0;
    current = state;
    return isComplete ? S_OK : VFW_S_STATE_INTERMEDIATE;
}

HRESULT D_CBaseRenderer::Stop() {
    const ScopedCritSec guard(filterLock);
    if (state == State_Stopped) return S_OK;
    D_CBaseFilter::Stop();
    if (!input.IsConnected()) return S_OK;

    if (input.allocator) input.allocator->Decommit();
    EndStreaming();
    AllowSourceWait(false);
    ClearEndOfStream();
    CancelClockAdvise();
    WaitForReceiveToEnd();
    SetStateComplete();
    return S_OK;
}

HRESULT D_CBaseRenderer::Pause() {
    const ScopedCritSec guard(filterLock);
    const FILTER_STATE before = state;
    if (const HRESULT result = D_CBaseFilter::Pause(); Failed(result)) return result;
    if (before == State_Paused || !input.IsConnected()) return FinishStateChange(true);

    EndStreaming();
    CancelClockAdvise();
    KillEndOfStreamTimer();
    ReopenInput(before);
    return FinishStateChange(before != State_Stopped);
}

HRESULT D_CBaseRenderer::Run(REFERENCE_TIME start) {
    const ScopedCritSec guard(filterLock);
    const FILTER_STATE before = state;
    if (before == State_Running) return S_OK;
    if (!input.IsConnected()) {
        NotifyEvent(EC_COMPLETE);
        state = State_Running;
        return S_OK;
    }
    if (const HRESULT result = D_CBaseFilter::Run(start); Failed(result)) return result;
    SetStateComplete(); // only now: the pause before a start waits for data
    ReopenInput(before);
    return BeginStreaming();
}

void D_CBaseRenderer::ReopenInput(FILTER_STATE before) {
    AllowSourceWait(true);
    if (input.allocator) input.allocator->Commit();
    if (before == State_Stopped) DropPendingSample();
}

HRESULT D_CBaseRenderer::FinishStateChange(bool pendingSampleCounts) {
    const ScopedCritSec guard(rendererLock);
    if (!input.IsConnected() || endOfStream || (pendingSample && pendingSampleCounts)) {
        SetStateComplete();
        return S_OK;
    }
    stateComplete.Reset();
    return S_FALSE;
}

HRESULT D_CBaseRenderer::BeginStreaming() {
    const ScopedCritSec guard(rendererLock);
    if (streaming) return S_OK;
    streaming = true;
    StreamingBegins();
    if (!pendingSample) return SignalEndOfStream();
    if (!PlanSample(*pendingSample)) sampleDue.Set();
    return S_OK;
}

HRESULT D_CBaseRenderer::EndStreaming() {
    const ScopedCritSec guard(rendererLock);
    endOfStreamDelivered = false;
    if (std::exchange(streaming, false)) StreamingEnds();
    return S_OK;
}

HRESULT D_CBaseRenderer::InputConnected(D_IPin&) { return state == State_Running ? BeginStreaming() : S_OK; }

HRESULT D_CBaseRenderer::InputDisconnected() {
    qualitySink = nullptr;
    if (!input.IsConnected()) return S_FALSE;
    if (!IsStopped() && !input.canReconnectWhileActive) return VFW_E_NOT_STOPPED;
    ClearEndOfStream();
    DropPendingSample();
    return state == State_Running ? EndStreaming() : S_OK;
}

HRESULT D_CBaseRenderer::InputInactive() {
    seeking.ResetMediaTime();
    DropPendingSample();
    return S_OK;
}

HRESULT D_CBaseRenderer::InputBeginFlush() {
    AllowSourceWait(false);
    CancelClockAdvise();
    DropPendingSample();
    WaitForReceiveToEnd();
    if (state == State_Paused) stateComplete.Reset(); // it is without data again
    return S_OK;
}

HRESULT D_CBaseRenderer::InputEndFlush() {
    seeking.ResetMediaTime();
    AllowSourceWait(true);
    return S_OK;
}

HRESULT D_CBaseRenderer::InputEndOfStream() {
    if (IsStopped()) return S_OK;
    endOfStream = true;
    if (pendingSample) return S_OK; // the end is signalled after it has been drawn
    SetStateComplete();
    if (streaming) SignalEndOfStream();
    return S_OK;
}

HRESULT D_CBaseRenderer::SignalEndOfStream() {
    if (!endOfStream || endOfStreamDelivered || endOfStreamTimer) return S_OK;
    REFERENCE_TIME now = 0;
    if (Failed(CurrentStreamTime(now)) || lastStopTime - now < ShortestEndDelay) return NotifyEndOfStream();
    endOfStreamTimer = StartTimerAt(SystemTime() + lastStopTime - now, [this] { EndOfStreamTimerFired(); });
    return S_OK;
}

void D_CBaseRenderer::EndOfStreamTimerFired() {
    const ScopedCritSec guard(rendererLock);
    if (std::exchange(endOfStreamTimer, 0)) SignalEndOfStream();
}

HRESULT D_CBaseRenderer::NotifyEndOfStream() {
    const ScopedCritSec guard(rendererLock);
    if (!streaming) return S_OK;
    seeking.EndOfStream();
    endOfStreamDelivered = true;
    return NotifyEvent(EC_COMPLETE);
}

void D_CBaseRenderer::KillEndOfStreamTimer() {
    std::unique_lock guard(rendererLock);
    const Platform::TimerId timer = std::exchange(endOfStreamTimer, 0);
    guard.unlock(); // a running callback needs it
    Platform::KillTimer(timer);
}

HRESULT D_CBaseRenderer::ClearEndOfStream() {
    KillEndOfStreamTimer();
    const ScopedCritSec guard(rendererLock);
    endOfStream = endOfStreamDelivered = false;
    lastStopTime = 0;
    return S_OK;
}

} // namespace ReRuv
