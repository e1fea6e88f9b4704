// Names of images may ask for a part of the image: "<CUT/X10-50/Y0-20>Enemy/Dragon.png".
#pragma once

#include <optional>
#include <string>

namespace Tarnel {

struct ImageCut {
    int left = 0, top = 0, width = 0, height = 0; // as asked for: may lie outside of the image
};

std::optional<ImageCut> TakeImageCut(std::string& name); // removes the cut from the name, if any

} // namespace Tarnel
