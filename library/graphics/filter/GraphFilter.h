// Filters that change the pixels of graphs: blur, colours, levels, and blends of two graphs. When the back
// end has shaders, they do the work and can also filter shadow maps. Without shaders, filters run on copies
// in memory.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/image/filter/FilterTypes.h"

#include <array>
#include <optional>
#include <span>

namespace ReRuv {

// One filter run. A target of -2 is the screen. Parts outside of the source or the target are ignored. The
// run returns -1 for handles that are gone, an empty rectangle or an unknown type.
struct GraphFilterWork {
    int source = -1, target = -1;
    IntRect rect; // the part of the source to filter
    int x = 0, y = 0;
    int type = 0;
    std::span<const double> arguments;

    // For filters with two sources.
    bool blend = false;
    int blendGraph = -1;
    int blendRatio = 0; // 0 to 255
    // For shaders, the part of the blend graph to use. By default the whole blend graph is stretched over
    // `rect`; with `blendAt` it is read pixel by pixel from there on; with both, the part between them is
    // stretched. Software always reads the blend graph at the same place as the source.
    std::optional<IntPoint> blendAt, blendEnd;
};
int GraphFilterDispatch(const GraphFilterWork& work);

int ApplyGraphFilterList(int source, int target, GraphFilterType type, std::span<const double> arguments);

// Filters a whole graph in place:  ApplyGraphFilter(graph, GraphFilterType::Gauss, 16, 1400)
template <class... Arguments>
int ApplyGraphFilter(int graph, GraphFilterType type, Arguments... arguments) {
    return ApplyGraphFilterList(graph, graph, type,
                                std::array<double, sizeof...(arguments)>{double(arguments)...});
}
// Filters a whole graph into another one.
template <class... Arguments>
int ApplyGraphFilterToGraph(int source, int target, GraphFilterType type, Arguments... arguments) {
    return ApplyGraphFilterList(source, target, type,
                                std::array<double, sizeof...(arguments)>{double(arguments)...});
}
template <class... Arguments>
int ApplyGraphFilterRect(int source, int target, const IntRect& rect, int x, int y, GraphFilterType type,
                         Arguments... arguments) {
    const std::array<double, sizeof...(arguments)> list{double(arguments)...};
    return GraphFilterDispatch({.source = source,
                                .target = target,
                                .rect = rect,
                                .x = x,
                                .y = y,
                                .type = int(type),
                                .arguments = list});
}

} // namespace ReRuv
