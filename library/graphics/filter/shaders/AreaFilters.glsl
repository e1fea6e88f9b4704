// The filters that compute a pixel from its neighbours. A smooth sample halfway between texels is their mean.

#if defined GAUSS // CONSTANT(0) is the direction; TAPS weights begin at CONSTANT(1)

vec4 Filter() {
    vec4 sum = CONSTANT(1).x * SourceAt(coordinates0.xy);
    for (int tap = 1; tap < TAPS; ++tap) {
        vec2 away = (2.0 * float(tap) - 0.5) * CONSTANT(0).xy * Texel();
        sum += CONSTANT(1 + tap / 4)[tap % 4] * (SourceAt(coordinates0.xy + away) + SourceAt(coordinates0.xy - away));
    }
    return sum;
}

#elif defined DIVISOR

vec4 Filter() {
    const int Side = DIVISOR / 2;
    vec4 sum = vec4(0.0);
    for (int y = 1 - Side; y < Side; y += 2)
        for (int x = 1 - Side; x < Side; x += 2) sum += SourceAt(coordinates0.xy + vec2(x, y) * Texel());
    return sum / float(Side * Side);
}

#else // scaling, with a kernel that reaches RADIUS texels: bicubic for 2, Lanczos for 3

// The normalised sinc function. For small angles the card's sine isn't exact enough, so a series is used.
float Sinc(float x) {
    float angle = radians(180.0) * x, square = angle * angle;
    return angle < 0.5 ? 1.0 - square / 6.0 * (1.0 - square / 20.0) : sin(angle) / angle;
}

float Weight(float x) {
    if (RADIUS == 3) return Sinc(x) * Sinc(x / 3.0);
    return x <= 1.0 ? (x - 2.0) * x * x + 1.0 : ((5.0 - x) * x - 8.0) * x + 4.0;
}

vec4 Filter() {
    vec2 place = coordinates0.xy / Texel() - 0.5;
    vec4 sum = vec4(0.0);
    for (int y = 1 - RADIUS; y <= RADIUS; ++y)
        for (int x = 1 - RADIUS; x <= RADIUS; ++x) {
            vec2 texel = floor(place) + vec2(x, y), away = abs(texel - place);
            sum += Weight(away.x) * Weight(away.y) * SourceAt((texel + 0.5) * Texel());
        }
    return RADIUS == 3 ? Saturate(sum) : sum;
}

#endif
