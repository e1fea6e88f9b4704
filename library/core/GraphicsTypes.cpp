/*
 * Clamps all four edges after it has straightened an inverted rectangle, so {5, 0, 20, 10} in the
 * clip {0, 0, 8, 8} gives {5, 0, 8, 8}.
 */
#include "library/core/GraphicsTypes.h"

#include <algorithm>

namespace ReRuv {

IntRect ClipRect(IntRect rect, const IntRect& clip) {
    rect.right = std::max(rect.right, rect.left);
    rect.bottom = std::max(rect.bottom, rect.top);
    const auto into = [](int value, int low, int high) {
        return value > high ? high : value < low ? low : value;
    };
    return {into(rect.left, clip.left, clip.right), into(rect.top, clip.top, clip.bottom),
            into(rect.right, clip.left, clip.right), into(rect.bottom, clip.top, clip.bottom)};
}

} // namespace ReRuv
