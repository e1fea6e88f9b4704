// The filters that compute each pixel from a single source pixel. A constant with its name selects a filter.

// Compares with a small tolerance, because cards round the luminance differently.
bool Exceeds(float level, float other) { return level - other > 1e-6; }

vec4 Recolor(vec4 color) {
#if defined MONO
    return vec4(Luminance(color) + CONSTANT(0).rgb, color.a);

#elif defined BRIGHT_CLIP
    float border = CONSTANT(0).x;
    bool isClipped = GREATER != 0 ? Exceeds(Luminance(color), border) : Exceeds(border, Luminance(color));
    if (!isClipped) return color;
    if (FILL == 0) discard;
    return CONSTANT(1);

#elif defined INVERT
    return vec4(1.0 - color.rgb, color.a);

#elif defined LEVEL // the extra picture is the gamma curve
    vec4 range = CONSTANT(0); // lowest and highest input level, lowest and highest output level
    vec3 place = range.y > range.x ? Saturate((color.rgb - range.x) / (range.y - range.x))
                                   : step(range.x - 0.5 / 255.0, color.rgb);
    vec3 curved;
    for (int channel = 0; channel < 3; ++channel) curved[channel] = ExtraAtFraction(vec2(place[channel], 0.0)).r;
    return vec4(mix(range.zzz, range.www, curved), color.a);

#elif defined TWO_COLOR
    return Exceeds(Luminance(color), CONSTANT(0).x) ? CONSTANT(2) : CONSTANT(1);

#elif defined GRADIENT_MAP
    vec4 mapped = ExtraAtFraction(vec2(REVERSE != 0 ? 1.0 - Luminance(color) : Luminance(color), 0.0));
    return vec4(mapped.rgb, mapped.a * color.a);

#elif defined REPLACEMENT
    return all(lessThan(abs(color - CONSTANT(0)), vec4(0.5 / 255.0))) ? CONSTANT(1) : color;

#elif defined MULTIPLY_ALPHA
    return Multiplied(color);

#elif defined DIVIDE_ALPHA
    return Divided(color);

#elif defined FLOAT_SCALE
    return (color - CONSTANT(1)) * CONSTANT(0);
#endif
}

vec4 Filter() { return AsStored(Recolor(Source())); }
