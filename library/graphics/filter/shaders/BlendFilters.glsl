// The filters that blend two pictures, with the extra one on top. MODE is a `GraphBlendFilterType`.

float Lightened(float below, float above) { return 2.0 * (below + above - below * above) - 1.0; }

float Blended(float below, float above) {
    switch (MODE) {
    case 2: return below * above;
    case 3: return below - above;
    case 4: return below + above;
    case 5: return 1.0 - (1.0 - below) * (1.0 - above);
    case 6: return below < 0.5 ? 2.0 * below * above : Lightened(below, above);
    case 7: return above > 0.999 ? 1.0 : below / (1.0 - above);
    case 8: return above > 0.0001 ? 1.0 - (1.0 - below) / above : above;
    case 9: return min(below, above);
    case 10: return max(below, above);
    case 11: return pow(max(below, 0.0), above < 0.5 ? 2.0 * (1.0 - above) : 0.5 / above);
    case 12: return above < 0.5 ? 2.0 * below * above : Lightened(below, above);
    case 13: return below + above - 2.0 * below * above;
    }
    return above;
}

// Floating-point pictures may contain values above 1; only these modes clamp their result.
const bool Saturates = MODE == 3 || MODE == 4 || (MODE >= 6 && MODE <= 8) || MODE == 12;

// Selectors 0 to 3 take a channel from the picture below, 4 to 7 from the one above; adding 8 inverts it.
float Selected(int selector, vec4 below, vec4 above) {
    float level = ((selector & 4) != 0 ? above : below)[selector & 3];
    return selector >= 8 ? 1.0 - level : level;
}

vec4 Combined(vec4 below, vec4 above) {
    vec4 result = below;
#if MODE == 1
    for (int channel = 0; channel < 4; ++channel) result[channel] = Selected(int(CONSTANT(0)[channel]), below, above);
#else
    float ratio = CONSTANT(0).x, cover = clamp(above.a, 0.0, 1.0) * ratio;
    float alpha = max(below.a * (1.0 - cover) + cover, 1e-6);
    if (MODE == 14) return vec4(mix(below.rgb * below.a, above.rgb, cover) / alpha, alpha);
    if (MODE == 15) return Saturate(vec4((below.rgb * below.a + above.rgb * cover) / alpha, alpha));
    if (MODE == 16) return vec4(below.rgb, below.a * mix(1.0, above.a, ratio));
    for (int channel = 0; channel < 3; ++channel) result[channel] = Blended(below[channel], above[channel]);
    result.rgb = mix(below.rgb, Saturates ? Saturate(result.rgb) : result.rgb, cover);
#endif
    return result;
}

vec4 Filter() { return AsStored(Combined(Source(), Straight(ExtraAt(coordinates1.xy)))); }
