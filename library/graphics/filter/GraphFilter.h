// Filters that change the pixels of graphs: blur, colours, levels, and blends of two graphs.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <array>
#include <span>

namespace ReRuv {

// What follows the type in a call. Colours are as GetScreenColorValue gives them, other values 0 to 255.
enum class GraphFilterType {
    Mono = 0,       // cb, cr: -255 to 255
    Gauss = 1,      // width 8, 16 or 32; strength in hundredths
    DownScale = 2,  // divisor 2, 4 or 8
    BrightClip = 3, // 2 clips what is darker, 5 what is brighter; border; fill flag, fill colour, fill alpha
    BrightnessScale = 4, // darkest, brightest
    Hsb = 5,             // 0 turns the hue, 1 sets it; hue in degrees; saturation, brightness: -255 to 255
    Invert = 6,
    Level = 7,               // input low, high; gamma in hundredths; output low, high
    TwoColor = 8,            // threshold; colour and alpha of what is darker; of the rest
    GradientMap = 9,         // graph with the colours from dark to bright; 1 reverses them
    Replacement = 10,        // red, green, blue, alpha to find; the same to put there
    PremultipliedAlpha = 11, // multiplies the colours with their alpha
    InterpolatedAlpha = 12,  // and divides them again
    YuvPlanes = 14,          // Y graph to colours; graph with U and V
    YuvPlanesWithAlpha = 16, // the same; the right half of the picture is its alpha
    Bicubic = 17,            // this and the next three need a GPU and do nothing without
    Lanczos3 = 18,
    SSAO = 19,
    FloatColorScale = 20,
    FirstPremultiplied = 21, // 21 to 28: BrightClip to Replacement for premultiplied colours
    LastPremultiplied = 28,
};

enum class GraphBlendFilterType {
    Normal = 0,
    // For red, green, blue, alpha: 0 to 3 takes that channel of the source, 4 to 7 of the other.
    ChannelMix = 1,
    Multiple = 2,
    Difference = 3,
    Add = 4,
    Screen = 5,
    Overlay = 6,
    Dodge = 7,
    Burn = 8,
    Darken = 9,
    Lighten = 10,
    SoftLight = 11,
    HardLight = 12,
    Exclusion = 13,
    NormalWithAlpha = 14,
    AddWithAlpha = 15,
    MultiplyAlphaOnly = 16,
    FirstPremultiplied = 17, // 17 to 33: the same for premultiplied colours
    LastPremultiplied = 33,
};

// One filter run. A target of -2 is the screen. What clipping takes away is no error; -1 for handles that are
// gone, an empty rectangle and an unknown type.
struct GraphFilterRun {
    int source = -1, target = -1;
    IntRect rect; // of the source
    int x = 0, y = 0;
    int type = 0;
    std::span<const double> arguments;

    // Two-source runs.
    bool blend = false;
    int blendGraph = -1; // read at the same place as the source
    int blendRatio = 0;  // 0 to 255
};
int GraphFilterDispatch(const GraphFilterRun& run);

int ApplyGraphFilterList(int source, int target, GraphFilterType type, std::span<const double> arguments);

// Filters a whole graph in place:  ApplyGraphFilter(graph, GraphFilterType::Gauss, 16, 1400)
template <class... Arguments>
int ApplyGraphFilter(int graph, GraphFilterType type, Arguments... arguments) {
    return ApplyGraphFilterList(graph, graph, type,
                                std::array<double, sizeof...(arguments)>{double(arguments)...});
}
// A whole graph into another one.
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
