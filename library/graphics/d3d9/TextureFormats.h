// Chooses the device's format for each kind of texture.
#pragma once

#include "library/graphics/GraphRecords.h"
#include "library/image/ColorFormat.h"
#include "platform/gpu/RenderDevice.h"

#include <array>
#include <optional>

namespace ReRuv::D3D9 {

using Platform::PixelFormat;

enum FormatKind {
    ScreenColorKind = 0, // these three follow the screen's colour depth, and take two entries each
    ScreenAlphaKind = 2,
    ScreenAlphaTestKind = 4,
    Color16Kind = 6, // each of these three is followed by its 32-bit variant
    Alpha16Kind = 8,
    AlphaTest16Kind = 10,
    Dxt1Kind = 12, // DXT1 to DXT5, then two BC7 formats, which are always decompressed
    // Numbers in place of colours: four channels of 16 bits, 16-bit floats and 32-bit floats; then one
    // channel of 8 bits and of the same three; then two channels likewise.
    ChannelKinds = 24,
    Target16Kind = 35,
    Target32Kind,
    AlphaTargetKind,
    TargetChannelKinds, // render targets in the order of `ChannelKinds`
    MaskColorKind = 49,
    MaskAlphaKind,
    FormatKindCount
};

using TextureFormats = std::array<PixelFormat, FormatKindCount>; // `None` for kinds that the device lacks

// Logs each choice. Empty when the device lacks a kind that every game needs.
std::optional<TextureFormats> ChooseTextureFormats(Platform::RenderDevice& device, PixelFormat screen);

// The format in which an image is kept; `None` when there is none.
PixelFormat FormatOfImage(Platform::RenderDevice& device, const TextureFormats& formats,
                          const GraphSetupParams& setup);

// The memory layout of a format's pixels; null for compressed and depth formats.
const ColorFormat* GetColorFormat(PixelFormat format);

std::string LoggedName(PixelFormat format);

} // namespace ReRuv::D3D9
