/*
 * Turns the bytes of an image file into an image by offering them to a table of loaders until one
 * succeeds, then mirrors the result and multiplies it with its alpha if asked. The other ways in,
 * by path, with a second alpha file or to a DIB, all lead to the overload that takes bytes. The
 * default transparent colour is the one value shared between calls; it is copied into the
 * parameters when they are set up.
 */
#include "library/image/LoadChain.h"

#include "library/files/FileStream.h"
#include "library/files/Signature.h"
#include "library/image/BlockCompression.h"
#include "library/image/ConvertBlit.h"
#include "library/image/ImageDrawing.h"
#include "library/image/Premultiply.h"
#include "library/image/load/Loaders.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <string>

namespace ReRuv {
namespace {

struct ImageFormat {
    Signature signature; // empty: any file may be of this format
    ImageLoaderFunction load;
};

// The order matters. The fast PNG loader comes first and the other gets what it refuses. Rows
// without a signature are offered every file that reaches them, so `LoadTgaImage` must itself
// refuse foreign data such as DDS. The icon signature gives its length because its text contains
// zero bytes.
constexpr ImageFormat ImageLoaderTable[] = {
    {{"BM"}, LoadBmpImage},
    {{"\xFF\xD8"}, LoadJpegImage},
    {{"\x89PNG\r\n\x1A\n"}, LoadPngImageFast},
    {{"\x89PNG\r\n\x1A\n"}, LoadPngImage},
    {{}, LoadTgaImage}, // after the common formats that have a signature
    {{"DDS"}, LoadDdsImage},
    {{"II"}, LoadTiffImage},
    {{"MM"}, LoadTiffImage},
    {{"BGRA"}, LoadBgraImage},
    {{"DBIM"}, LoadDbimImage},
    {{"GIF8"}, LoadImageWithWic},
    {{"WEBP", 8}, LoadImageWithWic},
    {{{"\0\0\1\0", 4}}, LoadImageWithWic}, // icons
    {{}, LoadImageWithWic},
};

bool RunImageLoaders(std::span<const uint8_t> file, BaseImage& image) {
    ImageLoaderFunction tried = nullptr; // some loaders stand in several rows
    for (const auto& [signature, load] : ImageLoaderTable) {
        // Skips a loader that has just failed: a broken GIF goes to `LoadImageWithWic` once, not
        // again in the last row.
        if (load == tried || !signature.IsIn(file)) continue;
        // Clears what a failed loader may have left behind.
        image = {};
        if (load(file, image)) return true;
        tried = load;
    }
    return false;
}

bool ReplaceTransparentColor(BaseImage& image, uint32_t color) {
    BaseImage result;
    if (DecompressBaseImageDXT(image) < 0 || MakeBaseImageARGB8(image.width, image.height, result) < 0)
        return false;
    CopyBaseImageAt(0, 0, image, result);
    // Opaque pixels carry alpha 255, so the key gets it too: 0xFF00FF is sought as 0xFFFF00FF.
    // Holes become 0 in all channels, and opaque pixels need no multiplying, so the result is
    // already premultiplied.
    const uint32_t hole = color | 0xFF000000, nothing = 0;
    for (int y = 0; y < result.height; ++y)
        for (int x = 0; x < result.width; ++x)
            if (std::memcmp(result.At(x, y), &hole, 4) == 0) std::memcpy(result.At(x, y), &nothing, 4);
    image = std::move(result);
    return true;
}

// "face.png" gives "face_a.png".
std::string AlphaFileName(std::string_view path) {
    const size_t name = path.find_last_of("/\\") + 1; // 0 without a folder
    const size_t dot = path.rfind('.');
    // A dot before the name belongs to a folder: "my.dir/face" gives "my.dir/face_a".
    const size_t end = dot == path.npos || dot < name ? path.size() : dot;
    return std::string(path.substr(0, end)) + "_a" + std::string(path.substr(end));
}

template <class PathOrFile>
std::optional<Bitmap> LoadDib(const PathOrFile& source, bool mirror, ColorFormat* wanted) {
    Bitmap loaded;
    if (LoadImageWithDefaultParams(source, loaded) < 0) return std::nullopt;
    // Mirroring is left to `CreateDIBGraph`; the default parameters don't mirror, so it isn't done
    // twice.
    return CreateDIBGraph(loaded.info, loaded.rows, mirror, wanted);
}

std::atomic<uint32_t> defaultTransparentColor = 0; // loader threads read it

} // namespace

bool HasImageSignature(std::span<const uint8_t> start) {
    return std::ranges::any_of(ImageLoaderTable, [&](const ImageFormat& format) {
        // Empty signatures would match any file. The 12 bytes are needed for "WEBP", which ends
        // there.
        return !format.signature.text.empty() && format.signature.IsIn(start);
    });
}

ImageLoadParams SetupDefaultImageLoadParams() { return {.transparentColor = defaultTransparentColor}; }

void SetDefaultLoadTransparentColor(uint32_t color) { defaultTransparentColor = color; }

int LoadImageToBaseImage(const ImageLoadParams& params, std::span<const uint8_t> file, BaseImage& image) {
    // Work is done on a local image, so `image` keeps its contents on every failure.
    BaseImage loaded;
    if (file.empty() || !RunImageLoaders(file, loaded)) return -1;
    if (params.mirror) {
        // Must come first, as `MirrorBaseImageX` leaves compressed images unchanged.
        DecompressBaseImageDXT(loaded);
        MirrorBaseImageX(loaded);
    }
    if (params.convertToPremultipliedAlpha) {
        // The key colour is used only for images without alpha bits; all others are multiplied
        // with their own alpha.
        const bool keyed = loaded.format.alpha.width == 0 && params.useTransparentColor;
        const bool done = keyed ? ReplaceTransparentColor(loaded, params.transparentColor & 0xFFFFFF)
                                : PremultiplyBaseImageAlpha(loaded) == 0;
        if (!done) return -1;
    }
    image = std::move(loaded);
    return 0;
}

int LoadImageToBaseImage(const ImageLoadParams& params, std::string_view path, BaseImage& image) {
    const std::unique_ptr<FileStream> stream = OpenFileStream(path);
    if (!stream) return -1;
    // Data already in memory is decoded from there without being read again.
    if (!stream->Memory().empty()) return LoadImageToBaseImage(params, stream->Memory(), image);
    return LoadImageToBaseImage(params, stream->ReadRest(), image);
}

int LoadImageWithAlphaFile(const ImageLoadParams& params, std::string_view path, BaseImage& color,
                           BaseImage& alpha) {
    if (LoadImageToBaseImage(params, path, color) < 0) return -1;
    // 1 also covers a second file that exists but can't be decoded; `alpha` is then left as it
    // was.
    return LoadImageToBaseImage(params, AlphaFileName(path), alpha) < 0 ? 1 : 0;
}

int LoadImageWithAlphaFile(const ImageLoadParams& params, std::span<const uint8_t> file,
                           std::span<const uint8_t> alphaFile, BaseImage& color, BaseImage& alpha) {
    if (LoadImageToBaseImage(params, file, color) < 0) return -1;
    // An empty `alphaFile` counts as unreadable and so gives 1.
    return LoadImageToBaseImage(params, alphaFile, alpha) < 0 ? 1 : 0;
}

std::optional<Bitmap> LoadImageToDIB(std::span<const uint8_t> file, bool mirror, ColorFormat* wanted) {
    return LoadDib(file, mirror, wanted);
}

std::optional<Bitmap> LoadImageFileToDIB(std::string_view path, bool mirror, ColorFormat* wanted) {
    return LoadDib(path, mirror, wanted);
}

} // namespace ReRuv
