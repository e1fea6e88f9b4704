// Handles a sample on the streaming thread. From `AdmitSample` to `LeaveReceive` this thread takes no lock,
// so a stop or a flush can hold the locks and wait for it to leave.
#include "library/mediagraph/render/BaseRenderer.h"

namespace ReRuv {

HRESULT D_CBaseRenderer::HandleSample(D_IMediaSample& sample) {
    // A sample that `PlanSample` turned down is no error for upstream, so the stream continues.
    if (const HRESULT result = AdmitSample(sample); Failed(result))
        return result == VFW_E_SAMPLE_REJECTED ? S_OK : result;
    if (state == State_Paused && !HoldWhilePaused(sample)) return S_OK;
    // A sample held during a pause was not planned on arrival, so it waits here until `sampleDue`
    // is set or the thread is released.
    const HRESULT waited = WaitUntilDue();
    LeaveReceive();
    if (Failed(waited)) return S_OK;

    const ScopedCritSec guard(filterLock), rendererGuard(rendererLock);
    // The state may have changed between the end of the wait and the taking of the locks. For the
    // same reason `pendingSample` may be empty by now, which `DrawSample` accepts.
    if (IsStopped()) return S_OK;
    DrawSample(pendingSample.Get());
    DropPendingSample();
    SignalEndOfStream();
    CancelClockAdvise();
    return S_OK;
}

HRESULT D_CBaseRenderer::AdmitSample(D_IMediaSample& sample) {
    const ScopedCritSec guard(filterLock);
    const HRESULT result = CheckAndKeep(sample);
    // Reset while the filter lock is still held. Otherwise a stop could slip in between and take
    // the thread for already gone.
    if (Succeeded(result)) outsideReceive.Reset();
    return result;
}

HRESULT D_CBaseRenderer::CheckAndKeep(D_IMediaSample& sample) {
    // The base version is named explicitly, because the pin's own `Receive` would call
    // `HandleSample` again without end.
    if (input.D_CBaseInputPin::Receive(sample) != S_OK) return E_FAIL;
    const AM_SAMPLE2_PROPERTIES& properties = input.SampleProperties();
    // Applied before the sample becomes pending, so that it is presented with its own format.
    if (properties.sampleFlags & AM_SAMPLE_TYPECHANGED)
        if (const HRESULT result = input.ApplyMediaType(*properties.mediaType); Failed(result)) return result;

    const ScopedCritSec guard(rendererLock);
    // Only one sample is held at a time, and none is accepted after the end of the stream. The
    // event is set so that nobody keeps waiting for the state change.
    if (pendingSample || endOfStream) {
        SetStateComplete();
        return E_UNEXPECTED;
    }
    seeking.RegisterMediaTime(sample);
    if (streaming && !PlanSample(sample)) return VFW_E_SAMPLE_REJECTED;
    lastStopTime = properties.stop;
    pendingSample = &sample;
    return S_OK;
}

// Keeps the first sample, which completes a pause. False when a stop or a flush has dropped it meanwhile.
bool D_CBaseRenderer::HoldWhilePaused(D_IMediaSample& sample) {
    // Leaves before taking the locks: a stop that holds them while waiting for this thread would
    // otherwise never finish.
    LeaveReceive();
    const ScopedCritSec guard(filterLock), rendererGuard(rendererLock);
    if (!pendingSample) return false;
    outsideReceive.Reset();
    FirstSampleArrived(sample);
    SetStateComplete();
    return true;
}

void D_CBaseRenderer::LeaveReceive() {
    ReceiveEnds();
    outsideReceive.Set();
}

bool D_CBaseRenderer::PlanSample(D_IMediaSample& sample) {
    REFERENCE_TIME start = 0, stop = 0;
    const HRESULT result = ReadSampleTimes(sample, start, stop);
    if (Failed(result)) return false;
    // `ReadSampleTimes` asks `DecideDrawTime` only if there is a clock, so a clock exists here. If
    // the clock refuses the request, the sample is dropped, since nothing would wake the thread
    // for it.
    if (result != S_OK) return Succeeded(clock->AdviseTime(streamStart, start, sampleDue, adviseCookie));
    sampleDue.Set();
    return true;
}

HRESULT D_CBaseRenderer::ReadSampleTimes(D_IMediaSample& sample, REFERENCE_TIME& start,
                                         REFERENCE_TIME& stop) {
    // A sample without times is due at once.
    if (Failed(sample.GetTime(start, stop))) return S_OK;
    if (stop < start) return VFW_E_START_TIME_AFTER_END;
    return clock ? DecideDrawTime(sample, start, stop) : S_OK;
}

HRESULT D_CBaseRenderer::WaitUntilDue() {
    WaitBegins();
    // Index 0 is `threadRelease`, so the order of the array matters.
    const bool wasSetFree = Platform::WaitForAny(std::array{&threadRelease, &sampleDue}) == 0;
    WaitEnds();
    return wasSetFree ? VFW_E_STATE_CHANGED : S_OK;
}

HRESULT D_CBaseRenderer::DrawSample(D_IMediaSample* sample) {
    if (!sample || !streaming) return S_FALSE;
    DrawBegins(*sample);
    // The result is not used, so a picture that fails doesn't end the stream.
    PresentSample(*sample);
    DrawEnds(*sample);
    return S_OK;
}

void D_CBaseRenderer::AllowSourceWait(bool allowed) { allowed ? threadRelease.Reset() : threadRelease.Set(); }

HRESULT D_CBaseRenderer::CancelClockAdvise() {
    const D_IReferenceClock::Cookie cookie = std::exchange(adviseCookie, 0);
    if (cookie) clock->Unadvise(cookie);
    // The clock may have set the event before the request was withdrawn. A leftover signal would
    // make the next sample due too early.
    sampleDue.Reset();
    return cookie ? S_OK : S_FALSE;
}

bool D_CBaseRenderer::HasPendingSample() { return bool(TakePendingSample()); }

Ref<D_IMediaSample> D_CBaseRenderer::TakePendingSample() {
    const ScopedCritSec guard(rendererLock);
    return pendingSample;
}

void D_CBaseRenderer::DropPendingSample() {
    // `HandleSample` already holds this lock when it calls here, so the lock has to allow its
    // owner to enter again.
    const ScopedCritSec guard(rendererLock);
    pendingSample = nullptr;
}

} // namespace ReRuv
