// The colour of every 2-D draw, before it is blended with the target.
//
//     TEXTURED        0: there is only the colour of the vertices
//     BLEND           use of a second texture: 0 there is none, 1 mix, 2 wipe, 3 alpha mask
//     TYPE            a `StageType`
//     IGNORE_COLOR    the texture counts as white
//     IGNORE_ALPHA    the texture counts as opaque

const int Weighted = 1, Inverse = 2, Fourfold = 3, Premultiplied = 4;
const int PremultipliedInverse = 5, PremultipliedFourfold = 6;
const int TextureFactor = 5;

#if TEXTURED
uniform sampler2D sampler0;
#if BLEND
uniform sampler2D sampler1;
#endif

vec4 Texel() {
#if BLEND
    vec4 texel = texture(sampler0, coordinates1.xy);
#else
    vec4 texel = texture(sampler0, coordinates0.xy);
#endif
#if IGNORE_ALPHA
    texel.a = 1.0;
#endif

    vec4 factor = registers.floats[TextureFactor];
#if BLEND == 1
    texel = mix(texel, texture(sampler1, coordinates0.xy), factor.w);
#elif BLEND == 2
    texel.a *= clamp((texture(sampler1, coordinates0.xy).a + factor.w) * factor.z, 0.0, 1.0);
#elif BLEND == 3
    texel.a *= texture(sampler1, coordinates0.xy).a;
#endif

#if IGNORE_COLOR
    texel.rgb = vec3(1.0);
#endif
    return texel;
}
#endif

vec4 Shade() {
    bool inverse = TYPE == Inverse || TYPE == PremultipliedInverse;
#if TEXTURED
    vec4 color = Texel();
    if (inverse) color.rgb = 1.0 - color.rgb;
    color *= diffuseColor;
#else
    vec4 color = diffuseColor;
    if (inverse) color.rgb = 1.0 - color.rgb;
#endif

    if (TYPE == Weighted) color.rgb = mix(vec3(1.0), color.rgb, color.a);
    if (TYPE == Fourfold || TYPE == PremultipliedFourfold) color.rgb = min(color.rgb * 4.0, 1.0);
    if (TYPE >= Premultiplied) color.rgb *= diffuseColor.a;
    return color;
}
