// Loads graphs with explicit parameters in place of the current settings.
#pragma once

#include "library/graphics/GraphRecords.h"

#include <span>

namespace ReRuv {

struct BaseImage;

struct LoadGraphParams {
    GraphSetupParams setup; // `alphaChannel` and `keyed` are set from the image
    bool useTransparentColor = true;
    uint32_t transparentColor = 0;  // 0x00RRGGBB
    bool separateAlphaFile = false; // "face.png" takes its alpha from "face_a.png"
    // A compressed image stays compressed when the card supports its format. It can't be read back then.
    bool keepBlocks = false;
};

LoadGraphParams CurrentLoadGraphParams(); // what the loads of Graphs.h use

int CreateGraphFromMemory(const LoadGraphParams& params, std::span<const uint8_t> file);
int CreateGraphFromBaseImage(const LoadGraphParams& params, const BaseImage& image);

} // namespace ReRuv
