// Put in front of every shader.
//
// A vertex shader defines `vec4 Place()`, which gives the position in clip space (y upwards, z in 0 to w).
// A pixel shader defines `vec4 Shade()`, which gives the colour for the first target. Each declares what
// else it needs; the device finds these by their names:
//
//     in vec4 position, normal, diffuse, texCoord0;         see `VertexInput`
//     uniform sampler2D sampler0;                           up to sampler15; also cubes and volumes
//     layout(std140) uniform VertexConstants0 { ... };      up to 13, and PixelConstants0 likewise
//     layout(location = 1) out vec4 target1;                up to target7; the others keep their pixels
//
// `gl_FragCoord` counts from the top left corner, with the middle of a pixel at 0.5.

// Each stage's registers have an instance name of their own: Mesa 25 confuses two blocks of one name.
#if VERTEX_STAGE
#define BETWEEN_STAGES out
#define registers vertexRegisters
layout(std140) uniform VertexRegisters {
    vec4 floats[256];
    ivec4 ints[16];
    bool bools[16];
} registers;
#else
#define BETWEEN_STAGES in
#define registers pixelRegisters
layout(std140) uniform PixelRegisters {
    vec4 floats[224];
    ivec4 ints[16];
    bool bools[16];
} registers;
#endif

// The values that the fixed function passes from the vertex stage to the pixel stage. A pair of shaders may
// declare more.
#if FLAT_SHADING
flat BETWEEN_STAGES vec4 diffuseColor, specularColor;
#else
BETWEEN_STAGES vec4 diffuseColor, specularColor;
#endif
BETWEEN_STAGES vec4 coordinates0, coordinates1, coordinates2, coordinates3;
BETWEEN_STAGES vec4 coordinates4, coordinates5, coordinates6, coordinates7;

layout(std140) uniform DeviceValues {
    vec4 viewport;  // scale and offset, from clip space to the whole target
    vec2 pixelSize; // in the whole target's -1 to 1
    float depthBias;
    float alphaReference;
    vec4 textureFactor;
    vec4 fogColor;
} device;
