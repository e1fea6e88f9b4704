// Which of a device's formats serves each kind of texture.
#pragma once

#include "library/graphics/GraphRecords.h"
#include "library/image/ColorFormat.h"
#include "platform/gpu/RenderDevice.h"

#include <array>
#include <optional>

namespace ReRuv::D3D9 {

using Platform::PixelFormat;

enum FormatKind {
    ScreenColorKind = 0, // these three at the screen's depth, each in two places
    ScreenAlphaKind = 2,
    ScreenAlphaTestKind = 4,
    Color16Kind = 6, // each followed by its form of 32 bits
    Alpha16Kind = 8,
    AlphaTest16Kind = 10,
    Dxt1Kind = 12, // to Dxt5, then two kinds of blocks that are always unpacked
    // Four channels of 16 bits, of 16 and of 32 float bits; then one channel, and two, of 8 bits and of
    // these.
    ChannelKinds = 24,
    Target16Kind = 35,
    Target32Kind,
    AlphaTargetKind,
    TargetChannelKinds, // as `ChannelKinds`
    MaskColorKind = 49,
    MaskAlphaKind,
    FormatKindCount
};

using TextureFormats = std::array<PixelFormat, FormatKindCount>; // `None` where the device has none

// Logs each choice. Nothing when a kind is missing that every game needs.
std::optional<TextureFormats> ChooseTextureFormats(Platform::RenderDevice& device, PixelFormat screen);

// The format in which an image is kept; `None` when there is none.
PixelFormat FormatOfImage(Platform::RenderDevice& device, const TextureFormats& formats,
                          const GraphSetupParams& setup);

// How its pixels lie in memory; null for compressed formats and for depths.
const ColorFormat* GetColorFormat(PixelFormat format);

std::string LoggedName(PixelFormat format);

} // namespace ReRuv::D3D9
