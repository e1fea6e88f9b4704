#include "library/image/ConvertBlit.h"
#include "library/image/Premultiply.h"
#include "library/image/load/Loaders.h"

#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace ReRuv {
namespace {

struct TiffStreamState {
    std::span<const uint8_t> file;
    uint64_t position = 0;
};

TiffStreamState& Stream(thandle_t handle) { return *static_cast<TiffStreamState*>(handle); }

tmsize_t TiffStreamRead(thandle_t handle, void* out, tmsize_t size) {
    TiffStreamState& stream = Stream(handle);
    const uint64_t left = stream.file.size() - std::min<uint64_t>(stream.position, stream.file.size());
    const size_t count = size_t(std::min<uint64_t>(left, uint64_t(std::max<tmsize_t>(size, 0))));
    if (count > 0) std::memcpy(out, &stream.file[stream.position], count);
    stream.position += count;
    return tmsize_t(count);
}

toff_t TiffStreamSeek(thandle_t handle, toff_t offset, int origin) {
    TiffStreamState& stream = Stream(handle);
    const uint64_t from = origin == SEEK_CUR ? stream.position : origin == SEEK_END ? stream.file.size() : 0;
    return stream.position = from + offset;
}

tmsize_t TiffStreamWrite(thandle_t, void*, tmsize_t size) { return size; }
int TiffStreamClose(thandle_t) { return 0; }
toff_t TiffStreamSize(thandle_t handle) { return Stream(handle).file.size(); }
int Silent(TIFF*, void*, const char*, const char*, va_list) { return 1; }

using Tiff = std::unique_ptr<TIFF, void (*)(TIFF*)>;

Tiff Open(TiffStreamState& stream) {
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(TIFFOpenOptionsAlloc(),
                                                                               TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), Silent, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), Silent, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), MaxImageBytes);
    return {TIFFClientOpenExt("Read", "rm", &stream, TiffStreamRead, TiffStreamWrite, TiffStreamSeek,
                              TiffStreamClose, TiffStreamSize, nullptr, nullptr, options.get()),
            TIFFClose};
}

// libtiff delivers the colours of an image with alpha premultiplied.
bool HasMultipliedColors(TIFF* tiff) {
    uint16_t count = 0;
    uint16_t* kinds = nullptr;
    return TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) && count > 0 &&
           (kinds[0] == EXTRASAMPLE_ASSOCALPHA || kinds[0] == EXTRASAMPLE_UNASSALPHA);
}

} // namespace

bool LoadTiffImage(std::span<const uint8_t> file, BaseImage& image) {
    TiffStreamState stream{file};
    const Tiff tiff = Open(stream);
    uint32_t width = 0, height = 0;
    if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height))
        return false;
    constexpr int64_t PixelsOfAByte = 8 * 1032; // deflated black and white
    if (int64_t(width) * height > MostPixelsOfFile(file.size(), PixelsOfAByte)) return false;
    SetupColorFormatARGB8(image.format);
    if (!AllocateBaseImage(image, width, height)) return false;
    if (!TIFFReadRGBAImageOriented(tiff.get(), width, height, reinterpret_cast<uint32_t*>(image.pixels),
                                   ORIENTATION_TOPLEFT, 1))
        return false;

    ColorFormat delivered; // red in the lowest byte
    SetupColorFormatABGR8(delivered);
    ConvertColorFormatBlt(image, 0, 0, SourcePixels(image.pixels, image.pitch, delivered),
                          {0, 0, image.width, image.height});
    if (HasMultipliedColors(tiff.get())) {
        const AlphaTable& straight = UnpremultiplyTable();
        uint8_t* pixel = image.pixels;
        for (int64_t i = int64_t(image.width) * image.height; i > 0; --i, pixel += 4)
            for (int channel = 0; channel < 3; ++channel) pixel[channel] = straight[pixel[channel]][pixel[3]];
    }
    return true;
}

} // namespace ReRuv
