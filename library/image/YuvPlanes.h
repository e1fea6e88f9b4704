// A film frame as two planes, brightness and colour, and its conversion. Films use the limited range of
// ITU-R BT.601.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <vector>

namespace ReRuv {

inline constexpr int64_t MostMoviePixels = 4096 * 4096; // films with larger frames are refused

struct MoviePlane {
    const uint8_t* pixels = nullptr;
    int width = 0, height = 0; // in samples
    int pitch = 0;             // bytes from row to row

    const uint8_t* Row(int y) const { return pixels + int64_t(y) * pitch; }
};

// The colour comes as pairs of U and V: as many as pixels, or half as many across, down or both. A half is
// rounded up.
struct YuvPlanes {
    MoviePlane y, uv;
};

// Keeps a frame of three separate planes as `YuvPlanes`.
class YuvBuffer {
public:
    void Assign(const MoviePlane& y, const MoviePlane& u, const MoviePlane& v);
    bool IsEmpty() const { return bytes.empty(); }
    YuvPlanes Planes() const;

private:
    std::vector<uint8_t> bytes;
    int width = 0, height = 0, uvWidth = 0, uvHeight = 0;
};

// Fills an XRGB8 image that is as large as the Y plane.
void ConvertYuvToRgb(const YuvPlanes& planes, BaseImage& image);

} // namespace ReRuv
