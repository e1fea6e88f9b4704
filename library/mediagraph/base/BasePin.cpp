#include "library/mediagraph/base/BasePin.h"

#include "library/mediagraph/base/Enumerators.h"

namespace ReRuv {
namespace {

// A failure that says more than "not this type", and is worth telling the caller.
bool IsTellingFailure(HRESULT result) {
    return Failed(result) && result != E_FAIL && result != E_INVALIDARG && result != VFW_E_TYPE_NOT_ACCEPTED;
}

} // namespace

HRESULT D_CBasePin::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (Offer<D_IPin, D_IQualityControl>(*this, id, out)) return S_OK;
    return D_CUnknown::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CBasePin::Deactivate() {
    runtimeError = false;
    return S_OK;
}

HRESULT D_CBasePin::ValidatePeer(D_IPin& other) {
    return other.QueryDirection() == direction ? VFW_E_INVALID_DIRECTION : S_OK;
}

HRESULT D_CBasePin::ApplyMediaType(const AM_MEDIA_TYPE& type) { return MediaType_Copy(connectionType, type); }

HRESULT D_CBasePin::CheckMayConnect() const {
    if (peer) return VFW_E_ALREADY_CONNECTED;
    return filter.IsStopped() || canReconnectWhileActive ? S_OK : VFW_E_NOT_STOPPED;
}

HRESULT D_CBasePin::CheckPeerAndType(D_IPin& other, const AM_MEDIA_TYPE& type) {
    if (const HRESULT result = ValidatePeer(other); Failed(result)) return result;
    const HRESULT result = AcceptsMediaType(type);
    return result == S_OK || IsTellingFailure(result) ? result : VFW_E_TYPE_NOT_ACCEPTED;
}

HRESULT D_CBasePin::Connect(D_IPin& receiver, const AM_MEDIA_TYPE* type) {
    const ScopedCritSec guard(pinLock);
    if (const HRESULT result = CheckMayConnect(); Failed(result)) return result;
    const HRESULT result = NegotiateConnectionType(receiver, type);
    if (Succeeded(result)) return S_OK;
    ReleaseConnection();
    return result;
}

HRESULT D_CBasePin::NegotiateConnectionType(D_IPin& receiver, const AM_MEDIA_TYPE* wanted) {
    if (wanted && !MediaType_IsPartial(*wanted)) return TryConnectWithType(receiver, *wanted);

    std::array<D_IPin*, 2> proposers = {&receiver, this};
    if (triesOwnTypesFirst) std::swap(proposers[0], proposers[1]);
    HRESULT failure = VFW_E_NO_ACCEPTABLE_TYPES;
    for (D_IPin* proposer : proposers) {
        Ref<D_IEnumMediaTypes> types;
        if (Failed(proposer->EnumMediaTypes(types))) continue;
        const HRESULT result = TryEnumeratedTypes(receiver, wanted, *types);
        if (Succeeded(result)) return S_OK;
        if (IsTellingFailure(result)) failure = result;
    }
    return failure;
}

HRESULT D_CBasePin::TryEnumeratedTypes(D_IPin& receiver, const AM_MEDIA_TYPE* partial,
                                       D_IEnumMediaTypes& types) {
    if (const HRESULT result = types.Reset(); Failed(result)) return result;
    std::optional<HRESULT> firstFailure;
    for (AM_MEDIA_TYPE type; types.NextOne(type);) {
        if (partial && !MediaType_MatchesPartial(type, *partial)) continue;
        const HRESULT result = TryConnectWithType(receiver, type);
        if (Succeeded(result)) return S_OK;
        if (IsTellingFailure(result) && !firstFailure) firstFailure = result;
    }
    return firstFailure.value_or(VFW_E_NO_ACCEPTABLE_TYPES);
}

HRESULT D_CBasePin::TryConnectWithType(D_IPin& receiver, const AM_MEDIA_TYPE& type) {
    HRESULT result = CheckPeerAndType(receiver, type);
    if (Succeeded(result)) {
        peer = &receiver;
        result = ApplyMediaType(type);
    }
    if (Succeeded(result)) result = receiver.ReceiveConnection(*this, type);
    if (Succeeded(result)) {
        result = FinishConnection(receiver);
        if (Succeeded(result)) return result;
        receiver.Disconnect();
    }
    ReleaseConnection();
    peer = nullptr;
    return result;
}

HRESULT D_CBasePin::ReceiveConnection(D_IPin& connector, const AM_MEDIA_TYPE& type) {
    const ScopedCritSec guard(pinLock);
    if (const HRESULT result = CheckMayConnect(); Failed(result)) return result;
    HRESULT result = CheckPeerAndType(connector, type);
    if (Succeeded(result)) {
        peer = &connector;
        result = ApplyMediaType(type);
    }
    if (Succeeded(result)) result = FinishConnection(connector);
    if (Succeeded(result)) return S_OK;
    peer = nullptr;
    ReleaseConnection();
    return result;
}

HRESULT D_CBasePin::Disconnect() {
    const ScopedCritSec guard(pinLock);
    return filter.IsStopped() ? DisconnectUnlocked() : VFW_E_NOT_STOPPED;
}

HRESULT D_CBasePin::DisconnectUnlocked() {
    if (!peer) return S_FALSE;
    if (const HRESULT result = ReleaseConnection(); Failed(result)) return result;
    peer = nullptr;
    return S_OK;
}

HRESULT D_CBasePin::ConnectionMediaType(AM_MEDIA_TYPE& type) {
    const ScopedCritSec guard(pinLock);
    if (peer) return MediaType_Copy(type, connectionType);
    MediaType_Init(type);
    return VFW_E_NOT_CONNECTED;
}

HRESULT D_CBasePin::QueryAccept(const AM_MEDIA_TYPE& type) {
    const HRESULT result = AcceptsMediaType(type);
    return Failed(result) ? S_FALSE : result;
}

HRESULT D_CBasePin::EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) {
    types = MakeSelfCounted<D_CEnumMediaTypes>(*this);
    return S_OK;
}

HRESULT D_CBasePin::NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
    segment = {start, stop, rate};
    return S_OK;
}

HRESULT D_CBasePin::SetSink(D_IQualityControl* sink) {
    qualitySink = sink;
    return S_OK;
}

} // namespace ReRuv
