// The fixed function for pixels: a chain of texture stages. SAMPLERS declares their textures, and STAGES
// calls `Stage` for each, with constant rules that the compiler folds away.

SAMPLERS

vec4 current, temporary;

// The numbers are those of `StageArgument`, with its two modifiers.
vec4 Argument(int code, vec4 texel) {
    vec4 sources[6] = vec4[](diffuseColor, current, texel, device.textureFactor, specularColor, temporary);
    vec4 value = sources[code & 15];
    if ((code & 16) != 0) value = 1.0 - value;
    return (code & 32) != 0 ? value.aaaa : value;
}

// A rule is a `StageOperation` and its two arguments.
vec4 Apply(ivec3 rule, vec4 texel) {
    vec4 first = Argument(rule.y, texel), second = Argument(rule.z, texel);
    switch (rule.x) {
    case 1: return first;
    case 2: return second;
    case 3: return first * second;
    case 4: return first * second * 2.0;
    case 5: return first * second * 4.0;
    case 6: return first + second;
    case 7: return first - second;
    case 8: return mix(second, first, diffuseColor.a);
    case 9: return mix(second, first, texel.a);
    case 10: return mix(second, first, device.textureFactor.a);
    case 11: return mix(second, first, current.a);
    }
    return current;
}

void Stage(vec4 texel, ivec3 colorRule, ivec3 alphaRule, bool toTemporary) {
    vec4 result = clamp(vec4(Apply(colorRule, texel).rgb, Apply(alphaRule, texel).a), 0.0, 1.0);
    if (toTemporary)
        temporary = result;
    else
        current = result;
}

vec4 Shade() {
    current = diffuseColor;
    temporary = vec4(0.0);
    STAGES
#if SPECULAR
    current.rgb = min(current.rgb + specularColor.rgb, 1.0);
#endif
    return current;
}
