/*
 * Checks camera, projection and inverse matrices, the conversions between their forms, and the
 * values returned when there is no answer. Points are row vectors, so a product of matrices
 * applies the left one first: view, then projection, then viewport.
 */
#include "library/core/Matrix.h"

#include <gtest/gtest.h>

#include <numbers>

namespace ReRuv {
namespace {

void ExpectNear(const Vec3D& got, const Vec3D& wanted) {
    EXPECT_LT((got - wanted).Length(), 1e-9) << got.x << " " << got.y << " " << got.z;
}

Vec3D Project(const Vec3D& point, const Mat4D& matrix) {
    // Dividing by w turns the result of a perspective projection back into a point.
    const auto [x, y, z, w] = Vec4D{point.x, point.y, point.z, 1}.Transform(matrix);
    return {x / w, y / w, z / w};
}

TEST(Matrix, ACameraTakesPointsToPixels) {
    const Mat4D view = Mat4D::LookAt({10, 2, 0}, {0, 2, 0}, {0, 3, 0}).value(); // looks along -x
    // The depth is 10 - 6 = 4 and the height above the eye 3 - 2 = 1.
    ExpectNear(Vec3D{6, 3, 2}.Transform(view), {2, 1, 4});
    ExpectNear(Vec3D{0, 0, 1}.TransformNoTranslate(view), {1, 0, 0});

    const Mat4D viewport = Mat4D::Viewport(320, 240, 640, 480);
    const Mat4D perspective = view * Mat4D::PerspectiveFov(std::numbers::pi / 2, 1, 5).value() * viewport;
    ExpectNear(Project({9, 3, 0}, perspective), {320, 0, 0});
    // In view space this is {5, 0, 5}. Half the field of view is 45 degrees, so x / z = 1, scaled
    // by 480 / 640 = 0.75, which gives 320 + 0.75 * 320 = 560. The far plane at 5 gives depth 1.
    ExpectNear(Project({5, 2, 5}, perspective), {560, 240, 1});

    SetProjectionScreenSize(1280, 720);
    // At 1280 by 720 a height of 9 means a width of 16, so {8, -4.5} is the lower right corner,
    // and (3 - 1) / (5 - 1) gives 0.5.
    ExpectNear(Project({8, -4.5, 3}, Mat4D::Ortho(9, 1, 5).value() * viewport), {640, 480, 0.5});
    SetProjectionScreenSize(0, 0);
}

TEST(Matrix, InvertsAndChangesItsForm) {
    const Mat4D matrix{{{{2, 1, 0, 3}, {0, 3, 1, -1}, {4, 0, 1, 2}, {5, 6, 7, 1}}}};
    const Mat4D product = matrix * matrix.Inverse().value();
    // Only the indices 0, 5, 10 and 15 lie on the diagonal.
    for (size_t i = 0; i < 16; ++i) EXPECT_NEAR(product.m[i / 4][i % 4], i % 5 == 0, 1e-12);
    EXPECT_EQ(Mat4FToMat4D(Mat4DToMat4F(matrix).Transpose()).m[0], (std::array<double, 4>{2, 0, 4, 5}));

    const CompactMat4D compact = Mat4DToCompactMat4D(matrix);
    // The compact form stores the first three columns as rows. The fourth is lost, and converting
    // back fills in 0, 0, 0, 1.
    EXPECT_EQ(compact.m[1], (std::array<double, 4>{1, 3, 0, 6}));
    EXPECT_EQ(CompactMat4ToMat4F(compact),
              (Mat4F{{{{2, 1, 0, 0}, {0, 3, 1, 0}, {4, 0, 1, 0}, {5, 6, 7, 1}}}}));
    EXPECT_EQ(PlaneD::FromPointNormal({1, 2, 3}, {0, 5, 0}), (PlaneD{0, 1, 0, -2}));
}

TEST(Matrix, RefusesWhatHasNoAnswer) {
    Mat4F flat = Mat4F::Identity();
    // The other diagonal entries are 1, so this entry is the determinant, and the limit for
    // inverting lies between the two values tried.
    flat.m[1][1] = 2e-7f;
    EXPECT_TRUE(flat.Inverse());
    flat.m[1][1] = 5e-8f;
    EXPECT_FALSE(flat.Inverse());
    // The up direction is parallel to the line of sight here, and below the eye and the target
    // coincide.
    EXPECT_FALSE(Mat4D::LookAt({}, {0, 2, 0}, {0, 1, 0}));
    EXPECT_FALSE(Mat4D::LookAt({}, {}, {0, 1, 0}));
    EXPECT_FALSE(Mat4D::Ortho(0, 1, 2) || Mat4D::Ortho(1, 1, 2, 0) || Mat4D::Ortho(1, 1, 1));
    EXPECT_FALSE(Mat4D::PerspectiveFov(0, 1, 2) || Mat4D::PerspectiveFov(1, 1, 1));
    EXPECT_EQ((Vec3F{0, 0, 0.0001f}).Normalize(), (Vec3F{-1, -1, -1}));
    EXPECT_EQ((Vec3F{0, 0, 0.0001f}).Length(), 0);
    EXPECT_EQ(Vec3D{}.Normalize(), (Vec3D{-1, -1, -1}));
    EXPECT_EQ(PlaneD::FromPointNormal({}, {}), (PlaneD{-1, -1, -1, -1}));
}

} // namespace
} // namespace ReRuv
