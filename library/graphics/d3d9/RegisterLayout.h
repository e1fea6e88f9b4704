// The contents of the constant registers in the base layer. Matrices are transposed and take four registers.
#pragma once

namespace ReRuv::D3D9 {

constexpr int VertexShaderLights = 4, PixelShaderLights = 6;
// Pixel shaders get the colours of this many lights. More would overwrite the shadow parameters.
constexpr int ColoredLights = 3;

// A light takes 7 registers: position and direction in view space; diffuse colour; specular colour; ambient
// colour times the material's; (range², falloff, attenuation 0, attenuation 1); (attenuation 2, cosine of the
// outer half angle, 1 / the difference between the cosines of both half angles, 0).
constexpr int LightRegisters = 7, LightColorRegisters = 3;

namespace VertexRegister {
enum {
    Numbers = 0, // 0, 1, 0, 0
    Ambient = 1, // the material's colour without any light
    Projection = 2,
    View = 6,
    Fog = 10,      // end / (end - start), -1 / (end - start), density, e
    Material = 11, // diffuse, specular, (power, three extras)
    Lights = 14,
    ColorSources = 43, // diffuse, specular: 1 if the colour comes from the vertex
    ShadowMatrices = 44,
    World = 94,
};
}

namespace VertexSwitch {
enum {
    FogModes = 0, // linear, exponential, exponential squared
    Fog = 3,
    Lights = 4, // three per light: it is on; it has a position; it is a spot light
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
