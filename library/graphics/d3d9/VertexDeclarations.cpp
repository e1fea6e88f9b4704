/*
 * Holds the vertex layouts as tables that are built once and then only read. Fixed formats come
 * from a constant array indexed by format code. Model layouts vary in tangent frame, bone sets and
 * texture coordinate sets, so all combinations are generated at the first request and found by a
 * computed index. Callers get references into these tables, which stay valid because the tables
 * don't change afterwards.
 */
#include "library/graphics/d3d9/VertexDeclarations.h"

#include <vector>

namespace ReRuv::D3D9 {
namespace {

using enum Platform::VertexInput;
using enum Platform::InputType;

// Each includes the case of zero sets: 0 to 2 for bones and 0 to 8 for coordinates.
constexpr size_t BoneKinds = 3, CoordinateKinds = 9;

constexpr VertexLayout WithCoordinates(VertexLayout layout, int sets, Platform::InputType type = Float2) {
    for (int set = 0; set < sets; ++set) layout.Append(Platform::TexCoord(set), type);
    return layout;
}

constexpr VertexLayout OnScreen{{Position, Float4}, {Diffuse, Argb}};
constexpr VertexLayout OnScreenSpecular{{Position, Float4}, {Diffuse, Argb}, {Specular, Argb}};
constexpr VertexLayout InSpace{{Position, Float3}, {Diffuse, Argb}};
constexpr VertexLayout Lit{{Position, Float3}, {Normal, Float3}, {Diffuse, Argb}, {Specular, Argb}};
constexpr VertexLayout Framed{{Position, Float3}, {Position1, Float4}, {Normal, Float3}, {Tangent, Float3},
                              {Binormal, Float3}, {Diffuse, Argb},     {Specular, Argb}};

// The order must match VertexFormatCode, and each layout must match the vertex struct sent with
// it. Textured2D, for example, is 16 bytes of position, 4 of colour and 8 of coordinates, the 28
// bytes of BatchVertex2DTextured.
constexpr std::array<VertexLayout, VertexFormatCount> ByFormatCode = {
    WithCoordinates(OnScreen, 1),         OnScreen,
    WithCoordinates(OnScreen, 1),         WithCoordinates(OnScreenSpecular, 2),
    WithCoordinates(OnScreenSpecular, 2), InSpace,
    WithCoordinates(InSpace, 1),          WithCoordinates(Lit, 2),
    WithCoordinates(Framed, 2),           WithCoordinates(OnScreen, 8),
};

VertexLayout ModelLayout(bool tangentFrame, size_t boneSets, size_t coordinateSets) {
    VertexLayout layout{{Position, Float3}};
    // The order of the elements is part of the format: both sets of indices come before both sets
    // of weights.
    if (boneSets >= 1) layout.Append(BlendIndices0, Bytes4);
    if (boneSets >= 2) layout.Append(BlendIndices1, Bytes4);
    if (boneSets >= 1) layout.Append(BlendWeights0, Float4);
    if (boneSets >= 2) layout.Append(BlendWeights1, Float4);
    if (tangentFrame) {
        layout.Append(Tangent, Float3);
        layout.Append(Binormal, Float3);
    }
    layout.Append(Normal, Float3);
    layout.Append(Diffuse, Argb);
    layout.Append(Specular, Argb);
    return WithCoordinates(layout, int(coordinateSets), Float4);
}

std::vector<VertexLayout> AllModelLayouts() {
    std::vector<VertexLayout> all;
    // The nesting fixes the index formula in ModelDeclaration: coordinate sets change fastest, the
    // tangent frame slowest.
    for (const bool tangentFrame : {false, true})
        for (size_t bones = 0; bones < BoneKinds; ++bones)
            for (size_t sets = 0; sets < CoordinateKinds; ++sets)
                all.push_back(ModelLayout(tangentFrame, bones, sets));
    return all;
}

} // namespace

const VertexLayout& DeclarationByFormatCode(VertexFormatCode code) { return ByFormatCode[code]; }

const VertexLayout& UserShaderDeclaration3D(bool tangentFrame) {
    return ByFormatCode[tangentFrame ? Shader3D : Lit3D];
}

const VertexLayout& ModelDeclaration(bool tangentFrame, int boneSets, int coordinateSets) {
    static const std::vector<VertexLayout> all = AllModelLayouts();
    // A tangent frame, 1 bone set and 2 coordinate sets give (1 * 3 + 1) * 9 + 2 = 38 of 54
    // layouts. Both counts must be in range, since `at` checks only the final index.
    return all.at((tangentFrame * BoneKinds + size_t(boneSets)) * CoordinateKinds + size_t(coordinateSets));
}

} // namespace ReRuv::D3D9
