// The colour of a model's pixel. The constants are the fields of `PixelShaderOptions`.

uniform sampler2D sampler0, sampler1, sampler2, sampler3, sampler4, sampler5, sampler7;
uniform sampler3D sampler6;
uniform sampler2D sampler8, sampler9, sampler10;
#define diffuseMap sampler0
#define normalMap sampler1
#define specularMap sampler2
#define diffuseRamp sampler3
#define specularRamp sampler4
#define sphereMap sampler5
#define fullBrightness sampler6
#define subTexture sampler7

const int AmbientRegister = 1, FogColorRegister = 8, ShadowRegister = 18;
const int AdditiveRegister = 22; // x is 1 if the texture's colours are premultiplied; then red, green, blue
const int DrawRegister = 23;     // opacity, `StageType`, the kinds of the lights, whether lighting is on

const int ByAlpha = 0, Add = 1, Multiply = 2, MultiplyTwice = 3; // `LayerBlend`
const int Weighted = 1, Inverse = 2, Premultiplied = 4;          // `StageType`

vec3 Layered(vec3 color, vec4 layer, int blend) {
    if (blend == ByAlpha) return mix(color, layer.rgb, layer.a);
    if (blend == Add) return min(color + layer.rgb, 1.0);
    return min(color * layer.rgb * (blend == MultiplyTwice ? 2.0 : 1.0), 1.0);
}

float Largest(vec3 color) { return max(color.r, max(color.g, color.b)); }

// Samples a ramp without wrapping around, whatever the sampler's address mode is.
vec4 Ramp(sampler2D ramp, float level) {
    vec2 margin = 0.5 / vec2(textureSize(ramp, 0));
    return texture(ramp, clamp(vec2(level), margin, 1.0 - margin));
}

vec3 Hue(vec3 color) { return texture(fullBrightness, clamp(color, 0.004, 0.996)).rgb; }

// Shadows

float ShadowValue(int map, int which) {
    int number = 5 * map + which;
    return registers.floats[ShadowRegister + number / 4][number % 4];
}

float Darkness(sampler2D depths, int map) {
    vec4 place = shadowPlaces[map];
    vec3 seen = place.xyz / place.w;
    if (place.w <= 0.0 || max(abs(seen.x), abs(seen.y)) > 1.0 || seen.z > 1.0) return 0.0;
    float nearest = textureLod(depths, seen.xy * vec2(0.5, -0.5) + 0.5, 0.0).r;
    float tolerance = ShadowValue(map, 0), softness = ShadowValue(map, 1);
    return clamp((seen.z - nearest - tolerance) / max(softness, 1e-6), 0.0, 1.0);
}

float Unshadowed(vec3 darkness, int light) {
    if (light < VertexLights)
        darkness *= vec3(ShadowValue(0, 2 + light), ShadowValue(1, 2 + light), ShadowValue(2, 2 + light));
    return 1.0 - Largest(darkness);
}

// Lights

struct Lighting {
    vec3 diffuse, specular, ambient;
    vec3 unshaded;   // the sum of the lights' diffuse colours, without shading
    float incidence; // the sum over all lights
};

bool IsLit() { return LIGHTS > 0 || registers.floats[DrawRegister].w != 0.0; }

vec3 Facing() {
    if (BUMP == 0) return Unit(viewNormal);
    return Unit(mat3(viewTangent, viewBinormal, viewNormal) *
                (texture(normalMap, coordinates0.xy).xyz * 2.0 - 1.0));
}

vec3 ShineOf(int number, vec3 facing) {
#if PER_PIXEL
    int kinds = LIGHT_KINDS != 0 ? LIGHT_KINDS : int(registers.floats[DrawRegister].z);
    return Shine(Arrival(LightAt(number), KindAt(kinds, number), viewPoint), viewPoint, facing);
#else
    return BUMP != 0 ? Shine(arrivals[number], viewPoint, facing) : shines[number];
#endif
}

