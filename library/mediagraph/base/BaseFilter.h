// The base class of all filters: their state, their clock and their graph. Derived filters provide the pins.
// Connected pins are told of changes of state.
#pragma once

#include "library/mediagraph/base/FilterSetup.h"
#include "library/mediagraph/base/ObjectBase.h"
#include "library/mediagraph/interfaces/Graph.h"

namespace ReRuv {

class D_CBasePin;

class D_CBaseFilter : public D_CUnknown, public D_IBaseFilter, public D_IAMovieSetup {
public:
    explicit D_CBaseFilter(const GUID& ownClassId, D_IUnknown* outerObject = nullptr)
        : D_CUnknown(outerObject), classId(ownClassId) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;

    virtual HRESULT CurrentStreamTime(REFERENCE_TIME& time);
    virtual int PinListVersion() { return 1; } // changes when pins are added or removed
    virtual int PinCount() = 0;
    virtual D_CBasePin* PinAt(int index) = 0; // null beyond the count
    virtual const AMOVIESETUP_FILTER* SetupData() { return nullptr; }

    GUID GetClassID() override { return classId; }
    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run(REFERENCE_TIME start) override;
    HRESULT GetState(uint32_t milliseconds, FILTER_STATE& current) override;
    HRESULT SetSyncSource(Ref<D_IReferenceClock> newClock) override;
    Ref<D_IReferenceClock> GetSyncSource() override;
    Ref<D_IEnumPins> EnumPins() override;
    HRESULT FindPin(std::string_view id, Ref<D_IPin>& pin) override; // by the pins' `QueryId`
    FILTER_INFO QueryFilterInfo() override { return {name, graph}; }
    HRESULT JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) override;
    HRESULT QueryVendorInfo(std::string&) override { return E_NOTIMPL; }

    HRESULT Register() override;
    HRESULT Unregister() override;

    bool IsStopped() const { return state == State_Stopped; }
    HRESULT NotifyEvent(EventCode code, HRESULT status = S_OK); // `E_NOTIMPL` outside a graph

    D_CCritSec filterLock; // guards the state, the clock, the graph and the connections of the pins

protected:
    std::atomic<FILTER_STATE> state = State_Stopped;
    Ref<D_IReferenceClock> clock;
    std::atomic<REFERENCE_TIME> streamStart = 0; // set by the last `Run`
    D_IFilterGraph* graph = nullptr;             // not counted, because the graph holds the filter

private:
    std::vector<D_CBasePin*> ConnectedPins();

    const GUID classId;
    std::string name;
    D_IMediaEventSink* eventSink = nullptr; // belongs to the graph
};

} // namespace ReRuv
