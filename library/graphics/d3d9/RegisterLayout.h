// Which constant registers of the base layer hold what. Matrices stand transposed, in four registers.
#pragma once

namespace ReRuv::D3D9 {

constexpr int VertexShaderLights = 4, PixelShaderLights = 6;
constexpr int ColoredLights =
    3; // with their colours alone; those of a fourth would hit the shadow parameters

// A light takes 7 registers: its place and its direction as the viewer sees them; its diffuse and specular
// colours, and its ambient one times the material's; (range², falloff, attenuation 0, attenuation 1);
// (attenuation 2, cosine of the outer half angle, 1 / the difference of both cosines, 0).
constexpr int LightRegisters = 7, LightColorRegisters = 3;

namespace VertexRegister {
enum {
    Numbers = 0, // 0, 1, 0, 0
    Ambient = 1, // what the material shows without any light
    Projection = 2,
    View = 6,
    Fog = 10,      // end / (end - start), -1 / (end - start), density, e
    Material = 11, // diffuse, specular, (power, three extras)
    Lights = 14,
    ColorSources = 43, // 1 where the diffuse, the specular colour comes from the vertex
    ShadowMatrices = 44,
    World = 94,
};
}

namespace VertexSwitch {
enum {
    FogModes = 0, // linear, exponential, exponential squared
    Fog = 3,
    Lights = 4, // three for each: it shines, it has a place, it is a spot
};
}

namespace PixelRegister {
enum {
    Numbers = 0, // 0, 0.5, 1, 2
    Ambient = 1,
    Material = 2,
    TextureFactor = 5, // blue, green, red, alpha
    FogColor = 8,
    LightColors = 9,
    ShadowParameters = 18,
    AdditiveColor = 22, // 0, red, green, blue
    Lights = 32,
};
}

} // namespace ReRuv::D3D9
