// The common first part of all filter shaders. Each filter defines `vec4 Filter()`, and its own constants
// begin at CONSTANT(0).

#if CONSTANTS_IN_BUFFER
layout(std140) uniform PixelConstants3 { vec4 filterConstants[80]; };
#else
#define filterConstants registers.floats
#endif
#define CONSTANT(number) filterConstants[2 + (number)]

// Left, top, right and bottom of each picture within its texture, which may be larger.
#define SOURCE_PART filterConstants[0]
#define EXTRA_PART filterConstants[1]

uniform sampler2D sampler0, sampler1; // the source, and an extra picture

vec2 Texel() { return 1.0 / vec2(textureSize(sampler0, 0)); }

vec4 Saturate(vec4 color) { return clamp(color, 0.0, 1.0); }
vec3 Saturate(vec3 color) { return clamp(color, 0.0, 1.0); }
float Luminance(vec4 color) { return dot(color.rgb, vec3(0.299, 0.587, 0.114)); }

vec4 Multiplied(vec4 color) { return vec4(color.rgb * color.a, color.a); }
vec4 Divided(vec4 color) { return vec4(color.a >= 0.001 ? color.rgb / color.a : vec3(0.0), color.a); }
vec4 Straight(vec4 color) { return PREMULTIPLIED != 0 ? Divided(color) : color; }
vec4 AsStored(vec4 color) { return PREMULTIPLIED != 0 ? Multiplied(color) : color; }

// Samples a picture, and repeats its edge outside of it.
vec4 Within(sampler2D picture, vec4 part, vec2 place) {
    vec2 toMiddle = 0.5 / vec2(textureSize(picture, 0));
    return textureLod(picture, clamp(place, part.xy + toMiddle, part.zw - toMiddle), 0.0);
}
vec4 SourceAt(vec2 place) { return Within(sampler0, SOURCE_PART, place); }
vec4 Source() { return Straight(SourceAt(coordinates0.xy)); }
vec4 ExtraAt(vec2 place) { return Within(sampler1, EXTRA_PART, place); }
vec4 ExtraAtFraction(vec2 fraction) { return ExtraAt(mix(EXTRA_PART.xy, EXTRA_PART.zw, fraction)); }

vec4 Filter();
vec4 Shade() { return Filter(); }
