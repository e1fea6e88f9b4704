// An image and the settings for drawing into it: at first the whole area, without blending.
#pragma once

#include "library/graphics/software/SoftwareDraw.h"

struct Canvas : ReRuv::SoftwareImage {
    ReRuv::SoftwareDrawState state;

    Canvas(const ReRuv::SoftwareImage& image) : SoftwareImage(image), state{.area = {0, 0, width, height}} {}
    operator ReRuv::SoftwareTarget() { return {*this, state}; }
};
