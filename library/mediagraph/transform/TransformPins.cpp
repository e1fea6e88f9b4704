/*
 * Connects the two pins of a transform filter to the filter's virtual hooks, so that a derived
 * filter can change the behaviour without pin classes of its own. Samples and the end of the
 * stream enter at the input pin under the receive lock, flushes under the pin lock, and the
 * filter's hooks pass them on to the output pin. When types are agreed, each pin consults the
 * other one's connection, and the output offers and accepts nothing until the input is connected.
 */
#include "library/mediagraph/transform/TransformFilter.h"

namespace ReRuv {

D_CTransformInputPin::D_CTransformInputPin(D_CTransformFilter& owner, std::string_view pinName)
    : D_CBaseInputPin(owner, pinName), transform(owner) {}

HRESULT D_CTransformInputPin::ValidatePeer(D_IPin& other) {
    const HRESULT result = transform.PinCheckPeer(PINDIR_INPUT, other);
    return Failed(result) ? result : D_CBaseInputPin::ValidatePeer(other);
}

HRESULT D_CTransformInputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    const HRESULT result = transform.AcceptsInput(type);
    // The input can be connected again while the output still has its connection. A new input type
    // must then also be convertible to the type already agreed on there.
    if (result != S_OK || !transform.Output().IsConnected()) return result;
    return transform.AcceptsConversion(type, transform.Output().ConnectionType());
}

HRESULT D_CTransformInputPin::ApplyMediaType(const AM_MEDIA_TYPE& type) {
    const HRESULT result = D_CBaseInputPin::ApplyMediaType(type);
    return Failed(result) ? result : transform.PinTypeSet(PINDIR_INPUT, type);
}

HRESULT D_CTransformInputPin::FinishConnection(D_IPin& other) {
    const HRESULT result = transform.PinConnected(PINDIR_INPUT, other);
    // Other success codes of the hook, such as `S_FALSE`, become `S_OK` here. Unlike the output
    // pin, this one doesn't call the base class.
    return Failed(result) ? result : S_OK;
}

HRESULT D_CTransformInputPin::ReleaseConnection() {
    // The hook's result is ignored, so a filter can't prevent a disconnection.
    transform.PinDisconnected(PINDIR_INPUT);
    return D_CBaseInputPin::ReleaseConnection();
}

HRESULT D_CTransformInputPin::CheckReceiveState() {
    if (!transform.Output().IsConnected()) return VFW_E_NOT_CONNECTED;
    // `S_FALSE` is a success code, so `EndOfStream` drops its notice during a flush without
    // reporting an error.
    return flushing ? S_FALSE : D_CBaseInputPin::CheckReceiveState();
}

HRESULT D_CTransformInputPin::Receive(D_IMediaSample& sample) {
    // Held until `ProcessInput` returns, so that samples and the end of the stream pass through
    // the filter one at a time.
    const ScopedCritSec guard(transform.receiveLock);
    const HRESULT result = D_CBaseInputPin::Receive(sample);
    return result == S_OK ? transform.ProcessInput(sample) : result;
}

HRESULT D_CTransformInputPin::EndOfStream() {
    const ScopedCritSec guard(transform.receiveLock);
    const HRESULT result = CheckReceiveState();
    return result == S_OK ? transform.InputEnded() : result;
}

HRESULT D_CTransformInputPin::BeginFlush() {
    // Takes the pin lock and not the receive lock: a `Receive` in progress may be blocked
    // downstream until this very flush releases it. The base class is told first, so that this pin
    // is flushing before the next filter is.
    const ScopedCritSec guard(pinLock);
    if (!transform.IsFullyConnected()) return VFW_E_NOT_CONNECTED;
    D_CBaseInputPin::BeginFlush();
    return transform.FlushBegins();
}

HRESULT D_CTransformInputPin::EndFlush() {
    const ScopedCritSec guard(pinLock);
    if (!transform.IsFullyConnected()) return VFW_E_NOT_CONNECTED;
    // The reverse order of `BeginFlush`: the next filter leaves its flush before this pin does. If
    // that fails, the base class isn't told that the flush has ended.
    const HRESULT result = transform.FlushEnds();
    return Failed(result) ? result : D_CBaseInputPin::EndFlush();
}

HRESULT D_CTransformInputPin::NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
    D_CBaseInputPin::NewSegment(start, stop, rate);
    return transform.SegmentBegins(start, stop, rate);
}

D_CTransformOutputPin::D_CTransformOutputPin(D_CTransformFilter& owner, std::string_view pinName)
    : D_CBaseOutputPin(owner, pinName), transform(owner) {}

HRESULT D_CTransformOutputPin::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (!D_CPosPassThru::Serves(id)) return D_CBaseOutputPin::NonDelegatingQueryInterface(id, out);
    // Queries can come from several threads. A second assignment would destroy the object to which
    // earlier callers already have interface pointers.
    std::call_once(seekingMade, [&] { seeking = CreateSeekingPassThru(this, false, transform.Input()); });
    return seeking->NonDelegatingQueryInterface(id, out);
}

HRESULT D_CTransformOutputPin::ProposeMediaType(int index, AM_MEDIA_TYPE& type) {
    return transform.Input().IsConnected() ? transform.ProposeOutputType(index, type) : VFW_S_NO_MORE_ITEMS;
}

HRESULT D_CTransformOutputPin::ValidatePeer(D_IPin& other) {
    if (!transform.Input().IsConnected()) return E_UNEXPECTED;
    const HRESULT result = transform.PinCheckPeer(PINDIR_OUTPUT, other);
    return Failed(result) ? result : D_CBaseOutputPin::ValidatePeer(other);
}

HRESULT D_CTransformOutputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    if (!transform.Input().IsConnected()) return E_INVALIDARG;
    return transform.AcceptsConversion(transform.Input().ConnectionType(), type);
}

HRESULT D_CTransformOutputPin::ApplyMediaType(const AM_MEDIA_TYPE& type) {
    const HRESULT result = D_CBaseOutputPin::ApplyMediaType(type);
    return Failed(result) ? result : transform.PinTypeSet(PINDIR_OUTPUT, type);
}

HRESULT D_CTransformOutputPin::FinishConnection(D_IPin& other) {
    const HRESULT result = transform.PinConnected(PINDIR_OUTPUT, other);
    return Failed(result) ? result : D_CBaseOutputPin::FinishConnection(other);
}

HRESULT D_CTransformOutputPin::ReleaseConnection() {
    transform.PinDisconnected(PINDIR_OUTPUT);
    return D_CBaseOutputPin::ReleaseConnection();
}

HRESULT D_CTransformOutputPin::ChooseBufferSize(D_IMemAllocator& candidate, ALLOCATOR_PROPERTIES& requested) {
    return transform.ChooseOutputBuffers(candidate, requested);
}

HRESULT D_CTransformOutputPin::Notify(D_IBaseFilter&, Quality quality) {
    const HRESULT result = transform.AdjustQuality(quality);
    // The default hook returns `S_FALSE`, so a filter that doesn't override it sends notices
    // upstream. Other results, failures included, end here.
    return result == S_FALSE ? transform.Input().ForwardQualityNotice(quality) : result;
}

} // namespace ReRuv
