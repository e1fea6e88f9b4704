// The arguments of a filter call, converted to the types that the filters need. A missing argument is 0.
#pragma once

#include "library/core/Math.h"
#include "library/graphics/ScreenColor.h"
#include "library/image/filter/FilterTypes.h"

#include <span>

namespace ReRuv {

// Keeps only a view of the values, so the caller's array must outlive this object.
class FilterArguments {
public:
    explicit FilterArguments(std::span<const double> values) : values(values) {}
    double Number(size_t i) const { return i < values.size() ? values[i] : 0; }
    int Int(size_t i) const { return TruncateToInt(Number(i)); }
    // Goes through Int, so a fraction in the argument is lost.
    float Float(size_t i) const { return float(Int(i)); }
    float Percent(size_t i) const { return Float(i) * 100 / 255; } // for an argument of -255 to 255
    ColorLevels Color(size_t color, size_t alpha) const {
        // Converting to 64 bits first lets a negative colour wrap: -1 becomes 0xFFFFFFFF.
        ColorLevels levels = SplitScreenColorValue(uint32_t(int64_t(Number(color))));
        levels.alpha = Int(alpha);
        return levels;
    }
    ColorLevels Levels(size_t first) const {
        // Keeps the low 8 bits and doesn't clamp: 256 becomes 0 and -1 becomes 255.
        return {Int(first) & 255, Int(first + 1) & 255, Int(first + 2) & 255, Int(first + 3) & 255};
    }

private:
    std::span<const double> values;
};

// Rounds up to a supported factor: 3 gives 4, and 5 or more gives 8.
constexpr int DownScaleFactor(int divisor) { return divisor <= 2 ? 2 : divisor <= 4 ? 4 : 8; }

constexpr GraphFilterType PlainFormOf(GraphFilterType type) {
    using enum GraphFilterType;
    // Premultiplied types must follow the order of the plain ones from BrightClip on, as only the
    // offset is changed.
    return type < FirstPremultiplied ? type
                                     : GraphFilterType(int(type) - int(FirstPremultiplied) + int(BrightClip));
}

} // namespace ReRuv
