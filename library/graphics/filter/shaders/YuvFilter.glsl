// Converts movie frames, whose Y runs from 16 to 235, to RGB. With PLANES, the extra picture contains U and
// V. With ALPHA_HALF, the red channel of the right half is the alpha.

vec3 ColorAt(vec2 place) {
    vec3 yuv = SourceAt(place).rgb;
#if PLANES
    vec4 pair = ExtraAtFraction((place - SOURCE_PART.xy) / (SOURCE_PART.zw - SOURCE_PART.xy));
    yuv.yz = pair.rg;
#endif
    float y = 1.164 * (yuv.x - 0.0625), u = yuv.y - 0.5, v = yuv.z - 0.5;
    return Saturate(vec3(y + 1.596 * v, y - 0.391 * u - 0.813 * v, y + 2.018 * u));
}

vec4 Filter() {
    vec2 toRightHalf = vec2((SOURCE_PART.z - SOURCE_PART.x) / 2.0, 0.0);
    return vec4(ColorAt(coordinates0.xy), ALPHA_HALF != 0 ? ColorAt(coordinates0.xy + toRightHalf).r : 1.0);
}
