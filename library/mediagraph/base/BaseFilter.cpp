#include "library/mediagraph/base/BaseFilter.h"

#include "library/mediagraph/base/Enumerators.h"

namespace ReRuv {

HRESULT D_CBaseFilter::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (Offer<D_IBaseFilter, D_IMediaFilter, D_IPersist, D_IAMovieSetup>(*this, id, out)) return S_OK;
    return D_CUnknown::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CBaseFilter::CurrentStreamTime(REFERENCE_TIME& time) {
    if (!clock) return VFW_E_NO_CLOCK;
    time = clock->GetTime() - streamStart;
    return S_OK;
}

std::vector<D_CBasePin*> D_CBaseFilter::ConnectedPins() {
    std::vector<D_CBasePin*> pins;
    for (int index = 0; index < PinCount(); ++index)
        if (D_CBasePin* pin = PinAt(index); pin->IsConnected()) pins.push_back(pin);
    return pins;
}

HRESULT D_CBaseFilter::Stop() {
    const ScopedCritSec guard(filterLock);
    HRESULT firstFailure = S_OK;
    if (state != State_Stopped)
        for (D_CBasePin* pin : ConnectedPins())
            if (const HRESULT result = pin->Deactivate(); Failed(result) && Succeeded(firstFailure))
                firstFailure = result;
    state = State_Stopped;
    return firstFailure;
}

HRESULT D_CBaseFilter::Pause() {
    const ScopedCritSec guard(filterLock);
    if (state == State_Stopped)
        for (D_CBasePin* pin : ConnectedPins())
            if (const HRESULT result = pin->Activate(); Failed(result)) return result;
    state = State_Paused;
    return S_OK;
}

HRESULT D_CBaseFilter::Run(REFERENCE_TIME start) {
    const ScopedCritSec guard(filterLock);
    streamStart = start;
    if (state == State_Stopped)
        if (const HRESULT result = Pause(); Failed(result)) return result;
    if (state != State_Running)
        for (D_CBasePin* pin : ConnectedPins())
            if (const HRESULT result = pin->RunNotice(start); Failed(result)) return result;
    state = State_Running;
    return S_OK;
}

HRESULT D_CBaseFilter::GetState(uint32_t, FILTER_STATE& current) {
    current = state;
    return S_OK;
}

HRESULT D_CBaseFilter::SetSyncSource(Ref<D_IReferenceClock> newClock) {
    const ScopedCritSec guard(filterLock);
    clock = std::move(newClock);
    return S_OK;
}

Ref<D_IReferenceClock> D_CBaseFilter::GetSyncSource() {
    const ScopedCritSec guard(filterLock);
    return clock;
}

Ref<D_IEnumPins> D_CBaseFilter::EnumPins() { return MakeSelfCounted<D_CEnumPins>(*this); }

HRESULT D_CBaseFilter::FindPin(std::string_view id, Ref<D_IPin>& pin) {
    const ScopedCritSec guard(filterLock);
    pin = nullptr;
    for (int index = 0; index < PinCount() && !pin; ++index)
        if (PinAt(index)->QueryId() == id) pin = PinAt(index);
    return pin ? S_OK : VFW_E_NOT_FOUND;
}

HRESULT D_CBaseFilter::JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) {
    const ScopedCritSec guard(filterLock);
    graph = newGraph;
    eventSink = graph ? Query<D_IMediaEventSink>(*graph).Get() : nullptr;
    name = newName;
    return S_OK;
}

// This system has no list of known filters. So there is nothing to do for `Register`, and `Unregister` fails.
HRESULT D_CBaseFilter::Register() { return SetupData() ? S_OK : S_FALSE; }
HRESULT D_CBaseFilter::Unregister() { return SetupData() ? ModuleNotFoundError : S_FALSE; }

HRESULT D_CBaseFilter::NotifyEvent(EventCode code, HRESULT status) {
    return eventSink ? eventSink->Notify(code, status, this) : E_NOTIMPL;
}

} // namespace ReRuv
