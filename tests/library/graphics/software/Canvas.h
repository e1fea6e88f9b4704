// An image with the state that draws into it; at first all of it, without blending.
#pragma once

#include "library/graphics/software/SoftwareDraw.h"

struct Canvas : ReRuv::SoftwareImage {
    ReRuv::SoftwareDrawState state;

    Canvas(const ReRuv::SoftwareImage& image) : SoftwareImage(image), state{.area = {0, 0, width, height}} {}
    operator ReRuv::SoftwareTarget() { return {*this, state}; }
};
