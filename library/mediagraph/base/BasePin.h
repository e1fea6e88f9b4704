// The base class of all pins. It connects two pins and lets them agree on a media type. A pin is a part of
// its filter, and a reference to the pin counts as one to the filter.
#pragma once

#include "library/mediagraph/base/BaseFilter.h"

namespace ReRuv {

class D_CBasePin : public D_CUnknown, public D_IPin, public D_IQualityControl {
public:
    D_CBasePin(D_CBaseFilter& owner, std::string_view pinName, PIN_DIRECTION pinDirection)
        : filter(owner), pinLock(owner.filterLock), name(pinName), direction(pinDirection) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    uint32_t NonDelegatingAddRef() override { return filter.AddRef(); }
    uint32_t NonDelegatingRelease() override { return filter.Release(); }

    // Called when the filter leaves the stopped state, returns to it, and begins to run.
    virtual HRESULT Activate() { return S_OK; }
    virtual HRESULT Deactivate();
    virtual HRESULT RunNotice(REFERENCE_TIME) { return S_OK; }

    // The types that the pin prefers, from index 0. The version changes when they do.
    virtual HRESULT ProposeMediaType(int, AM_MEDIA_TYPE&) { return E_UNEXPECTED; }
    virtual int MediaTypeVersion() { return 1; }

    // The steps of a connection, in their order. `ReleaseConnection` is also called after each attempt that
    // fails.
    virtual HRESULT ValidatePeer(D_IPin& other);
    virtual HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) = 0; // only `S_OK` accepts
    virtual HRESULT ApplyMediaType(const AM_MEDIA_TYPE& type);
    virtual HRESULT FinishConnection(D_IPin& other) = 0;
    virtual HRESULT ReleaseConnection() = 0;
    virtual HRESULT DisconnectUnlocked();

    HRESULT Connect(D_IPin& receiver, const AM_MEDIA_TYPE* type) override;
    HRESULT ReceiveConnection(D_IPin& connector, const AM_MEDIA_TYPE& type) override;
    HRESULT Disconnect() override;
    Ref<D_IPin> ConnectedTo() override { return peer; }
    HRESULT ConnectionMediaType(AM_MEDIA_TYPE& type) override;
    PIN_INFO QueryPinInfo() override { return {&filter, direction, name}; }
    PIN_DIRECTION QueryDirection() override { return direction; }
    std::string QueryId() override { return name; }
    HRESULT QueryAccept(const AM_MEDIA_TYPE& type) override;
    HRESULT EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) override;
    HRESULT QueryInternalConnections(std::vector<Ref<D_IPin>>&) override { return E_NOTIMPL; }
    HRESULT NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) override;

    HRESULT Notify(D_IBaseFilter&, Quality) override { return E_NOTIMPL; }
    HRESULT SetSink(D_IQualityControl* sink) override;

    struct Segment {
        REFERENCE_TIME start = 0, stop = INT64_MAX;
        double rate = 1;
    };
    const Segment& CurrentSegment() const { return segment; }
    bool IsConnected() const { return bool(peer); }
    const AM_MEDIA_TYPE& ConnectionType() const { return connectionType; }

    bool canReconnectWhileActive = false;
    bool triesOwnTypesFirst = false;

protected:
    D_CBaseFilter& filter;
    D_CCritSec& pinLock;
    Ref<D_IPin> peer;
    std::atomic<D_IQualityControl*> qualitySink = nullptr; // not counted
    std::atomic<bool> runtimeError = false;                // until a flush or a stop

private:
    HRESULT CheckMayConnect() const;
    HRESULT CheckPeerAndType(D_IPin& other, const AM_MEDIA_TYPE& type);
    HRESULT NegotiateConnectionType(D_IPin& receiver, const AM_MEDIA_TYPE* wanted);
    HRESULT TryEnumeratedTypes(D_IPin& receiver, const AM_MEDIA_TYPE* partial, D_IEnumMediaTypes& types);
    HRESULT TryConnectWithType(D_IPin& receiver, const AM_MEDIA_TYPE& type);

    const std::string name;
    const PIN_DIRECTION direction;
    OwnedMediaType connectionType;
    Segment segment;
};

} // namespace ReRuv
