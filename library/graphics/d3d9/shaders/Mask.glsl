// Draws the picture where a channel of the mask is 0; with REVERSE, where it isn't.

uniform sampler2D sampler0; // the picture
uniform sampler2D sampler1; // the mask

vec4 Shade() {
    vec4 color = texture(sampler0, coordinates0.xy);
    bool isSet = texture(sampler1, coordinates1.xy)[CHANNEL] > 0.5 / 255.0;
    if (isSet != bool(REVERSE)) discard;
    return color;
}
