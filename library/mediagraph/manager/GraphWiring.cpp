#include "library/mediagraph/manager/GraphWiring.h"

#include "library/mediagraph/base/Enumerators.h"
#include "library/mediagraph/render/SoundRenderer.h"
#include "library/mediagraph/source/AsyncReader.h"
#include "library/mediagraph/source/DecoderFilter.h"

#include <algorithm>

namespace ReRuv {
namespace {

void DisconnectBothSides(D_IPin& pin) {
    if (const Ref<D_IPin> peer = pin.ConnectedTo()) peer->Disconnect();
    pin.Disconnect();
}

// The number of filters downstream of this one, on the longest way to a renderer.
int Depth(D_IBaseFilter& filter) {
    int depth = 0;
    for (const Ref<D_IPin>& output : PinsOf(filter, PINDIR_OUTPUT))
        if (const Ref<D_IPin> next = output->ConnectedTo())
            depth = std::max(depth, 1 + Depth(*next->QueryPinInfo().filter));
    return depth;
}

} // namespace

HRESULT GraphWiring::Add(D_IBaseFilter& filter, std::string_view name) {
    if (filter.QueryFilterInfo().graph) return E_INVALIDARG;
    if (const HRESULT result = filter.JoinFilterGraph(&graph, name); Failed(result)) return result;
    filters.push_back(&filter);
    return S_OK;
}

void GraphWiring::Remove(Ref<D_IBaseFilter> filter) {
    filter->JoinFilterGraph(nullptr, "");
    filter->SetSyncSource(nullptr);
    for (const PIN_DIRECTION direction : {PINDIR_OUTPUT, PINDIR_INPUT})
        for (const Ref<D_IPin>& pin : PinsOf(*filter, direction)) DisconnectBothSides(*pin);
    std::erase(filters, filter);
}

void GraphWiring::RemoveAll() {
    while (!filters.empty()) Remove(filters.back());
}

HRESULT GraphWiring::Connect(D_IPin& output, D_IPin& input) {
    if (output.ConnectedTo() || input.ConnectedTo()) return VFW_E_ALREADY_CONNECTED;
    pending.push_back({&output, &input});
    const HRESULT result = MakePendingConnections();
    if (Failed(result)) DisconnectBothSides(output);
    return result;
}

HRESULT GraphWiring::Reconnect(D_IPin& pin, const AM_MEDIA_TYPE* type) {
    Connection again{&pin, pin.ConnectedTo()};
    if (!again.input) return VFW_E_NOT_CONNECTED;
    if (pin.QueryDirection() == PINDIR_INPUT) std::swap(again.output, again.input);
    if (type) again.type = *type;
    pending.push_back(std::move(again));
    return pending.size() > 1 ? S_OK : MakePendingConnections();
}

HRESULT GraphWiring::MakePendingConnections() {
    HRESULT result = S_OK;
    for (; !pending.empty(); pending.pop_front()) {
        if (Failed(result)) continue;
        const Connection& next = pending.front();
        DisconnectBothSides(*next.output);
        result = next.output->Connect(*next.input, next.type ? &*next.type : nullptr);
    }
    return result;
}

HRESULT GraphWiring::Render(D_IPin& output) {
    const Ref<D_IBaseFilter> owner = output.QueryPinInfo().filter;
    for (const Ref<D_IBaseFilter>& filter : std::vector(filters))
        if (filter != owner && RenderThrough(output, *filter)) return S_OK;

    const std::pair<Ref<D_IBaseFilter>, std::string_view> ownFilters[] = {
        {CreateDecoderFilter(pictureForm), "Decoder"}, {CreateSoundRenderer(), "Sound Renderer"}};
    for (const auto& [filter, name] : ownFilters) {
        Add(*filter, name);
        if (RenderThrough(output, *filter)) return S_OK;
        Remove(filter);
    }
    return VFW_E_CANNOT_RENDER;
}

bool GraphWiring::RenderThrough(D_IPin& output, D_IBaseFilter& filter) {
    for (const Ref<D_IPin>& input : PinsOf(filter, PINDIR_INPUT)) {
        if (Failed(Connect(output, *input))) continue;
        if (RenderOutputs(filter)) return true;
        DisconnectBothSides(output);
    }
    return false;
}

// True when the filter has no outputs, or at least one of them leads to a renderer.
bool GraphWiring::RenderOutputs(D_IBaseFilter& filter) {
    const std::vector<Ref<D_IPin>> outputs = PinsOf(filter, PINDIR_OUTPUT);
    bool isRendered = outputs.empty();
    for (const Ref<D_IPin>& output : outputs)
        isRendered |= output->ConnectedTo() || Succeeded(Render(*output));
    return isRendered;
}

HRESULT GraphWiring::RenderFile(std::string_view path) {
    const Ref<D_CAsyncReader> reader = CreateFileReader(path);
    if (!reader) return FileNotFoundError;
    Add(*reader, path);
    if (RenderOutputs(*reader)) return S_OK;
    Remove(reader);
    return VFW_E_CANNOT_RENDER;
}

std::vector<Ref<D_IBaseFilter>> GraphWiring::DownstreamFirst() const {
    std::vector<Ref<D_IBaseFilter>> sorted = filters;
    std::ranges::stable_sort(sorted, {}, [](const Ref<D_IBaseFilter>& filter) { return Depth(*filter); });
    return sorted;
}

std::vector<Ref<D_IBaseFilter>> GraphWiring::Renderers() const {
    std::vector<Ref<D_IBaseFilter>> renderers = filters;
    std::erase_if(renderers, [](const Ref<D_IBaseFilter>& filter) {
        return bool(FindPinByDirection(*filter, PINDIR_OUTPUT));
    });
    return renderers;
}

} // namespace ReRuv
