// How what is drawn is combined with what is there.
#pragma once

namespace ReRuv {

enum DrawBlendMode {
    BlendNone = 0,
    BlendAlpha = 1,
    BlendAdd = 2,
    BlendSubtract = 3,
    BlendMultiply = 4,
    BlendInverseAlpha = 10,     // alpha blend of the colour's complement
    BlendWeightedMultiply = 11, // multiply, as much as the parameter says
    BlendCopy = 14,             // colour and alpha, transparency ignored
};

} // namespace ReRuv
