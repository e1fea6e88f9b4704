/*
 * Asks the device which pixel formats it supports and records the first suitable candidate for
 * each kind of texture, then translates an image's setup into an entry of that table. `Chooser`
 * fills the table step by step, and the order matters: block formats fall back to colour formats
 * chosen before, and the kinds that follow the screen are copied last from finished entries. A
 * missing basic colour format ends the choice with an empty result, while a missing channel or
 * render target kind is logged and stays `None`. Separately, a table that is built once describes
 * how the pixels of a format lie in memory.
 */
#include "library/graphics/d3d9/TextureFormats.h"

#include "library/core/Log.h"

#include <algorithm>
#include <map>

namespace ReRuv::D3D9 {
namespace {

using enum PixelFormat;
using Platform::FormatUse;
using Candidates = std::array<PixelFormat, 4>; // the best first

struct ChannelKind {
    int count, bits;
    bool isFloat;
    Candidates texture, target = texture;
};

// The position of a row is its offset from `ChannelKinds` or `TargetChannelKinds`, so rows can't
// be reordered alone. The 11 rows fill 24 to 34 for textures and 38 to 48 for targets. Unused
// places in a short list are `None`, which `Choose` skips.
constexpr std::array<ChannelKind, 11> Channels = {{
    {4, 16, false, {A16B16G16R16}},
    {4, 16, true, {A16B16G16R16F}},
    {4, 32, true, {A32B32G32R32F, A16B16G16R16F}},
    {1, 8, false, {A8R8G8B8}, {L8, A8L8, A8R8G8B8}},
    {1, 16, false, {G16R16, A16B16G16R16}, {L16, G16R16, A16B16G16R16}},
    {1, 16, true, {R16F, G16R16F, A16B16G16R16F, A32B32G32R32F}},
    {1, 32, true, {R32F, G32R32F, A32B32G32R32F, A16B16G16R16F}},
    {2, 8, false, {A8R8G8B8}, {A8L8, A8R8G8B8}},
    {2, 16, false, {G16R16, A16B16G16R16}},
    {2, 16, true, {G16R16F, A16B16G16R16F, A32B32G32R32F}},
    {2, 32, true, {G32R32F, A32B32G32R32F, A16B16G16R16F}},
}};

// The formats that `GraphSetupParams::formatOverride` selects, from code 1 on.
constexpr std::array Overrides = {R8G8B8,        A8R8G8B8, X8R8G8B8,    R5G6B5,       X1R5G5B5,    A1R5G5B5,
                                  A4R4G4B4,      R3G3B2,   A8R3G3B2,    X4R4G4B4,     A2B10G10R10, G16R16,
                                  A8B8G8R8,      X8B8G8R8, A2R10G10B10, A16B16G16R16, R16F,        G16R16F,
                                  A16B16G16R16F, R32F,     G32R32F,     A32B32G32R32F};

// The smallest common format that can hold a rare one which the card lacks.
PixelFormat StandInFor(PixelFormat rare) {
    switch (rare) {
    case R3G3B2: return R5G6B5;
    case X4R4G4B4: return X1R5G5B5;
    case R8G8B8:
    case X8B8G8R8: return X8R8G8B8;
    case A8R3G3B2:
    case A8B8G8R8: return A8R8G8B8;
    case A2R10G10B10:
    case A2B10G10R10: return A16B16G16R16;
    default: return rare;
    }
}

struct MaskLayout {
    PixelFormat format;
    uint32_t red, green, blue, alpha = 0;
};

constexpr MaskLayout MaskLayouts[] = {
    {R8G8B8, 0xFF0000, 0xFF00, 0xFF},
    {X8R8G8B8, 0xFF0000, 0xFF00, 0xFF},
    {A8R8G8B8, 0xFF0000, 0xFF00, 0xFF, 0xFF000000},
    {X8B8G8R8, 0xFF, 0xFF00, 0xFF0000},
    {A8B8G8R8, 0xFF, 0xFF00, 0xFF0000, 0xFF000000},
    {R5G6B5, 0xF800, 0x07E0, 0x001F},
    {X1R5G5B5, 0x7C00, 0x03E0, 0x001F},
    {A1R5G5B5, 0x7C00, 0x03E0, 0x001F, 0x8000},
    {X4R4G4B4, 0x0F00, 0x00F0, 0x000F},
    {A4R4G4B4, 0x0F00, 0x00F0, 0x000F, 0xF000},
    {R3G3B2, 0xE0, 0x1C, 0x03},
    {A8R3G3B2, 0xE0, 0x1C, 0x03, 0xFF00},
    {A2R10G10B10, 0x3FF00000, 0xFFC00, 0x3FF, 0xC0000000},
    {A2B10G10R10, 0x3FF, 0xFFC00, 0x3FF00000, 0xC0000000},
};

class Chooser {
public:
    explicit Chooser(Platform::RenderDevice& device) : device(device) {}

    TextureFormats formats{};

