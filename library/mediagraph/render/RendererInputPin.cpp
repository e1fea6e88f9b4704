/*
 * Connects the upstream filter with the renderer: each call on the pin is passed to the matching
 * renderer method, together with the base pin's own work. Samples go through `Receive` to
 * `HandleSample`, and a failure there is reported to the graph. Where both locks are needed, the
 * pin lock is taken before the renderer lock, and new code has to keep this order.
 */
#include "library/mediagraph/render/BaseRenderer.h"

namespace ReRuv {

D_CRendererInputPin::D_CRendererInputPin(D_CBaseRenderer& owner)
    : D_CBaseInputPin(owner, "Renderer pin"), renderer(owner) {}

HRESULT D_CRendererInputPin::Activate() { return renderer.InputActive(); }

HRESULT D_CRendererInputPin::Deactivate() {
    // Clears what an earlier run left behind, so that the next activation starts without an old
    // error or flush.
    runtimeError = flushing = false;
    return renderer.InputInactive();
}

HRESULT D_CRendererInputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    return renderer.TestInputType(type);
}

HRESULT D_CRendererInputPin::ApplyMediaType(const AM_MEDIA_TYPE& type) {
    const HRESULT result = D_CBaseInputPin::ApplyMediaType(type);
    return Failed(result) ? result : renderer.InputMediaTypeSet(type);
}

HRESULT D_CRendererInputPin::FinishConnection(D_IPin& other) {
    const HRESULT result = renderer.InputConnected(other);
    // Any success code becomes plain `S_OK` for the caller.
    return Failed(result) ? result : S_OK;
}

HRESULT D_CRendererInputPin::ReleaseConnection() {
    const HRESULT result = renderer.InputDisconnected();
    return Failed(result) ? result : D_CBaseInputPin::ReleaseConnection();
}

HRESULT D_CRendererInputPin::Receive(D_IMediaSample& sample) {
    const HRESULT result = renderer.HandleSample(sample);
    // Dropped samples don't get here, because `HandleSample` returns `S_OK` for them.
    if (Failed(result)) ReportFailure(result);
    return result;
}

// Reports a failure only once, and not when a stop or a flush has caused it.
void D_CRendererInputPin::ReportFailure(HRESULT failure) {
    const ScopedCritSec guard(pinLock);
    if (CheckReceiveState() != S_OK) return;
    renderer.NotifyEvent(EC_ERRORABORT, failure);
    const ScopedCritSec rendererGuard(renderer.rendererLock);
    // After a failure no regular end of the stream may follow, so it is announced here unless that
    // has already happened.
    if (!renderer.endOfStreamDelivered) renderer.NotifyEndOfStream();
    runtimeError = true;
}

HRESULT D_CRendererInputPin::EndOfStream() {
    const ScopedCritSec guard(pinLock), rendererGuard(renderer.rendererLock);
    if (const HRESULT result = CheckReceiveState(); result != S_OK) return result;
    const HRESULT result = renderer.InputEndOfStream();
    return Failed(result) ? result : S_OK;
}

HRESULT D_CRendererInputPin::BeginFlush() {
    const ScopedCritSec guard(pinLock);
    {
        const ScopedCritSec rendererGuard(renderer.rendererLock);
        D_CBaseInputPin::BeginFlush();
        renderer.InputBeginFlush();
    }
    // Called after the renderer lock is released, but still under the pin lock.
    return renderer.ClearEndOfStream();
}

HRESULT D_CRendererInputPin::EndFlush() {
    const ScopedCritSec guard(pinLock), rendererGuard(renderer.rendererLock);
    const HRESULT result = renderer.InputEndFlush();
    // The renderer ends its flush first. If that fails, the base pin's `EndFlush` is not called.
    return Failed(result) ? result : D_CBaseInputPin::EndFlush();
}

} // namespace ReRuv
