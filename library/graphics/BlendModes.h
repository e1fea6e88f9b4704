// How a draw is combined with the pixels of its target.
#pragma once

namespace ReRuv {

enum DrawBlendMode {
    BlendNone = 0,
    BlendAlpha = 1,
    BlendAdd = 2,
    BlendSubtract = 3,
    BlendMultiply = 4,
    BlendInverseAlpha = 10,     // alpha blend of the colour's complement
    BlendWeightedMultiply = 11, // multiply, weighted by the blend parameter
    BlendCopy = 14,             // colour and alpha, transparency ignored
};

} // namespace ReRuv
