// Screen-space ambient occlusion in three passes. The first estimates how much of the space around each point
// is blocked, the second blurs the result, and the third darkens the scene by it.

#if PASS == 0 // the source contains normals, the extra picture depths

uniform sampler2D sampler2; // 4 x 4 directions, which rotate the kernel differently for neighbouring pixels

const int KernelSize = 64, FirstOfKernel = 10;

mat4 MatrixAt(int first) { return mat4(CONSTANT(first), CONSTANT(first + 1), CONSTANT(first + 2), CONSTANT(first + 3)); }

vec4 Filter() {
    float radius = CONSTANT(0).x, least = CONSTANT(0).y, greatest = CONSTANT(0).z, strength = CONSTANT(0).w;
    float near = CONSTANT(1).x, far = CONSTANT(1).y;
    mat4 projection = MatrixAt(2), inverseProjection = MatrixAt(6);

    vec2 place = (coordinates0.xy - SOURCE_PART.xy) / (SOURCE_PART.zw - SOURCE_PART.xy);
    float depth = ExtraAtFraction(place).r;
    float z = near * far / (far - depth * (far - near));
    float w = projection[2][3] * z + projection[3][3];
    vec3 point = vec3((inverseProjection * (w * vec4(2.0 * place.x - 1.0, 1.0 - 2.0 * place.y, depth, 1.0))).xy, z);

    vec3 normal = 2.0 * Source().rgb - 1.0;
    vec3 turn = textureLod(sampler2, coordinates0.xy / Texel() / 4.0, 0.0).rgb;
    vec3 tangent = normalize(turn - normal * dot(turn, normal));
    mat3 around = mat3(tangent, cross(normal, tangent), normal);

    float hidden = 0.0;
    for (int i = 0; i < KernelSize; ++i) {
        vec3 probe = point + around * CONSTANT(FirstOfKernel + i).xyz * radius;
        vec4 projected = projection * vec4(probe, 1.0);
        float seen = ExtraAtFraction(projected.xy / projected.w * vec2(0.5, -0.5) + 0.5).r;
        float behind = (probe.z - near) / (far - near) - near * seen / (far * (1.0 - seen) + near * seen);
        if (behind > least && behind < greatest) ++hidden;
    }
    return vec4(vec3(1.0 - hidden * strength / float(KernelSize)), 1.0);
}

#elif PASS == 1

vec4 Filter() {
    float sum = 0.0;
    for (int y = -2; y <= 2; ++y)
        for (int x = -2; x <= 2; ++x) sum += SourceAt(coordinates0.xy + vec2(x, y) * Texel()).r;
    return vec4(sum / 25.0, 0.0, 0.0, 1.0);
}

#else // the extra picture is the scene

vec4 Filter() {
    float openness = pow(max(Source().r, 1e-6), CONSTANT(0).w);
    return vec4(mix(CONSTANT(0).rgb, ExtraAt(coordinates1.xy).rgb, openness), 1.0);
}

#endif