    bool ChooseColors() {
        // `&&` stops at the first missing kind and also fixes the order: the 32-bit colour list
        // reads the 16-bit format that this call has just stored.
        return Required(Color16Kind, " 16bit ", {R5G6B5, X1R5G5B5}) &&
               Required(Color16Kind + 1, " 32bit ", {X8R8G8B8, formats[Color16Kind]}) &&
               Required(Alpha16Kind, "アルファ付き 16bit ", {A4R4G4B4, A8R8G8B8}) &&
               Required(Alpha16Kind + 1, "アルファ付き 32bit ", {A8R8G8B8, A4R4G4B4}) &&
               Required(AlphaTest16Kind, "アルファテスト用 16bit ", {A1R5G5B5, A8R8G8B8, A4R4G4B4}) &&
               Required(AlphaTest16Kind + 1, "アルファテスト用 32bit ", {A8R8G8B8, A1R5G5B5, A4R4G4B4});
    }

    void ChooseBlocks() {
        constexpr std::array Digits = {"１", "２", "３", "４", "５"};
        // Block kinds start out with the uncompressed alpha format, for images that must be
        // decompressed because the card lacks their block format. DXT1 has at most one bit of
        // alpha, so the alpha-test format is enough for it. The loop replaces the first five
        // entries where the card has the block format; the BC7 ones keep this value.
        std::fill_n(&formats[Dxt1Kind], int(BlockBc7Srgb), formats[Alpha16Kind + 1]);
        formats[Dxt1Kind] = formats[AlphaTest16Kind];
        for (size_t i = 0; i < Digits.size(); ++i) {
            const auto format = PixelFormat(size_t(Dxt1) + i);
            const bool exists = device.Supports(format, FormatUse::Texture);
            if (exists) formats[Dxt1Kind + i] = format;
            LogFormat("ＤＸＴ%sテクスチャフォーマットは%s", Digits[i],
                      exists ? LoggedName(format) + " です" : "使えません");
        }
    }

    void ChooseChannels(FormatUse use) {
        const bool isTarget = use == FormatUse::Target;
        int kind = isTarget ? TargetChannelKinds : ChannelKinds;
        for (const auto& [count, bits, isFloat, texture, target] : Channels) {
            const char* channels = count == 1 ? "１チャンネル" : count == 2 ? "２チャンネル" : "ABGR ";
            const char* purpose = !isTarget ? "" : count == 4 ? "描画用 " : "描画用";
            const std::string label =
                FormatText("%s%s%s %d ビット型", purpose, channels, isFloat ? "浮動小数点" : "整数", bits);
            std::string tightLabel = label;
            std::erase(tightLabel, ' ');
            // `kind` also moves on when no format is found, so that it stays in step with the rows
            // of `Channels`.
            if (!Choose(kind++, label, use, isTarget ? target : texture)) LogMissing(tightLabel);
        }
    }

    void ChooseTargets(PixelFormat screen) {
        const auto choose = [&](int kind, std::string_view label, const Candidates& candidates) {
            if (!Choose(kind, label, FormatUse::Target, candidates)) LogMissing(label);
        };
        choose(Target16Kind, "描画用 16bit ",
               {screen == R5G6B5 ? R5G6B5 : X1R5G5B5, X1R5G5B5, R5G6B5, X8R8G8B8});
        choose(Target32Kind, "描画用 32bit ", {X8R8G8B8, R5G6B5, X1R5G5B5});
        choose(AlphaTargetKind, "描画用アルファ付き 32bit ", {A8R8G8B8, A4R4G4B4});
    }

    // Both entries of a screen kind get the same format. With a 32-bit screen, entries 2 and 3
    // read 6 + 2 + 1 = 9, the 32-bit alpha kind; with a 16-bit screen they read 8. This must run
    // after `ChooseTargets`, whose result the mask colour copies.
    void FollowScreen(PixelFormat screen) {
        const size_t deep = screen == X8R8G8B8;
        for (size_t kind = ScreenColorKind; kind < Color16Kind; ++kind)
            formats[kind] = formats[Color16Kind + kind / 2 * 2 + deep];
        formats[MaskColorKind] = formats[Target16Kind + deep];
        formats[MaskAlphaKind] = formats[AlphaTest16Kind + deep];
    }

private:
    bool Choose(int kind, std::string_view label, FormatUse use, const Candidates& candidates) {
        const auto chosen = std::ranges::find_if(
            candidates, [&](PixelFormat format) { return format != None && device.Supports(format, use); });
        if (chosen == candidates.end()) return false;
        formats[size_t(kind)] = *chosen;
        const bool hasOtherName = *chosen == X1R5G5B5 && use == FormatUse::Target;
        // `starts_with` counts as 0 or 1 here, so one leading space is cut: " 16bit " is logged as
        // "16bit ".
        LogFormat("%sカラーフォーマットは %s です", label.substr(label.starts_with(' ')),
                  hasOtherName ? "D3DFMT_R5G5B5" : LoggedName(*chosen));
        return true;
    }

