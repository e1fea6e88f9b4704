// The layouts of all vertices that the back end sends. They are plain descriptions and don't depend on a
// device.
#pragma once

#include "library/graphics/VertexDraws.h"
#include "platform/gpu/DeviceState.h"

namespace ReRuv::D3D9 {

using Platform::VertexLayout;

enum VertexFormatCode {
    CallerVertices2D,
    Colored2D,
    Textured2D,
    Blended2D,
    Shader2D,
    Colored3D,
    Textured3D,
    Lit3D,
    Shader3D, // with a tangent frame
    EightTextures2D,
    VertexFormatCount
};

const VertexLayout& DeclarationByFormatCode(VertexFormatCode code);
const VertexLayout& UserShaderDeclaration3D(bool tangentFrame);
// `boneSets` is 0 to 2 sets of four bones; `coordinateSets` is 0 to 8 sets of four texture coordinates.
const VertexLayout& ModelDeclaration(bool tangentFrame, int boneSets, int coordinateSets);

// Vertices in screen coordinates. Whole numbers are the middles of pixels, so a picture begins at -0.5.
constexpr float HalfPixel = 0.5f;

struct BatchVertex2DColor {
    float x = 0, y = 0, z = 0, rhw = 1;
    uint32_t color = 0xFFFFFFFF;
};

using BatchVertex2DTextured = Vertex2D;

struct BatchVertex2DBlend {
    float x = 0, y = 0, z = 0, rhw = 1;
    uint32_t color = 0xFFFFFFFF, specular = 0xFFFFFFFF;
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
};

static_assert(sizeof(BatchVertex2DColor) == 20 && sizeof(BatchVertex2DTextured) == 28 &&
              sizeof(BatchVertex2DBlend) == 40);

// Vertices in 3-D, transformed by the matrices.
struct BatchVertex3DColor {
    float x = 0, y = 0, z = 0;
    uint32_t color = 0xFFFFFFFF;
};

struct BatchVertex3DTextured {
    float x = 0, y = 0, z = 0;
    uint32_t color = 0xFFFFFFFF;
    float u = 0, v = 0;
};

static_assert(sizeof(BatchVertex3DColor) == 16 && sizeof(BatchVertex3DTextured) == 24);

} // namespace ReRuv::D3D9
