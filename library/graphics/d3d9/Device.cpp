/*
 * Opens the card, settles its limits and formats, and makes the textures that stand for the
 * screen. `Open` asks for the capabilities and depth formats first, because `ChangeScreen` needs
 * them to size and create its textures. The screen picture and the depth buffer come from
 * `CreateCleared`, and the members are replaced only when both exist. The brightness table is
 * built separately, when it is first asked for.
 */
#include "library/graphics/d3d9/Device.h"

#include "library/core/Log.h"
#include "library/image/ColorValue.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace ReRuv::D3D9 {
namespace {

using enum PixelFormat;
using Platform::FormatUse;

// Stands in for a size limit that the card reports as 0.
constexpr int UnknownTextureLimit = 256;
constexpr int VolumeSide = 128, VolumeBlackSide = 8; // colours with all channels below this count as black

// Both kinds of shader must reach a version, so the lower one counts: vertex 0x300 with pixel
// 0x200 gives 200. Below 0x200 the result is 0, and the rest of the back end takes that as no
// shaders.
int GetShaderVersion(const Platform::DeviceCaps& caps) {
    const int version = std::min(caps.vertexShaderVersion, caps.pixelShaderVersion);
    return version >= 0x300 ? 300 : version >= 0x200 ? 200 : 0;
}

bool WriteBrightnessSlices(Platform::RenderDevice& card, const SharedTexture& volume) {
    std::vector<uint32_t> slice(VolumeSide * VolumeSide);
    for (int z = 0; z < VolumeSide; ++z) {
        auto texel = slice.begin();
        for (int y = 0; y < VolumeSide; ++y)
            for (int x = 0; x < VolumeSide; ++x) {
                // Steps of 2 spread the 128 positions over 0 to 254. Position (7, 0, 0) counts as
                // black and becomes white, while (8, 0, 0) is the colour (16, 0, 0) and becomes
                // full red.
                const bool isBlack = std::max({x, y, z}) < VolumeBlackSide;
                *texel++ = ColorToFullBrightness(isBlack ? 0 : PackColorARGB(2 * x, 2 * y, 2 * z, 255));
            }
        if (!card.Write({volume, 0, z}, {0, 0, VolumeSide, VolumeSide}, slice.data(), 4 * VolumeSide))
            return false;
    }
    return true;
}

// Clears a surface whose format can't be a render target.
void WriteZeros(Platform::RenderDevice& card, const Platform::Surface& surface) {
    const int pitch = surface.Width() * Platform::BytesPerUnit(surface.texture->description.format);
    const std::vector<uint8_t> zeros(size_t(pitch) * size_t(surface.Height()));
    card.Write(surface, WholeOf(surface), zeros.data(), pitch);
}

} // namespace

IntSize SizeOf(const Platform::Texture& texture) {
    return {texture.description.width, texture.description.height};
}

// 640x480 becomes 1024x512. A side of 0 becomes 1.
IntSize PowersOfTwo(IntSize size) {
    return {int(std::bit_ceil(unsigned(size.width))), int(std::bit_ceil(unsigned(size.height)))};
}

uint32_t ColorToFullBrightness(uint32_t color) {
    const auto [red, green, blue, alpha] = UnpackColorARGB(color);
    const int largest = std::max({red, green, blue});
    // Black has no largest channel to divide by.
    if (largest == 0) return PackColorARGB(255, 255, 255, 255);
    // Divisions round down: 64, 32, 16 becomes 255, 127, 63.
    return PackColorARGB(red * 255 / largest, green * 255 / largest, blue * 255 / largest, 255);
}

// Closing first also drops the old screen picture, so `ChangeScreen` finds nothing to keep. The
// second close is needed because a failure can come after the card was opened.
bool Device::Open(const ScreenMode& mode) {
    Close();
    if (CreateDeviceAndCaps(mode) && ChangeScreen(mode)) return true;
    Close();
    return false;
}