    bool Required(int kind, std::string_view label, const Candidates& candidates) {
        if (Choose(kind, label, FormatUse::Texture, candidates)) return true;
        LogFormat("使用できる%sカラーフォーマットが見つかりませんでした", label);
        return false;
    }

    static void LogMissing(std::string_view label) {
        LogFormat("使用できる%sカラーフォーマットがありませんでした", label);
    }

    Platform::RenderDevice& device;
};

// Zero means unset: four channels, and 16 bits for floats or 8 for integers. Four channels of 8
// bits are ordinary colours and have no row in `Channels`. One float channel without a bit count
// finds row 5, so kind 29, or 43 for a target. A combination without a row, such as three
// channels, gives an empty result.
std::optional<int> KindOfChannels(const GraphSetupParams& setup) {
    const int count = setup.channelCount ? setup.channelCount : 4;
    const int bits = setup.channelBits ? setup.channelBits : setup.floatFormat ? 16 : 8;
    if (count == 4 && bits == 8) return setup.renderTarget ? AlphaTargetKind : Alpha16Kind + 1;
    const auto kind = std::ranges::find_if(Channels, [&](const ChannelKind& channels) {
        return channels.count == count && channels.bits == bits && channels.isFloat == setup.floatFormat;
    });
    if (kind == Channels.end()) return {};
    return (setup.renderTarget ? TargetChannelKinds : ChannelKinds) + int(kind - Channels.begin());
}

// The order of the tests is a ranking: a render target ignores the block kind, and a block kind
// ignores alpha and keying. Any depth but 16 counts as 32. DXT3 gives 12 + 2 = 14.
std::optional<int> KindOfImage(const GraphSetupParams& setup) {
    if (setup.channelCount || setup.floatFormat) return KindOfChannels(setup);
    const int deep = setup.colorBits != 16;
    if (setup.renderTarget) return setup.alphaChannel ? AlphaTargetKind : Target16Kind + deep;
    if (setup.blockKind >= BlockDxt1 && setup.blockKind <= BlockBc7Srgb)
        return Dxt1Kind + setup.blockKind - BlockDxt1;
    if (setup.alphaChannel || setup.blendImage) return Alpha16Kind + deep;
    return (setup.keyed ? AlphaTest16Kind : Color16Kind) + deep;
}

std::map<PixelFormat, ColorFormat> MakeColorFormats() {
    std::map<PixelFormat, ColorFormat> all;
    for (const auto& [format, red, green, blue, alpha] : MaskLayouts)
        SetupColorFormatFromMasks(all[format], 8 * Platform::BytesPerUnit(format), red, green, blue, alpha);
    const auto channels = [&](PixelFormat format, int count) {
        // The bits of a pixel are shared equally: `G16R16` has 4 bytes, so 32 / 2 = 16 bits a
        // channel. The float flag relies on the integer formats listed below coming before `R16F`
        // in the enumeration.
        const int bits = 8 * Platform::BytesPerUnit(format) / count;
        SetupColorFormatFromMasks(all[format], 0, 0, 0, 0, 0, count, bits, format >= R16F);
    };
    for (const PixelFormat format : {R8, L8, L16, R16F, R32F}) channels(format, 1);
    for (const PixelFormat format : {A8L8, V8U8, G16R16, G16R16F, G32R32F}) channels(format, 2);
    for (const PixelFormat format : {A16B16G16R16, A16B16G16R16F, A32B32G32R32F}) channels(format, 4);
    return all;
}

} // namespace

std::optional<TextureFormats> ChooseTextureFormats(Platform::RenderDevice& device, PixelFormat screen) {
    Chooser chooser(device);
    if (!chooser.ChooseColors()) return {};
    chooser.ChooseBlocks();
    chooser.ChooseChannels(FormatUse::Texture);
    chooser.ChooseTargets(screen);
    chooser.ChooseChannels(FormatUse::Target);
    chooser.FollowScreen(screen);
    return chooser.formats;
}

PixelFormat FormatOfImage(Platform::RenderDevice& device, const TextureFormats& formats,
                          const GraphSetupParams& setup) {
    // Code 0 means no override, and code 1 is entry 0. A negative code turns into a huge unsigned
    // number, so the single range check rejects it too.
    if (const auto code = size_t(setup.formatOverride)) {
        if (code > Overrides.size()) return None;
        const PixelFormat wanted = Overrides[code - 1];
        const FormatUse use = setup.renderTarget ? FormatUse::Target : FormatUse::Texture;
        return device.Supports(wanted, use) ? wanted : StandInFor(wanted);
    }
    const auto kind = KindOfImage(setup);
    return kind ? formats[size_t(*kind)] : None;
}

const ColorFormat* GetColorFormat(PixelFormat format) {
    // Built on the first call and not changed afterwards, so the returned pointers stay valid.
    static const auto all = MakeColorFormats();
    const auto found = all.find(format);
    return found == all.end() ? nullptr : &found->second;
}

std::string LoggedName(PixelFormat format) { return "D3DFMT_" + std::string(Platform::FormatName(format)); }

} // namespace ReRuv::D3D9
