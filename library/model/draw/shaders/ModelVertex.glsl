// Transforms a model's vertex and computes up to three lights for it. The constants are the fields of
// `VertexShaderOptions`.

in vec4 position, normal, tangent, binormal, diffuse, specular, texCoord0, texCoord1;
in vec4 blendIndices0, blendIndices1, blendWeights0, blendWeights1;

const int FogRegister = 10, ShadowRegister = 44;

// Matrices are transposed, so multiply them from the left: vector * matrix.
mat4 MatrixAt(int first) {
    return mat4(registers.floats[first], registers.floats[first + 1], registers.floats[first + 2],
                registers.floats[first + 3]);
}

#if CONSTANT_BUFFERS

layout(std140) uniform VertexConstants1 {
    mat4 projection;
    mat3x4 view;
    mat4 textureTransform;
    mat3x4 world;
    vec4 outlineWidth;
    vec3 switches; // 1 or 0: use the vertex's diffuse colour, use its specular colour, specular is on
};
layout(std140) uniform VertexConstants3 { vec4 boneRows[162]; };

void FetchConstants() {}
mat3x4 Bone(int row) { return mat3x4(boneRows[row], boneRows[row + 1], boneRows[row + 2]); }

#else

mat4 projection;
mat2x4 textureTransform;
mat3x4 view, world;
vec4 outlineWidth;
vec3 switches;

mat3x4 Bone(int row) {
    return mat3x4(registers.floats[94 + row], registers.floats[95 + row], registers.floats[96 + row]);
}

void FetchConstants() {
    projection = MatrixAt(2);
    view = mat3x4(MatrixAt(6));
    outlineWidth = registers.floats[42];
    switches = vec3(registers.floats[43].xy, 1.0);
    textureTransform = mat2x4(MatrixAt(88));
    world = Bone(0);
}

#endif

mat3x4 Blend(vec4 rows, vec4 weights) {
    return Bone(int(rows.x)) * weights.x + Bone(int(rows.y)) * weights.y + Bone(int(rows.z)) * weights.z +
           Bone(int(rows.w)) * weights.w;
}

mat3x4 ToWorld() {
    if (BONE_SETS == 0) return world;
    mat3x4 blended = Blend(blendIndices0, blendWeights0);
    return BONE_SETS == 1 ? blended : blended + Blend(blendIndices1, blendWeights1);
}

vec3 Turned(vec4 direction, mat3x4 toWorld) { return Unit(direction.xyz * mat3(toWorld) * mat3(view)); }

vec2 Mapped(vec4 coordinates) { return (vec4(coordinates.xy, 1.0, 1.0) * textureTransform).xy; }

float Unfogged(float depth) {
    vec4 fog = registers.floats[FogRegister];
    float thickness = depth * fog.z;
    if (FOG_MODE == 1) return exp(-thickness);
    if (FOG_MODE == 2) return exp(-thickness * thickness);
    return FOG_MODE == 3 ? clamp(fog.x + fog.y * depth, 0.0, 1.0) : 1.0;
}

void Color() {
    diffuseColor = registers.floats[MaterialRegister];
    if (OUTLINE != 0) return;
    diffuseColor = mix(diffuseColor, diffuse, switches.x);
    specularColor = vec4(mix(registers.floats[MaterialRegister + 1].rgb, specular.rgb, switches.y), 1.0);
    specularColor *= switches.z;
}

void Illuminate() {
    for (int i = 0; i < VertexLights; ++i) {
        int kind = KindAt(LIGHT_KINDS, i);
        arrivals[i] = kind != 0 ? Arrival(LightAt(i), kind, viewPoint) : vec4(0.0);
        shines[i] = Shine(arrivals[i], viewPoint, viewNormal);
    }
}

vec4 Place() {
    FetchConstants();
    mat3x4 toWorld = ToWorld();
    vec3 local = OUTLINE != 0 ? position.xyz + normal.xyz * outlineWidth.x : position.xyz;
    vec4 inWorld = vec4(vec4(local, 1.0) * toWorld, 1.0);

    viewPoint = inWorld * view;
    viewNormal = Turned(normal, toWorld);
    viewTangent = BUMP != 0 ? Turned(tangent, toWorld) : vec3(0.0);
    viewBinormal = BUMP != 0 ? Turned(binormal, toWorld) : vec3(0.0);
    for (int i = 0; i < ShadowMaps; ++i)
        shadowPlaces[i] = SHADOW != 0 ? inWorld * MatrixAt(ShadowRegister + 4 * i) : vec4(0.0);
    coordinates0 = vec4(Mapped(texCoord0), Mapped(texCoord1));
    unfogged = Unfogged(abs(viewPoint.z));
    Color();
    Illuminate();
    return vec4(viewPoint, 1.0) * projection;
}
