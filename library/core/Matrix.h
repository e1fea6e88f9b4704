// Vectors and matrices of cameras, lights, models and 3-D sound, in single and double precision.
// Coordinates are left-handed. Vectors are rows and stand on the left (v × M), so a translation lies in the
// fourth row and `a * b` means "first a, then b". Projected depth runs from 0 (near) to 1 (far).
#pragma once

#include <array>
#include <optional>

namespace ReRuv {

template <class Real>
struct Mat4;

template <class Real>
struct Vec3 {
    Real x = 0, y = 0, z = 0;
    bool operator==(const Vec3&) const = default;

    Vec3 Sub(const Vec3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    Real Dot(const Vec3& other) const { return x * other.x + y * other.y + z * other.z; }
    Vec3 Cross(const Vec3& other) const {
        return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }

    // A vector too short to have a direction gives 0 and (-1, -1, -1): in single precision one whose squared
    // length is below 1e-7, in double precision only the zero vector.
    Real Length() const;
    Vec3 Normalize() const;

    Vec3 Transform(const Mat4<Real>& matrix) const;            // as a point; w is dropped, not divided by
    Vec3 TransformNoTranslate(const Mat4<Real>& matrix) const; // as a direction

    Vec3 operator+(const Vec3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vec3 operator-(const Vec3& other) const { return Sub(other); }
    Vec3 operator*(Real factor) const { return {x * factor, y * factor, z * factor}; }
};

template <class Real>
struct Vec4 {
    Real x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vec4&) const = default;

    Vec4 Transform(const Mat4<Real>& matrix) const;
};

constexpr double DefaultAspect = -1; // any negative aspect stands for that of `SetProjectionScreenSize`

template <class Real>
struct Mat4 {
    std::array<std::array<Real, 4>, 4> m{}; // [row][column]
    bool operator==(const Mat4&) const = default;

    static constexpr Mat4 Identity() { return {{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}}}; }

    // Nothing when the eye is at the target or `up` is parallel to the view.
    static std::optional<Mat4> LookAt(const Vec3<Real>& eye, const Vec3<Real>& target, const Vec3<Real>& up);

    // `aspect` is height ÷ width. Nothing when near and far differ by less than 1e-4 or the view is flat.
    static std::optional<Mat4> Ortho(Real viewHeight, Real nearZ, Real farZ, Real aspect = DefaultAspect);
    static std::optional<Mat4> PerspectiveFov(Real verticalAngle, Real nearZ, Real farZ,
                                              Real aspect = DefaultAspect);

    // From projected coordinates (-1 to 1, y upwards) to pixels.
    static Mat4 Viewport(Real centreX, Real centreY, Real width, Real height);

    Mat4 Multiply(const Mat4& other) const;
    Mat4 operator*(const Mat4& other) const { return Multiply(other); }
    Mat4 Transpose() const;
    std::optional<Mat4> Inverse() const; // nothing when the determinant is nearer to 0 than 1e-7
};

// A matrix whose fourth column is (0, 0, 0, 1), as shaders take it: each row holds one of the other columns.
template <class Real>
struct CompactMat4 {
    std::array<std::array<Real, 4>, 3> m{};
    bool operator==(const CompactMat4&) const = default;
};

using Vec3F = Vec3<float>;
using Vec3D = Vec3<double>;
using Vec4F = Vec4<float>;
using Vec4D = Vec4<double>;
using Mat4F = Mat4<float>;
using Mat4D = Mat4<double>;
using CompactMat4F = CompactMat4<float>;
using CompactMat4D = CompactMat4<double>;

struct PlaneD { // a·x + b·y + c·z + d = 0
    double a = 0, b = 0, c = 0, d = 0;
    bool operator==(const PlaneD&) const = default;

    // All four are -1 when the normal's squared length is below 1e-9.
    static PlaneD FromPointNormal(const Vec3D& point, const Vec3D& normal);
};

// Sets the default aspect to height ÷ width; it is 0.75 while either is 0, as at the start.
void SetProjectionScreenSize(int width, int height);

Mat4D Mat4FToMat4D(const Mat4F& matrix);
Mat4F Mat4DToMat4F(const Mat4D& matrix);
CompactMat4D Mat4DToCompactMat4D(const Mat4D& matrix);
CompactMat4F CompactMat4DToCompactMat4F(const CompactMat4D& compact);
Mat4F CompactMat4FToMat4F(const CompactMat4F& compact);

// For code that keeps its matrices in either precision.
inline Mat4F CompactMat4ToMat4F(const CompactMat4F& compact) { return CompactMat4FToMat4F(compact); }
inline Mat4F CompactMat4ToMat4F(const CompactMat4D& compact) {
    return CompactMat4FToMat4F(CompactMat4DToCompactMat4F(compact));
}

} // namespace ReRuv
