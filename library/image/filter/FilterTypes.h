// The filters and the numbers that programs use for them.
#pragma once

namespace ReRuv {

// The comments name the parameters that follow the type in a call. Colours are as `GetScreenColorValue` gives
// them, other values run from 0 to 255 unless a range is named.
enum class GraphFilterType {
    Mono = 0,       // cb, cr: -255 to 255
    Gauss = 1,      // width 8, 16 or 32; strength in hundredths
    DownScale = 2,  // divisor 2, 4 or 8
    BrightClip = 3, // 2 clips what is darker, 5 what is brighter; border; fill flag, fill colour, fill alpha
    BrightnessScale = 4, // darkest, brightest
    Hsb = 5,             // 0 turns the hue, 1 sets it; hue in degrees; saturation, brightness: -255 to 255
    Invert = 6,
    Level = 7,               // input low, high; gamma in hundredths; output low, high
    TwoColor = 8,            // threshold; colour and alpha of what is darker; of the rest
    GradientMap = 9,         // graph with the colours from dark to bright; 1 reverses them
    Replacement = 10,        // red, green, blue, alpha to find; the same to put there
    PremultipliedAlpha = 11, // multiplies the colours with their alpha
    InterpolatedAlpha = 12,  // divides the colours by their alpha again
    YuvPacked = 13,          // red, green and blue are Y, U and V; only with shaders
    YuvPlanes = 14,          // Y graph to colours; graph with U and V
    YuvPackedWithAlpha = 15, // this and the next: the right half of the picture is its alpha
    YuvPlanesWithAlpha = 16,
    // These four need shaders, and the last two of them the newer hardware back end; else they do nothing.
    Bicubic = 17, // width and height of the result, which begins at the target's corner
    Lanczos3 = 18,
    // The source is a picture of normals. Parameters: the scene's graph with its depth buffer; radius, least
    // and greatest distance, strength; colour and power of the occlusion.
    SSAO = 19,
    FloatColorScale = 20,    // four factors; four values that are subtracted first
    FirstPremultiplied = 21, // 21 to 28: BrightClip to Replacement for premultiplied colours
    LastPremultiplied = 28,
};

enum class GraphBlendFilterType {
    Normal = 0,
    // One selector each for red, green, blue and alpha: 0 to 3 takes that channel of the source, 4 to 7 of
    // the other image.
    ChannelMix = 1,
    Multiple = 2,
    Difference = 3,
    Add = 4,
    Screen = 5,
    Overlay = 6,
    Dodge = 7,
    Burn = 8,
    Darken = 9,
    Lighten = 10,
    SoftLight = 11,
    HardLight = 12,
    Exclusion = 13,
    NormalWithAlpha = 14,
    AddWithAlpha = 15,
    MultiplyAlphaOnly = 16,
    FirstPremultiplied = 17, // 17 to 33: the same for premultiplied colours
    LastPremultiplied = 33,
};

} // namespace ReRuv