Lighting Gather(vec3 facing) {
    if (!IsLit()) return Lighting(vec3(1.0), vec3(0.0), vec3(0.0), vec3(1.0), 1.0);
    vec3 darkness = vec3(0.0);
    if (SHADOW != 0) darkness = vec3(Darkness(sampler8, 0), Darkness(sampler9, 1), Darkness(sampler10, 2));

    Lighting sum = Lighting(vec3(0.0), vec3(0.0), registers.floats[AmbientRegister].rgb, vec3(0.0), 0.0);
    for (int i = 0; i < LIGHTS; ++i) {
        Light light = LightAt(i);
        vec3 shine = ShineOf(i, facing);
        shine.xy *= Unshadowed(darkness, i);
        sum.diffuse += light.diffuse * shine.x;
        sum.specular += light.specular * shine.y;
        sum.ambient += light.ambient * shine.z;
        sum.unshaded += light.diffuse;
        sum.incidence += shine.x;
    }
    return sum;
}

// Materials

vec3 Gloss() {
    if (SPECULAR == 0) return vec3(0.0);
    return specularColor.rgb * (SPECULAR_MAP != 0 ? texture(specularMap, coordinates0.xy).rgb : vec3(1.0));
}

vec3 Plain(vec3 texel, Lighting lighting) {
    vec3 color = texel * min(diffuseColor.rgb * lighting.diffuse + lighting.ambient, 1.0);
    if (SUB_TEXTURE_BLEND >= 0)
        color = Layered(color, texture(subTexture, coordinates0.zw), SUB_TEXTURE_BLEND);
    return color + Gloss() * lighting.specular;
}

// The lights only give the hue. Two ramps turn their brightness into shades.
vec3 Toon1(vec3 texel, Lighting lighting) {
    vec3 color = texel * diffuseColor.rgb * Hue(lighting.diffuse);
    color =
        Layered(color, Ramp(diffuseRamp, Largest(lighting.diffuse + lighting.ambient)), DIFFUSE_RAMP_BLEND);
    if (SPECULAR == 0 || !IsLit()) return color;
    vec4 highlight = Ramp(specularRamp, Largest(lighting.specular));
    return Layered(color, highlight * vec4(Gloss() * Hue(lighting.specular), specularColor.a),
                   SPECULAR_RAMP_BLEND);
}

// The colour is lit evenly, and a ramp adds the shades.
vec3 Toon2(vec3 texel, Lighting lighting, vec3 facing) {
    vec3 color = texel * min(diffuseColor.rgb * lighting.unshaded + lighting.ambient, 1.0);
    if (SPHERE_BLEND >= 0)
        color = Layered(color, texture(sphereMap, facing.xy * vec2(0.5, -0.5) + 0.5), SPHERE_BLEND);
    return color * Ramp(diffuseRamp, lighting.incidence).rgb + Gloss() * lighting.specular;
}

vec4 Shade() {
    vec4 texel = texture(diffuseMap, coordinates0.xy);
    vec4 additive = registers.floats[AdditiveRegister], draw = registers.floats[DrawRegister];
    float alpha = texel.a * diffuseColor.a * draw.x;
    if (DEPTH_ONLY != 0) return vec4(gl_FragCoord.zzz, alpha);

    if (additive.x != 0.0) texel.rgb /= max(texel.a, 1e-6);
    vec3 facing = Facing();
    Lighting lighting = Gather(facing);
    vec3 color = TOON == 1   ? Toon1(texel.rgb, lighting)
                 : TOON == 2 ? Toon2(texel.rgb, lighting, facing)
                             : Plain(texel.rgb, lighting);
    color = min(color + additive.yzw, 1.0);
    if (int(draw.y) == Inverse) color = 1.0 - color;
    if (int(draw.y) == Weighted) color = mix(vec3(1.0), color, alpha);
    color = mix(registers.floats[FogColorRegister].rgb, color, unfogged);
    return vec4(int(draw.y) == Premultiplied ? color * alpha : color, alpha);
}
