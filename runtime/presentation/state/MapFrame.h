// Which map is shown, and which part of it: all that pictures know of the map.
#pragma once

#include <cstdint>

namespace Tarnel {

struct MapFrame {
    int32_t mapId = -1;            // -1: no map
    int32_t width = 0, height = 0; // tiles
    uint8_t loopX = 0, loopY = 0;
    int32_t viewX = 0, viewY = 0; // upper left corner of the view, quarter pixels
};

} // namespace Tarnel
