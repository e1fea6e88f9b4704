// The interfaces of the graph manager for its users and its filters. `CreateFilterGraph` in FilterGraph.h
// makes one.
#pragma once

#include "library/mediagraph/interfaces/Filters.h"

namespace ReRuv {

struct D_IFilterGraph : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IFilterGraph";
    virtual HRESULT AddFilter(D_IBaseFilter& filter, std::string_view name) = 0;
    virtual std::vector<Ref<D_IBaseFilter>> EnumFilters() = 0;
    virtual HRESULT Disconnect(D_IPin& pin) = 0; // this side only
    virtual HRESULT Reconnect(D_IPin& pin) = 0;  // to the same peer, with a new type and allocator
};

struct D_IGraphBuilder : D_IFilterGraph {
    static constexpr InterfaceId Id = "IGraphBuilder";
    virtual HRESULT Connect(D_IPin& output, D_IPin& input) = 0;
    // Connects the pin with renderers. Uses filters that were added where they fit, else new ones.
    virtual HRESULT Render(D_IPin& output) = 0;
    virtual HRESULT RenderFile(std::string_view path) = 0;
};

struct D_IFilterGraph2 : D_IGraphBuilder {
    static constexpr InterfaceId Id = "IFilterGraph2";
    virtual HRESULT ReconnectEx(D_IPin& pin, const AM_MEDIA_TYPE* type) = 0;
};

struct D_IMediaControl : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMediaControl";
    virtual HRESULT Run() = 0; // continues after a pause
    virtual HRESULT Pause() = 0;
    virtual HRESULT Stop() = 0;
    virtual HRESULT GetState(uint32_t milliseconds, FILTER_STATE& state) = 0;
};

enum EventCode {
    EC_NONE = 0,
    EC_COMPLETE = 1,
    EC_ERRORABORT = 3,
    EC_QUALITY_CHANGE,
    EC_WINDOW_DESTROYED = 0x15
};

struct D_IMediaEventSink : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMediaEventSink";
    virtual HRESULT Notify(EventCode code, HRESULT status, D_IBaseFilter* sender) = 0; // from any thread
};

struct D_IMediaEvent : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMediaEvent";
    // Returns `EC_COMPLETE` when every renderer has finished, `EC_ERRORABORT` after an error, or `EC_NONE`
    // when the time runs out.
    virtual EventCode WaitForCompletion(uint32_t milliseconds) = 0;
};

} // namespace ReRuv
