// Transforms vertices in pixels by the projection of the draw area.

in vec4 position, diffuse, specular, texCoord0, texCoord1;

const int Projection = 2;

vec4 Place() {
    diffuseColor = diffuse;
    specularColor = specular;
    coordinates0 = texCoord0;
    coordinates1 = texCoord1;
    vec4 point = vec4(position.xyz, 1.0);
    return vec4(dot(point, registers.floats[Projection]), dot(point, registers.floats[Projection + 1]),
                dot(point, registers.floats[Projection + 2]), dot(point, registers.floats[Projection + 3]));
}
