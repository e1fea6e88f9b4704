// Plain vectors and matrices of the draw settings. Row vectors stand on the left: v x M; the fourth row
// moves.
#pragma once

namespace ReRuv {

struct Vec3F {
    float x = 0, y = 0, z = 0;
};
struct Vec3D {
    double x = 0, y = 0, z = 0;
};

struct Mat4F {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
};
struct Mat4D {
    double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
};

} // namespace ReRuv
