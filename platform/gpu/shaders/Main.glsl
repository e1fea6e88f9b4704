// Appended to every shader: `main`, with the fixed steps before and after it.

#if VERTEX_STAGE

void main() {
    diffuseColor = vec4(1.0);
    specularColor = vec4(0.0);
    coordinates0 = coordinates1 = coordinates2 = coordinates3 = vec4(0.0, 0.0, 0.0, 1.0);
    coordinates4 = coordinates5 = coordinates6 = coordinates7 = vec4(0.0, 0.0, 0.0, 1.0);

    vec4 place = Place();
#if !ON_SCREEN
    place.xy = place.xy * device.viewport.xy + place.w * device.viewport.zw;
#endif
    // The bias moves the depth, but never clips anything.
    float depth = place.z + device.depthBias * place.w;
    if (place.z >= 0.0 && place.z <= place.w) depth = clamp(depth, 0.0, place.w);
    place.z = 2.0 * depth - place.w;
    gl_Position = place;
}

#else

layout(location = 0) out vec4 firstTarget;
#if FOG
in float clearness;
#endif

// The bits of a comparison's number, less 1, say whether less, equal and greater pass.
bool PassesAlphaTest(float alpha) {
    float difference = floor(clamp(alpha, 0.0, 1.0) * 255.0 + 0.5) - device.alphaReference;
    int outcome = difference < 0.0 ? 1 : difference == 0.0 ? 2 : 4;
    return ((ALPHA_TEST - 1) & outcome) != 0;
}

void main() {
    vec4 color = Shade();
#if ALPHA_TEST != 8
    if (!PassesAlphaTest(color.a)) discard;
#endif
#if FOG
    color.rgb = mix(device.fogColor.rgb, color.rgb, clamp(clearness, 0.0, 1.0));
#endif
    firstTarget = color;
}

#endif