bool Device::CreateDeviceAndCaps(const ScreenMode& mode) {
    card = Platform::OpenRenderDevice({.report = [](std::string_view text) { LogFormat("%s", text); }});
    if (!card) return false;
    caps = card->Caps();
    if (caps.maxTextureWidth == 0) caps.maxTextureWidth = UnknownTextureLimit;
    if (caps.maxTextureHeight == 0) caps.maxTextureHeight = UnknownTextureLimit;
    // The card may offer more targets than the platform layer handles.
    caps.renderTargets = std::min(caps.renderTargets, Platform::MaxRenderTargets);
    shaderModel = GetShaderVersion(caps);
    LogFormat("Driver:%s  Description:%s", caps.driver, caps.description);
    LogFormat("画面のフォーマットは %s です", LoggedName(ScreenFormatFor(mode)));
    // `ChangeScreen` creates the depth buffer with one of these formats, so they must be known
    // before it runs.
    ChooseDepthFormats();
    const auto chosen = ChooseTextureFormats(*card, ScreenFormatFor(mode));
    if (!chosen) return false;
    formats = *chosen;
    LogCaps();
    return true;
}

PixelFormat Device::ScreenFormatFor(const ScreenMode& mode) const {
    // A 16-bit screen is a wish: without support for it as a target, the screen gets 32 bits.
    return mode.bits == 16 && card->Supports(R5G6B5, FormatUse::Target) ? R5G6B5 : X8R8G8B8;
}

bool Device::CheckDepthFormat(PixelFormat format) const { return card->Supports(format, FormatUse::Target); }

// D16 is taken without a test and is the last resort for the other two. A card that has only D24X8
// besides uses it for both 24 and 32 bits. The order of the array must match the indices in
// `DepthFormat`.
void Device::ChooseDepthFormats() {
    const auto best = [&](PixelFormat first, PixelFormat second) {
        return CheckDepthFormat(first) ? first : CheckDepthFormat(second) ? second : D16;
    };
    depthFormats = {D16, best(D24X8, D32), best(D32, D24X8)};
    for (const int bits : {16, 24, 32})
        LogFormat("%dbit Zバッファフォーマットは %s です", bits, LoggedName(DepthFormat(bits)));
}

void Device::LogCaps() const {
    // The message stops in the middle of a verb, and the last argument completes it as "can" or
    // "cannot".
    for (const PixelFormat format : {A8R8G8B8, X8R8G8B8, R5G6B5, A1R5G5B5, X1R5G5B5})
        LogFormat("%s カラーフォーマットは頂点テクスチャフェッチに使用でき%s", Platform::FormatName(format),
                  card->Supports(format, FormatUse::VertexTexture) ? "ます" : "ません");
    LogFormat("一度に描画できるプリミティブの最大数:%d", caps.maxPrimitives);
    LogFormat("対応している最大頂点インデックス:%d", caps.maxVertexIndex);
    LogFormat("同時にレンダリングできるバッファの数:%d", caps.renderTargets);
    LogFormat("最大テクスチャサイズ　幅:%d 高さ:%d", caps.maxTextureWidth, caps.maxTextureHeight);
    LogFormat("テクスチャステージテンポラリレジスタ：%s", caps.temporaryStage ? "使用可" : "使用不可");
    // `Backend::EmulatesSubtract` decides by the same flag.
    LogFormat("減算合成のハードウェア対応：%s", caps.blendOperations ? "ネイティブ" : "エミュレート");
    LogFormat("ハードウェア頂点シェーダーバージョンコード：%x", caps.vertexShaderVersion);
    LogText("エミュレーション頂点シェーダーバージョンコード：エミュレーション無し\n");
    LogFormat("ピクセルシェーダーバージョンコード：%x", caps.pixelShaderVersion);
    LogText("バックバッファはロックできません\n");
}

