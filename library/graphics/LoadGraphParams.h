// Loading a graph with wishes of one's own, in place of those that the settings give.
#pragma once

#include "library/graphics/GraphRecords.h"

#include <span>

namespace ReRuv {

struct BaseImage;

struct LoadGraphParams {
    GraphSetupParams setup; // alpha and key follow from the image
    bool useTransparentColor = true;
    uint32_t transparentColor = 0;  // 0x00RRGGBB
    bool separateAlphaFile = false; // "face.png" takes its alpha from "face_a.png"
    bool keepBlocks = false; // compressed ones stay so on a card that reads them, and can't be read back then
};

LoadGraphParams CurrentLoadGraphParams(); // what the loads of Graphs.h use

int CreateGraphFromMemory(const LoadGraphParams& params, std::span<const uint8_t> file);
int CreateGraphFromBaseImage(const LoadGraphParams& params, const BaseImage& image);

} // namespace ReRuv
