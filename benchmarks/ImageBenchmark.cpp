// Decoding PNG files against libpng, and conversions between the common formats against memcpy.
#include "authoring/TemporaryFolder.h"
#include "benchmarks/Comparison.h"
#include "library/image/ConvertBlit.h"
#include "library/image/SaveImage.h"
#include "library/image/load/Loaders.h"
#include "platform/system/Files.h"

#include <png.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <random>

using namespace ReRuv;

namespace {

// Flat shapes with soft shading and a little noise, as drawn pictures have them.
BaseImage MakePicture(int width, int height, bool alpha) {
    BaseImage image;
    (alpha ? MakeBaseImageARGB8 : MakeBaseImageXRGB8)(width, height, image);
    // Seeded alike in each call, so calls with the same arguments give identical pictures.
    std::minstd_rand random(1);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Cuts the picture into cells of 40 x 56 pixels with one of 11 shapes each. At (100,
            // 60) the shape is (14 + 13) % 11 = 5 and the shade (20 + 4) / 3 = 8, which makes red
            // 108, green 144 and blue 98. No channel can exceed 255 and spill into its neighbour:
            // red reaches at most 231.
            const int shape = (x / 40 * 7 + y / 56 * 13) % 11, shade = (x % 40 + y % 56) / 3;
            const int noise = shape % 3 == 0 ? int(random() % 5) : 0;
            const int outside = shape == 4 && alpha;
            const uint32_t pixel = outside ? 0
                                           : 0xFF000000u | uint32_t(shape * 20 + shade + noise) << 16 |
                                                 uint32_t(200 - shape * 12 + shade / 2) << 8 |
                                                 uint32_t(90 + shade + noise);
            std::memcpy(image.At(x, y), &pixel, 4);
        }
    return image;
}

void DecodeOurselves(const std::vector<uint8_t>& file) {
    BaseImage image;
    if (!LoadPngImageFast(file, image)) std::abort();
    benchmark::DoNotOptimize(image.pixels);
}

// Decodes to the same order of bytes in a pixel as our own loader.
void DecodeWithLibpng(const std::vector<uint8_t>& file) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The part of the file not read yet. libpng asks for its input piece by piece, and the
    // callback reaches this variable through the pointer, copies from its front and moves it on.
    // It therefore has to live until reading has ended.
    std::span<const uint8_t> rest = file;
    png_set_read_fn(png, &rest, [](png_structp reader, png_bytep out, size_t count) {
        auto& left = *static_cast<std::span<const uint8_t>*>(png_get_io_ptr(reader));
        std::memcpy(out, left.data(), count);
        left = left.subspan(count);
    });
    png_read_info(png, info);
    png_set_bgr(png);
    // Has to come after png_set_bgr and before the row size is asked for, because it applies the
    // chosen conversion to the values in info.
    png_read_update_info(png, info);
    const size_t rowSize = png_get_rowbytes(png, info), height = png_get_image_height(png, info);
    // Left uninitialized, so that no time goes into zeroing memory that png_read_image then fills
    // completely.
    const auto pixels = std::make_unique_for_overwrite<uint8_t[]>(rowSize * height);
    std::vector<png_bytep> rows(height);
    for (size_t y = 0; y < height; ++y) rows[y] = &pixels[y * rowSize];
    png_read_image(png, rows.data());
    png_read_end(png, nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
    benchmark::DoNotOptimize(pixels.get());
}

void ComparePng(const std::string& name, int width, int height, bool alpha) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture.png";
    SaveBaseImagePngFile(path, MakePicture(width, height, alpha), 6);
    // Reads the file into memory because the folder is deleted when this function returns, long
    // before RunComparisons calls the two functions. The shared pointer keeps the bytes alive for
    // them and leaves disk access out of the measurement.
    const auto file = std::make_shared<std::vector<uint8_t>>(Platform::ReadWholeFile(path).value());
    Compare("png " + name, [=] { DecodeOurselves(*file); }, {{"libpng", [=] { DecodeWithLibpng(*file); }}});
}

using Setup = void (*)(ColorFormat&);

// The peer copies a 32-bit picture of the same size.
void CompareConversion(const std::string& name, Setup source, Setup target, bool keyed = false) {
    constexpr int Width = 1280, Height = 720;
    ColorFormat sourceFormat, targetFormat;
    source(sourceFormat);
    target(targetFormat);
    const auto picture = std::make_shared<BaseImage>(MakePicture(Width, Height, true));
    // A target of its own for memcpy, so that the peer touches neither image of the conversion. It
    // moves 3,686,400 bytes whatever the two formats are.
    const auto copy = std::make_shared<BaseImage>(MakePicture(Width, Height, true));
    const auto from = std::make_shared<BaseImage>(), to = std::make_shared<BaseImage>();
    MakeBaseImageWithFormat(Width, Height, sourceFormat, *from);
    MakeBaseImageWithFormat(Width, Height, targetFormat, *to);
    // Brings the picture into the source format once, before the measurement, so that the timed
    // conversion has real content to read.
    CopyBaseImageAt(0, 0, *picture, *from);
    Compare(name,
            [=] {
                ConvertColorFormatBlt(*to, 0, 0, *from, {0, 0, Width, Height}, {.keyToAlpha = keyed});
            },
            {{"memcpy", [=] { std::memcpy(copy->pixels, picture->pixels, size_t(Width) * Height * 4); }}});
}

} // namespace

int main(int argc, char** argv) {
    // The large picture has 75 times the pixels of the small one, so the second comparison shows
    // more of the fixed cost per file.
    ComparePng("screen, alpha", 1280, 720, true);
    ComparePng("character, alpha", 96, 128, true);

    CompareConversion("RGB24 to XRGB8", SetupColorFormatRGB24, SetupColorFormatXRGB8);
    CompareConversion("RGB24 to ARGB8, keyed", SetupColorFormatRGB24, SetupColorFormatARGB8, true);
    CompareConversion("ARGB8 to XRGB8", SetupColorFormatARGB8, SetupColorFormatXRGB8);
    CompareConversion("ARGB8 to R5G6B5", SetupColorFormatARGB8, SetupColorFormatR5G6B5);
    CompareConversion("palette to XRGB8", SetupColorFormatGrayPalette, SetupColorFormatXRGB8);
    return RunComparisons(argc, argv);
}