bool Device::ChangeScreen(const ScreenMode& mode) {
    // The new textures stay in locals until both exist, so a failure leaves the old screen
    // untouched.
    const SharedTexture depth = SetupDepthBuffer(mode.size);
    const SharedTexture picture = depth ? SetupSubBackBuffer(mode) : nullptr;
    if (!picture) return false;
    if (subBackBuffer) {
        // Only the part that both sizes share is copied. From 640x480 to 800x600 the whole old
        // picture is kept at the top left, and the rest stays 0. `screen` still has to hold the
        // old size here, so it is set afterwards.
        const Platform::PixelRect kept{0, 0, std::min(screen.size.width, mode.size.width),
                                       std::min(screen.size.height, mode.size.height)};
        card->Copy({subBackBuffer}, kept, {picture}, kept);
    }
    depthBuffer = depth;
    subBackBuffer = picture;
    screen = mode;
    screenFormat = picture->description.format;
    return true;
}

SharedTexture Device::SetupDepthBuffer(IntSize screenSize) const {
    LogText("Ｚバッファを作成します.... ");
    // The sides are rounded up even if the card takes any size: 800x600 gets 1024x1024. So the
    // buffer is at least as large as the screen picture.
    const auto [width, height] = TextureSizeFor(PowersOfTwo(screenSize));
    const SharedTexture depth = CreateCleared({width, height, DepthFormat(16)});
    LogText(depth ? "成功\n" : "Ｚバッファの作成に失敗しました\n");
    return depth;
}

SharedTexture Device::SetupSubBackBuffer(const ScreenMode& mode) const {
    const auto [width, height] = TextureSizeFor(mode.size);
    const PixelFormat format = ScreenFormatFor(mode);
    const SharedTexture picture = CreateCleared({width, height, format});
    if (picture) return picture;
    LogFormat("サブバックバッファ用テクスチャの作成に失敗しました  Format:%d  SizeX:%d  SizeY:%d ", format,
              width, height);
    LogText("サブバックバッファの作成に失敗しました\n");
    return nullptr;
}

IntSize Device::TextureSizeFor(IntSize used, int levels) const {
    // Cards with conditional sizes take any size only for textures with a single level.
    const bool anySize = !caps.powersOfTwoOnly || (caps.conditionalSizes && levels <= 1);
    const IntSize size = anySize ? used : PowersOfTwo(used);
    const int side = std::max(size.width, size.height);
    // Squaring comes last, so the sides stay powers of two where they must be: 300x200 becomes
    // 512x256 and then 512x512.
    return caps.squaresOnly ? IntSize{side, side} : size;
}

SharedTexture Device::CreateCleared(const Platform::TextureDescription& description) const {
    const SharedTexture texture = card->CreateTexture(description);
    if (!texture) return nullptr;
    const bool canFill = card->Supports(description.format, FormatUse::Target);
    const Platform::Float4 empty{IsDepth(description.format) ? 1.0f : 0.0f};
    // A cube has six faces to clear, and every level of each is cleared separately.
    for (int face = 0; face < (description.shape == Platform::TextureShape::Cube ? 6 : 1); ++face)
        for (int level = 0; level < description.levels; ++level) {
            const Platform::Surface surface{texture, level, face};
            if (!canFill || !card->Fill(surface, WholeOf(surface), empty)) WriteZeros(*card, surface);
        }
    return texture;
}

const SharedTexture& Device::BrightnessVolume() {
    if (brightnessVolume || shaderModel == 0) return brightnessVolume;
    const SharedTexture volume = card->CreateTexture(
        {VolumeSide, VolumeSide, X8R8G8B8, 1, Platform::TextureShape::Volume, VolumeSide});
    // The member is set only when every slice was written, so a half-filled table is never handed
    // out. After a failure it stays null, and the next call tries again.
    if (volume && WriteBrightnessSlices(*card, volume))
        brightnessVolume = volume;
    else
        LogFormat("RGBカラーを輝度を最大にしたRGB値に変換するための%sに失敗しました",
                  volume ? "転送元用ボリュームテクスチャのロック" : "ボリュームテクスチャの作成");
    return brightnessVolume;
}

} // namespace ReRuv::D3D9
