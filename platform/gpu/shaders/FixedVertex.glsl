// The fixed function for vertices: vertices on the screen pass through, vertices in space are transformed and
// lit. SET_n names the coordinates that stage n gets.

in vec4 position, normal, diffuse, specular;
in vec4 texCoord0, texCoord1, texCoord2, texCoord3, texCoord4, texCoord5, texCoord6, texCoord7;

#if ON_SCREEN

// The edges of untextured shapes run through the middles of pixels, where OpenGL leaves it to the driver
// which side gets them. Moving them a little to the upper left removes the doubt.
const float ToPixelMiddle = UNTEXTURED != 0 ? 0.5 - 1.0 / 32.0 : 0.5;

vec4 Transformed(vec4 coordinates, int stage) { return coordinates; }

vec4 PlaceAndColor() {
    diffuseColor = diffuse;
    specularColor = specular;
    float w = position.w != 0.0 ? 1.0 / position.w : 1.0;
    return vec4((position.xy + ToPixelMiddle) * device.pixelSize - 1.0, position.z, 1.0) * w;
}

#else

struct Light {
    vec4 diffuse, specular, ambient;
    vec4 position;    // w: 0 for a directional light
    vec4 direction;   // w: falloff
    vec4 attenuation; // w: range
    vec4 cone;        // the cosines of half the inner and the outer angle; z: 1 for a spot
};

layout(std140) uniform SpaceValues {
    mat4 world, view, projection;
    mat4 textureTransforms[8];
    vec4 diffuse, ambient, specular, emissive; // of the material
    vec4 ambientLight;
    float power, fogStart, fogEnd, fogDensity;
    ivec3 fromVertex; // diffuse, specular, ambient
    int lightCount;
    Light lights[8];
} space;

vec4 Transformed(vec4 coordinates, int stage) { return space.textureTransforms[stage] * coordinates; }

// How much of a light arrives at a point of the view, and from where.
float Strength(Light light, vec3 point, out vec3 towards) {
    vec3 direction = mat3(space.view) * light.direction.xyz;
    if (light.position.w == 0.0) {
        towards = -normalize(direction);
        return 1.0;
    }
    vec3 way = (space.view * light.position).xyz - point;
    float reach = max(length(way), 1e-6);
    towards = way / reach;
    if (reach > light.attenuation.w) return 0.0;
    float strength = 1.0 / max(dot(light.attenuation.xyz, vec3(1.0, reach, reach * reach)), 1e-6);
    if (light.cone.z == 0.0) return strength;

    float cosine = dot(-towards, normalize(direction));
    if (cosine <= light.cone.y) return 0.0;
    if (cosine >= light.cone.x) return strength;
    return strength * pow((cosine - light.cone.y) / (light.cone.x - light.cone.y), light.direction.w);
}

void Illuminate(vec3 point, vec3 facing) {
    vec3 ambientSum = space.ambientLight.rgb, diffuseSum = vec3(0.0), specularSum = vec3(0.0);
    for (int i = 0; i < space.lightCount; ++i) {
        Light light = space.lights[i];
        vec3 towards;
        float strength = Strength(light, point, towards);
        ambientSum += strength * light.ambient.rgb;
        float incidence = dot(facing, towards);
        if (incidence <= 0.0) continue;
        diffuseSum += strength * incidence * light.diffuse.rgb;
        float mirrored = dot(facing, normalize(towards - normalize(point)));
        if (mirrored > 0.0) specularSum += strength * pow(mirrored, space.power) * light.specular.rgb;
    }
    vec4 ownDiffuse = space.fromVertex.x != 0 ? diffuse : space.diffuse;
    vec4 ownSpecular = space.fromVertex.y != 0 ? specular : space.specular;
    vec4 ownAmbient = space.fromVertex.z != 0 ? diffuse : space.ambient;
    vec3 lit = space.emissive.rgb + ownAmbient.rgb * ambientSum + ownDiffuse.rgb * diffuseSum;
    diffuseColor = clamp(vec4(lit, ownDiffuse.a), 0.0, 1.0);
    specularColor = clamp(vec4(ownSpecular.rgb * specularSum, ownSpecular.a), 0.0, 1.0);
}

#if FOG
out float clearness;

float Clearness(float depth) {
    float thickness = depth * space.fogDensity;
    if (FOG == 1) return exp(-thickness);
    if (FOG == 2) return exp(-thickness * thickness);
    if (space.fogEnd == space.fogStart) return step(depth, space.fogEnd);
    return clamp((space.fogEnd - depth) / (space.fogEnd - space.fogStart), 0.0, 1.0);
}
#endif

vec4 PlaceAndColor() {
    mat4 toView = space.view * space.world;
    vec4 point = toView * vec4(position.xyz, 1.0);
    diffuseColor = diffuse;
    specularColor = specular;
#if LIT
    vec3 facing = transpose(inverse(mat3(toView))) * normal.xyz;
    Illuminate(point.xyz, facing / max(length(facing), 1e-20));
#endif
#if FOG
    clearness = Clearness(abs(point.z));
#endif
    return space.projection * point;
}

#endif

vec4 Place() {
    coordinates0 = Transformed(SET_0, 0);
    coordinates1 = Transformed(SET_1, 1);
    coordinates2 = Transformed(SET_2, 2);
    coordinates3 = Transformed(SET_3, 3);
    coordinates4 = Transformed(SET_4, 4);
    coordinates5 = Transformed(SET_5, 5);
    coordinates6 = Transformed(SET_6, 6);
    coordinates7 = Transformed(SET_7, 7);
    return PlaceAndColor();
}
