/*
 * Builds and combines vectors, camera and projection matrices, and converts matrices between
 * precisions and layouts. Degenerate input is judged by the thresholds at the top and gives an
 * empty optional or a vector or plane of -1s instead of a division by almost nothing. Projections
 * without an aspect of their own read the shared screen size, which has no lock. Most matrix
 * results are filled element by element through `Tabulate`, and the inverse rests on `Cofactor`.
 */
#include "library/core/Matrix.h"

#include "library/core/GraphicsTypes.h"

#include <cmath>
#include <limits>
#include <type_traits>

namespace ReRuv {
namespace {

constexpr double LeastDeterminant = 1e-7;
constexpr double LeastDepthRange = 1e-4;
constexpr double LeastHalfAngleSine = 1e-4;
constexpr double LeastSquaredNormal = 1e-9;

IntSize projectionScreen;

template <class Real>
bool HasDirection(const Vec3<Real>& vector) {
    // The double limit is the smallest normal number, about 2.2e-308, so a length of 1e-160, whose
    // square is 1e-320, also counts as no direction.
    return vector.Dot(vector) >= (std::is_same_v<Real, float> ? 1e-7 : std::numeric_limits<double>::min());
}

template <class Real>
Real AspectOrDefault(Real aspect) {
    // An aspect of 0 passes through unchanged; a negative one or NaN goes on to the default.
    if (aspect >= 0) return aspect;
    const auto [width, height] = projectionScreen;
    // A screen of 1280 × 720 gives 0.5625.
    return width && height ? Real(height) / Real(width) : Real(0.75);
}

// The signed determinant of what is left without a row and a column.
template <class Real>
Real Cofactor(const Mat4<Real>& matrix, size_t row, size_t column) {
    const auto rest = [&](size_t i) {
        // The comparison steps over the left-out row: for row 1, i = 0, 1, 2 reads rows 0, 2, 3.
        // The columns below work alike.
        const std::array<Real, 4>& line = matrix.m[i + (i >= row)];
        return Vec3<Real>{line[0 + (column <= 0)], line[1 + (column <= 1)], line[2 + (column <= 2)]};
    };
    const Real minor = rest(0).Dot(rest(1).Cross(rest(2)));
    return (row + column) % 2 ? -minor : minor;
}

// A matrix of either shape whose elements come from `element(row, column)`.
template <class Matrix, class Element>
Matrix Tabulate(Element element) {
    // Filling a new matrix lets callers assign the result to one of its own sources.
    Matrix matrix;
    for (size_t row = 0; row < matrix.m.size(); ++row)
        for (size_t column = 0; column < 4; ++column) matrix.m[row][column] = element(row, column);
    return matrix;
}

} // namespace

template <class Real>
Real Vec3<Real>::Length() const {
    return HasDirection(*this) ? std::sqrt(Dot(*this)) : 0;
}

template <class Real>
Vec3<Real> Vec3<Real>::Normalize() const {
    const Real length = Length();
    // The fallback isn't of unit length, so a caller that must tell the cases apart tests the
    // vector itself, as `LookAt` does.
    return length > 0 ? Vec3{x / length, y / length, z / length} : Vec3{-1, -1, -1};
}

template <class Real>
Vec3<Real> Vec3<Real>::TransformNoTranslate(const Mat4<Real>& matrix) const {
    const auto column = [&](size_t c) { return Dot({matrix.m[0][c], matrix.m[1][c], matrix.m[2][c]}); };
    return {column(0), column(1), column(2)};
}

template <class Real>
Vec3<Real> Vec3<Real>::Transform(const Mat4<Real>& matrix) const {
    // The point counts as having w = 1, which adds the fourth row once.
    return TransformNoTranslate(matrix) + Vec3{matrix.m[3][0], matrix.m[3][1], matrix.m[3][2]};
}

template <class Real>
Vec4<Real> Vec4<Real>::Transform(const Mat4<Real>& matrix) const {
    const auto& m = matrix.m;
    const auto column = [&](size_t c) { return x * m[0][c] + y * m[1][c] + z * m[2][c] + w * m[3][c]; };
    return {column(0), column(1), column(2), column(3)};
}

template <class Real>
std::optional<Mat4<Real>> Mat4<Real>::LookAt(const Vec3<Real>& eye, const Vec3<Real>& target,
                                             const Vec3<Real>& up) {
    const Vec3<Real> view = target - eye, z = view.Normalize(), side = up.Cross(z);
    // Both tests come before `side` is used: without a view, z is only the fallback vector and
    // `side` means nothing.
    if (!HasDirection(view) || !HasDirection(side)) return std::nullopt;
    // `up` needn't be at right angles to the view, as y is derived again from z and x.
    const Vec3<Real> x = side.Normalize(), y = z.Cross(x).Normalize();
    // The axes stand in the columns, which turns world axes into camera axes, and the last row
    // moves the eye to the origin. An eye at (0, 0, -5) looking at the origin gets 5 as its last
    // z, so the origin lies at depth 5.
    return Mat4{{{{x.x, y.x, z.x, 0},
                  {x.y, y.y, z.y, 0},
                  {x.z, y.z, z.z, 0},
                  {-x.Dot(eye), -y.Dot(eye), -z.Dot(eye), 1}}}};
}

template <class Real>
std::optional<Mat4<Real>> Mat4<Real>::Ortho(Real viewHeight, Real nearZ, Real farZ, Real aspect) {
    aspect = AspectOrDefault(aspect);
    if (std::abs(farZ - nearZ) < LeastDepthRange || viewHeight == 0 || aspect == 0) return std::nullopt;
    // The width follows from the height: 480 with an aspect of 0.75 makes 640, so x is scaled by 2
    // / 640.
    return Mat4{{{{2 / (viewHeight / aspect), 0, 0, 0},
                  {0, 2 / viewHeight, 0, 0},
                  {0, 0, 1 / (farZ - nearZ), 0},
                  {0, 0, nearZ / (nearZ - farZ), 1}}}};
}

template <class Real>
std::optional<Mat4<Real>> Mat4<Real>::PerspectiveFov(Real verticalAngle, Real nearZ, Real farZ, Real aspect) {
    const Real sine = std::sin(verticalAngle / 2), depth = farZ - nearZ;
    // The sine is the divisor of the cotangent below, and it vanishes for an angle of 0 as well as
    // for a full turn.
    if (std::abs(depth) < LeastDepthRange || std::abs(sine) < LeastHalfAngleSine) return std::nullopt;
    const Real cotangent = std::cos(verticalAngle / 2) / sine;
    // The 1 in the third row copies the view depth into w for the later division. With near 1 and
    // far 101, z = 101 gives 1.01 × 101 - 1.01 = 101, and divided by w = 101 that is 1.
    return Mat4{{{{AspectOrDefault(aspect) * cotangent, 0, 0, 0},
                  {0, cotangent, 0, 0},
                  {0, 0, farZ / depth, 1},
                  {0, 0, -nearZ * farZ / depth, 0}}}};
}

template <class Real>
Mat4<Real> Mat4<Real>::Viewport(Real centreX, Real centreY, Real width, Real height) {
    // The negative height turns y downwards: with centre 240 and height 480, y = 1 lands on 0 and
    // y = -1 on 480.
    return {{{{width / 2, 0, 0, 0}, {0, -height / 2, 0, 0}, {0, 0, 1, 0}, {centreX, centreY, 0, 1}}}};
}

template <class Real>
Mat4<Real> Mat4<Real>::Multiply(const Mat4& other) const {
    return Tabulate<Mat4>([&](size_t r, size_t c) {
        return m[r][0] * other.m[0][c] + m[r][1] * other.m[1][c] + m[r][2] * other.m[2][c] +
               m[r][3] * other.m[3][c];
    });
}

template <class Real>
Mat4<Real> Mat4<Real>::Transpose() const {
    return Tabulate<Mat4>([&](size_t r, size_t c) { return m[c][r]; });
}

template <class Real>
std::optional<Mat4<Real>> Mat4<Real>::Inverse() const {
    Real determinant = 0;
    for (size_t column = 0; column < 4; ++column) determinant += m[0][column] * Cofactor(*this, 0, column);
    // The limit is absolute, so small scales fail too: 0.004 on three axes has the determinant
    // 6.4e-8.
    if (std::abs(determinant) < LeastDeterminant) return std::nullopt;
    // Row and column are swapped on purpose: the inverse is the transposed matrix of cofactors
    // over the determinant.
    return Tabulate<Mat4>([&](size_t r, size_t c) { return Cofactor(*this, c, r) / determinant; });
}

// The template bodies are visible only here, so other files can link only against the types
// instantiated below.
template struct Vec3<float>;
template struct Vec3<double>;
template struct Vec4<float>;
template struct Vec4<double>;
template struct Mat4<float>;
template struct Mat4<double>;

PlaneD PlaneD::FromPointNormal(const Vec3D& point, const Vec3D& normal) {
    if (normal.Dot(normal) < LeastSquaredNormal) return {-1, -1, -1, -1};
    const Vec3D unit = normal.Normalize();
    // With normal (0, 2, 0) and point (0, 3, 0), d is -3, which makes the plane equation 0 at y =
    // 3.
    return {unit.x, unit.y, unit.z, -unit.Dot(point)};
}

void SetProjectionScreenSize(int width, int height) { projectionScreen = {width, height}; }

Mat4D Mat4FToMat4D(const Mat4F& matrix) {
    return Tabulate<Mat4D>([&](size_t r, size_t c) { return double(matrix.m[r][c]); });
}

Mat4F Mat4DToMat4F(const Mat4D& matrix) {
    return Tabulate<Mat4F>([&](size_t r, size_t c) { return float(matrix.m[r][c]); });
}

CompactMat4D Mat4DToCompactMat4D(const Mat4D& matrix) {
    // The swapped indices put column r into row r; the fourth column is dropped without a check.
    return Tabulate<CompactMat4D>([&](size_t r, size_t c) { return matrix.m[c][r]; });
}

CompactMat4F CompactMat4DToCompactMat4F(const CompactMat4D& compact) {
    return Tabulate<CompactMat4F>([&](size_t r, size_t c) { return float(compact.m[r][c]); });
}

Mat4F CompactMat4FToMat4F(const CompactMat4F& compact) {
    // Testing c first keeps the access within the three stored rows; the fourth column is filled
    // in as 0, 0, 0, 1.
    return Tabulate<Mat4F>([&](size_t r, size_t c) { return c < 3 ? compact.m[c][r] : float(r == 3); });
}

} // namespace ReRuv
