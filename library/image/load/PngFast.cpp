// Our own PNG decoder: inflates the whole image at once, then undoes the filters and converts row by row
// while the row is still in the cache. Interlaced images are left to libpng.
#include "library/image/load/Loaders.h"
#include "library/image/load/PngFilters.h"
#include "library/image/load/PngPixels.h"

#include <libdeflate.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace ReRuv {
namespace {

using Bytes = std::span<const uint8_t>;

uint32_t BigEndian(const uint8_t* at) {
    return uint32_t(at[0]) << 24 | uint32_t(at[1]) << 16 | uint32_t(at[2]) << 8 | at[3];
}

constexpr uint32_t Type(const char (&name)[5]) {
    return uint32_t(name[0]) << 24 | uint32_t(name[1]) << 16 | uint32_t(name[2]) << 8 | uint32_t(name[3]);
}

struct PngFile {
    PngHeader header;
    std::vector<Bytes> data; // the IDAT chunks in order
    bool hasHeader = false;
};

bool ReadHeader(Bytes chunk, PngFile& png) {
    if (png.hasHeader || chunk.size() < 13) return false;
    png.hasHeader = true;
    png.header.width = BigEndian(chunk.data());
    png.header.height = BigEndian(chunk.data() + 4);
    png.header.bitDepth = chunk[8];
    png.header.colorType = chunk[9];
    // Compression, filters, interlacing.
    const bool plain = chunk[10] == 0 && chunk[11] == 0 && chunk[12] == 0;
    return plain && png.header.IsValid() && png.header.width && png.header.height;
}

bool ReadChunks(Bytes file, PngFile& png) {
    constexpr size_t SignatureSize = 8;
    for (size_t at = SignatureSize; at + 12 <= file.size();) {
        const size_t size = BigEndian(&file[at]);
        const uint32_t type = BigEndian(&file[at + 4]);
        if (size > file.size() - at - 12) return false;
        const Bytes chunk = file.subspan(at + 8, size);
        at += size + 12;
        switch (type) {
        case Type("IHDR"):
            if (!ReadHeader(chunk, png)) return false;
            break;
        case Type("PLTE"):
            if (!png.header.palette.empty()) return false;
            png.header.palette = chunk;
            break;
        case Type("tRNS"): png.header.transparency = chunk; break;
        case Type("IDAT"): png.data.push_back(chunk); break;
        case Type("IEND"): return png.hasHeader && !png.data.empty();
        }
    }
    return false;
}

// False unless the data give exactly as many bytes as the image needs.
bool Inflate(const std::vector<Bytes>& parts, uint8_t* out, size_t size) {
    std::vector<uint8_t> joined;
    Bytes packed = parts.front();
    if (parts.size() > 1) {
        size_t total = 0;
        for (Bytes part : parts) total += part.size();
        joined.reserve(total);
        for (Bytes part : parts) joined.insert(joined.end(), part.begin(), part.end());
        packed = joined;
    }
    const std::unique_ptr<libdeflate_decompressor, void (*)(libdeflate_decompressor*)> inflater(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    size_t used = 0; // asked for only so that bytes after the end of the data are allowed
    return inflater && libdeflate_zlib_decompress_ex(inflater.get(), packed.data(), packed.size(), out, size,
                                                     &used, nullptr) == LIBDEFLATE_SUCCESS;
}

// Deflate makes at most 1032 bytes of one; an image that claims more isn't worth its memory.
bool CanHold(const std::vector<Bytes>& parts, int64_t size) {
    int64_t packed = 0;
    for (Bytes part : parts) packed += int64_t(part.size());
    return size <= packed * 1032;
}

// For samples of 8 bits, of which only the order changes. Filters treat every channel alone, so the order may
// change first. The inflated rows lie where the image will be: each finished row ends before the next
// inflated one begins.
void FinishInPlace(const PngHeader& header, const uint8_t* rows, BaseImage& image) {
    const int64_t rowSize = header.RowSize();
    std::vector<uint8_t> samples(size_t(rowSize) + 1);
    const std::vector<uint8_t> zeros(size_t(rowSize) + 1);
    const uint8_t* above = zeros.data();
    for (int y = 0; y < image.height; ++y, rows += rowSize + 1) {
        const int filter = rows[0];
        std::memcpy(samples.data(), rows + 1, size_t(rowSize));
        ConvertPngRow(header, samples.data(), image, y);
        UnfilterPngRow(filter, image.Row(y), above, rowSize, image.format.bytesPerPixel);
        above = image.Row(y);
    }
}

void Finish(const PngHeader& header, uint8_t* rows, BaseImage& image) {
    const int64_t rowSize = header.RowSize();
    const std::vector<uint8_t> zeros(size_t(rowSize) + 1);
    const uint8_t* above = zeros.data();
    for (int y = 0; y < image.height; ++y, rows += rowSize + 1) {
        UnfilterPngRow(rows[0], rows + 1, above, rowSize, std::max(header.BitsPerPixel() / 8, 1));
        ConvertPngRow(header, rows + 1, image, y);
        above = rows + 1;
    }
}

} // namespace

bool LoadPngImageFast(std::span<const uint8_t> file, BaseImage& image) {
    PngFile png;
    if (!ReadChunks(file, png)) return false;
    const PngHeader& header = png.header;
    if (header.width > MaxImageSide || header.height > MaxImageSide || !SetupPngFormat(header, image.format))
        return false;
    const int64_t size = (header.RowSize() + 1) * header.height; // each row begins with its filter
    if (!CanHold(png.data, size) || !AllocateBaseImage(image, header.width, header.height, 0, false))
        return false;

    // One more byte in each buffer lets the filters read the last pixel as a 32-bit number.
    if (header.bitDepth == 8 && header.BitsPerPixel() == image.format.bytesPerPixel * 8) {
        if (!AllocatePixels(image, size + 1, false) || !Inflate(png.data, image.pixels, size_t(size)))
            return false;
        FinishInPlace(header, image.pixels, image);
        return true;
    }
    const std::unique_ptr<uint8_t, void (*)(void*)> rows(static_cast<uint8_t*>(std::malloc(size_t(size) + 1)),
                                                         std::free);
    if (!rows || !Inflate(png.data, rows.get(), size_t(size))) return false;
    Finish(header, rows.get(), image);
    return true;
}

} // namespace ReRuv
