/*
 * Answers questions about pixel formats from a table indexed by the value of the enum, and derives
 * the size of a surface from its texture and level. A new format must enter the enum and the table
 * at the same place, or the rows after it describe the wrong formats.
 */
#include "platform/gpu/DeviceResources.h"

#include <algorithm>

namespace Platform {
namespace {

struct FormatFacts {
    std::string_view name;
    int bytes = 0;
    bool alpha = false;
};

// In the order of `PixelFormat`.
constexpr FormatFacts Facts[] = {
    {"UNKNOWN"},
    {"X8R8G8B8", 4},
    {"A8R8G8B8", 4, true},
    {"R5G6B5", 2},
    {"X1R5G5B5", 2},
    {"A1R5G5B5", 2, true},
    {"A4R4G4B4", 2, true},
    {"X4R4G4B4", 2},
    {"R3G3B2", 1},
    {"A8R3G3B2", 2, true},
    {"R8G8B8", 3},
    {"X8B8G8R8", 4},
    {"A8B8G8R8", 4, true},
    {"A2R10G10B10", 4, true},
    {"A2B10G10R10", 4, true},
    {"V8U8", 2},
    {"R8", 1},
    {"L8", 1},
    {"A8L8", 2, true},
    {"L16", 2},
    {"G16R16", 4},
    {"A16B16G16R16", 8, true},
    {"R16F", 2},
    {"G16R16F", 4},
    {"A16B16G16R16F", 8, true},
    {"R32F", 4},
    {"G32R32F", 8},
    {"A32B32G32R32F", 16, true},
    {"DXT1", 8, true},
    {"DXT2", 16, true},
    {"DXT3", 16, true},
    {"DXT4", 16, true},
    {"DXT5", 16, true},
    {"D16", 2},
    {"D24X8", 4},
    {"D32", 4},
};
// Notices a missing or extra row while D32 is the last format, but not two rows that have changed
// places.
static_assert(std::size(Facts) == size_t(PixelFormat::D32) + 1);

} // namespace

bool HasAlpha(PixelFormat format) { return Facts[size_t(format)].alpha; }
int BytesPerUnit(PixelFormat format) { return Facts[size_t(format)].bytes; }
std::string_view FormatName(PixelFormat format) { return Facts[size_t(format)].name; }

// A width of 20 is 20 >> 3 = 2 at level 3; at level 5 the shift gives 0, which is raised to 1.
int Surface::Width() const { return texture ? std::max(texture->description.width >> level, 1) : 0; }
int Surface::Height() const { return texture ? std::max(texture->description.height >> level, 1) : 0; }

} // namespace Platform
