// A graph is made of filters whose pins are connected, each output pin to one input pin. All of them stop,
// pause and run together. Paused filters pass on data until each renderer holds a sample.
#pragma once

#include "library/mediagraph/interfaces/MediaType.h"
#include "platform/system/Waitables.h"

#include <span>
#include <string>

namespace ReRuv {

struct D_IBaseFilter;
struct D_IFilterGraph;
struct D_IPin;

using EventHandle = Platform::WaitableEvent;

struct D_IReferenceClock : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IReferenceClock";
    using Cookie = uint64_t; // never 0
    virtual REFERENCE_TIME GetTime() = 0;
    // Sets `event` when the clock reaches the sum of the two times. The event must live until then, or until
    // `Unadvise`.
    virtual HRESULT AdviseTime(REFERENCE_TIME base, REFERENCE_TIME streamTime, EventHandle& event,
                               Cookie& cookie) = 0;
    virtual void Unadvise(Cookie cookie) = 0;
};

// Enumerates a list that may change meanwhile. `Next` returns `S_FALSE` when it can't fill all of `items`.
// `fetched` may be null for a single item.
template <class Item, class Self>
struct D_IEnumerator : virtual D_IUnknown {
    virtual HRESULT Next(std::span<Item> items, uint32_t* fetched) = 0;
    virtual HRESULT Skip(uint32_t count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(Ref<Self>& copy) = 0;

    bool NextOne(Item& item) { return Next({&item, 1}, nullptr) == S_OK; }
};
struct D_IEnumPins : D_IEnumerator<Ref<D_IPin>, D_IEnumPins> {
    static constexpr InterfaceId Id = "IEnumPins";
};
struct D_IEnumMediaTypes : D_IEnumerator<AM_MEDIA_TYPE, D_IEnumMediaTypes> {
    static constexpr InterfaceId Id = "IEnumMediaTypes";
};

enum PIN_DIRECTION { PINDIR_INPUT, PINDIR_OUTPUT };

struct PIN_INFO {
    Ref<D_IBaseFilter> filter;
    PIN_DIRECTION direction;
    std::string name;
};

struct D_IPin : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IPin";
    // If `type` is null or partial, the two pins negotiate it.
    virtual HRESULT Connect(D_IPin& receiver, const AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT ReceiveConnection(D_IPin& connector, const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT Disconnect() = 0; // this side only
    virtual Ref<D_IPin> ConnectedTo() = 0;
    virtual HRESULT ConnectionMediaType(AM_MEDIA_TYPE& type) = 0;
    virtual PIN_INFO QueryPinInfo() = 0;
    virtual PIN_DIRECTION QueryDirection() = 0;
    virtual std::string QueryId() = 0;
    virtual HRESULT QueryAccept(const AM_MEDIA_TYPE& type) = 0;
    virtual HRESULT EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) = 0; // the types that the pin prefers
    virtual HRESULT QueryInternalConnections(std::vector<Ref<D_IPin>>& pins) = 0;

    // Notices that travel downstream with the samples. During a flush all data is discarded.
    virtual HRESULT EndOfStream() = 0;
    virtual HRESULT BeginFlush() = 0;
    virtual HRESULT EndFlush() = 0;
    virtual HRESULT NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) = 0;
};

enum FILTER_STATE { State_Stopped, State_Paused, State_Running };

struct D_IPersist : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IPersist";
    virtual GUID GetClassID() = 0;
};

struct D_IMediaFilter : D_IPersist {
    static constexpr InterfaceId Id = "IMediaFilter";
    virtual HRESULT Stop() = 0;
    virtual HRESULT Pause() = 0;                   // `S_FALSE`: paused, but still without data
    virtual HRESULT Run(REFERENCE_TIME start) = 0; // clock time at which sample times begin
    virtual HRESULT GetState(uint32_t milliseconds, FILTER_STATE& state) = 0; // waits for the first data
    virtual HRESULT SetSyncSource(Ref<D_IReferenceClock> clock) = 0;          // null: as fast as possible
    virtual Ref<D_IReferenceClock> GetSyncSource() = 0;
};

struct FILTER_INFO {
    std::string name;
    D_IFilterGraph* graph; // valid while the filter is in the graph
};

struct D_IBaseFilter : D_IMediaFilter {
    static constexpr InterfaceId Id = "IBaseFilter";
    virtual Ref<D_IEnumPins> EnumPins() = 0;
    virtual HRESULT FindPin(std::string_view id, Ref<D_IPin>& pin) = 0;
    virtual FILTER_INFO QueryFilterInfo() = 0;
    virtual HRESULT JoinFilterGraph(D_IFilterGraph* graph, std::string_view name) = 0; // null: leave it
    virtual HRESULT QueryVendorInfo(std::string& vendor) = 0;
};

// A renderer's report to the filters upstream about how well it keeps up.
struct Quality {
    enum Type { Famine, Flood } type = Famine;
    int32_t proportion = 1000; // wanted share of the data, in thousandths
    REFERENCE_TIME late = 0, timeStamp = 0;
};

struct D_IQualityControl : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IQualityControl";
    virtual HRESULT Notify(D_IBaseFilter& sender, Quality quality) = 0;
    virtual HRESULT SetSink(D_IQualityControl* sink) = 0; // gets the notices in place of the upstream pin
};

// Statistics of a video renderer since it last began to run. Times are in milliseconds.
struct D_IQualProp : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IQualProp";
    virtual int32_t get_FramesDroppedInRenderer() = 0;
    virtual int32_t get_FramesDrawn() = 0;
    virtual int32_t get_AvgFrameRate() = 0; // frames in 100 seconds
    virtual int32_t get_Jitter() = 0;       // standard deviation of the time between frames
    virtual int32_t get_AvgSyncOffset() = 0;
    virtual int32_t get_DevSyncOffset() = 0;
};

struct D_IBasicAudio : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IBasicAudio";
    static constexpr int Silence = -10000;
    virtual HRESULT put_Volume(int volume) = 0; // `Silence` to 0, in hundredths of a decibel
};

} // namespace ReRuv
