// The filters of a graph and their connections. It has no lock.
#pragma once

#include "library/mediagraph/interfaces/Graph.h"
#include "library/mediagraph/source/DecodedStreams.h"

#include <deque>

namespace ReRuv {

class GraphWiring {
public:
    GraphWiring(D_IFilterGraph& owner, PictureForm form) : graph(owner), pictureForm(form) {}

    HRESULT Add(D_IBaseFilter& filter, std::string_view name);
    void RemoveAll(); // they must be stopped

    HRESULT Connect(D_IPin& output, D_IPin& input);
    HRESULT Reconnect(D_IPin& pin, const AM_MEDIA_TYPE* type); // done after a connection in progress
    HRESULT Render(D_IPin& output);
    HRESULT RenderFile(std::string_view path);

    const std::vector<Ref<D_IBaseFilter>>& Filters() const { return filters; } // in the order of `Add`
    std::vector<Ref<D_IBaseFilter>> DownstreamFirst() const;
    std::vector<Ref<D_IBaseFilter>> Renderers() const; // all filters without an output

private:
    struct Connection {
        Ref<D_IPin> output, input;
        std::optional<AM_MEDIA_TYPE> type;
    };

    void Remove(Ref<D_IBaseFilter> filter);
    HRESULT MakePendingConnections();
    bool RenderThrough(D_IPin& output, D_IBaseFilter& filter);
    bool RenderOutputs(D_IBaseFilter& filter);

    D_IFilterGraph& graph;
    const PictureForm pictureForm;
    std::vector<Ref<D_IBaseFilter>> filters;
    std::deque<Connection> pending; // the first is being made
};

} // namespace ReRuv
