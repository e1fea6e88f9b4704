// The common part of the vertex and pixel shaders of models: the values that pass between them, and the
// lighting. Positions and directions are in view space. The registers are named in
// graphics/d3d9/RegisterLayout.h.

const int PointLight = 1, SpotLight = 2, DirectionalLight = 3;
const int VertexLights = 3, ShadowMaps = 3;
const int MaterialRegister = VERTEX_STAGE != 0 ? 11 : 2, LightRegister = VERTEX_STAGE != 0 ? 14 : 32;

BETWEEN_STAGES vec3 viewPoint, viewNormal, viewTangent, viewBinormal;
BETWEEN_STAGES vec4 arrivals[VertexLights];
BETWEEN_STAGES vec3 shines[VertexLights];
BETWEEN_STAGES vec4 shadowPlaces[ShadowMaps];
BETWEEN_STAGES float unfogged;

struct Light {
    vec3 place, direction, diffuse, specular, ambient, attenuation;
    float squaredRange, falloff, outerCosine, edgeScale;
};

Light LightAt(int number) {
    int first = LightRegister + 7 * number;
    vec4 reach = registers.floats[first + 5], cone = registers.floats[first + 6];
    return Light(registers.floats[first].xyz, registers.floats[first + 1].xyz,
                 registers.floats[first + 2].rgb, registers.floats[first + 3].rgb,
                 registers.floats[first + 4].rgb, vec3(reach.zw, cone.x), reach.x, reach.y, cone.y, cone.z);
}

// `kinds` contains the kinds of all lights, with two bits for each.
int KindAt(int kinds, int number) { return (kinds >> (2 * number)) & 3; }

vec3 Unit(vec3 vector) { return vector / max(length(vector), 1e-20); }

// The direction from a point to the light; w is the light's strength at the point.
vec4 Arrival(Light light, int kind, vec3 point) {
    if (kind == DirectionalLight) return vec4(-Unit(light.direction), 1.0);
    vec3 way = light.place - point;
    float squared = dot(way, way);
    float strength = 1.0 / max(dot(light.attenuation, vec3(1.0, sqrt(squared), squared)), 1e-6);
    if (squared > light.squaredRange) strength = 0.0;
    if (kind == SpotLight) {
        float inside = (dot(-Unit(way), Unit(light.direction)) - light.outerCosine) * light.edgeScale;
        strength *= inside > 0.0 ? pow(min(inside, 1.0), light.falloff) : 0.0;
    }
    return vec4(Unit(way), strength);
}

// The shares of a light's diffuse, specular and ambient colour that a surface reflects.
vec3 Shine(vec4 arrival, vec3 point, vec3 facing) {
    vec3 towards = Unit(arrival.xyz);
    float incidence = dot(facing, towards), mirrored = dot(facing, Unit(towards - Unit(point)));
    float power = registers.floats[MaterialRegister + 2].x;
    float highlight = incidence > 0.0 && mirrored > 0.0 ? pow(mirrored, power) : 0.0;
    return vec3(max(incidence, 0.0), highlight, 1.0) * arrival.w;
}
