// The filters that work on hue (in sixths of a turn), saturation and lightness.

vec3 HslOf(vec3 color) {
    float high = max(color.r, max(color.g, color.b)), low = min(color.r, min(color.g, color.b));
    float chroma = high - low, sum = high + low;
    if (chroma <= 0.0) return vec3(0.0, 0.0, high);
    float hue = high == color.r   ? (color.g - color.b) / chroma
                : high == color.g ? (color.b - color.r) / chroma + 2.0
                                  : (color.r - color.g) / chroma + 4.0;
    return vec3(mod(hue, 6.0), chroma / min(sum, 2.0 - sum), sum / 2.0);
}

vec3 ColorOf(vec3 hsl) {
    vec3 pure = Saturate(abs(mod(hsl.x + vec3(0.0, 4.0, 2.0), 6.0) - 3.0) - 1.0);
    vec3 color = mix(vec3(0.5), pure, hsl.y);
    return hsl.z <= 0.5 ? color * 2.0 * hsl.z : mix(color, vec3(1.0), 2.0 * hsl.z - 1.0);
}

#ifdef BRIGHTNESS_SCALE

vec4 Filter() {
    vec4 color = Source();
    vec3 hsl = HslOf(color.rgb);
    hsl.z = clamp((hsl.z - CONSTANT(0).x) * CONSTANT(0).y, 0.0, 1.0);
    return AsStored(vec4(ColorOf(hsl), color.a));
}

#else // FROM_COLOR converts to HSL, TO_COLOR back; a picture between two passes holds the hue as 0 to 1

vec4 Filter() {
    float hue = CONSTANT(0).x, saturation = CONSTANT(0).y, brightness = CONSTANT(0).z;
#if FROM_COLOR
    vec4 color = Source();
    vec3 hsl = HslOf(Saturate(color.rgb + brightness * (brightness > 0.0 ? 1.0 - color.rgb : color.rgb)));
#else
    vec4 color = SourceAt(coordinates0.xy);
    vec3 hsl = color.rgb * vec3(6.0, 1.0, 1.0);
#endif
#if TO_COLOR
    hsl.x = LOCK_HUE != 0 ? hue : hsl.x + hue;
    hsl.y = clamp(hsl.y * (1.0 + saturation), 0.0, 1.0);
    return AsStored(vec4(ColorOf(hsl), color.a));
#else
    return vec4(hsl / vec3(6.0, 1.0, 1.0), color.a);
#endif
}

#endif
