/*
 * Builds the run table and the premultiplied colours of an image row by row, and finds the place
 * of a view's row in the latter. `RefreshSideBuffers` must get the whole image, since
 * `PremultipliedRow` counts in rows of the full width.
 */
#include "library/graphics/software/SideBuffers.h"

namespace ReRuv {
namespace {

PixelRun::Class ClassOf(const SoftwarePixels& shared, uint32_t pixel) {
    if (!shared.alpha) return pixel == shared.transparentColor ? PixelRun::Clear : PixelRun::Opaque;
    const uint32_t alpha = FieldsOf(shared.format).AlphaOf(pixel);
    return alpha == 0 ? PixelRun::Clear : alpha == 255 ? PixelRun::Opaque : PixelRun::Translucent;
}

uint32_t Premultiply(const SoftwarePixels& shared, uint32_t pixel) {
    const PixelFields& fields = FieldsOf(shared.format);
    const uint32_t alpha = fields.AlphaOf(pixel);
    uint32_t result = alpha << fields.alphaShift;
    // The shift divides by 256, so a 32-bit channel of 200 at alpha 255 becomes 199.
    for (const PixelField& field : fields.colors)
        result |= uint32_t(field.Of(pixel)) * alpha >> 8 << field.shift;
    return result;
}

} // namespace

void RefreshSideBuffers(SoftwareImage& image) {
    SoftwarePixels& shared = *image.shared;
    if (!shared.keepsSideBuffers) return;
    shared.skipTable.clear();
    shared.premultiplied.clear();
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width;) {
            const PixelRun::Class kind = ClassOf(shared, image.RawPixel(x, y));
            const int start = x++;
            // Longer runs are split: 100 opaque pixels give 0x7F for 64 and 0x63 for 36.
            while (x < image.width && x - start < PixelRun::MaximumLength &&
                   ClassOf(shared, image.RawPixel(x, y)) == kind)
                ++x;
            shared.skipTable.push_back(PixelRun::Pack(kind, x - start));
        }
        // The class bits of this byte are 3, which no run uses.
        shared.skipTable.push_back(PixelRun::EndOfRow);
        for (int x = 0; shared.alpha && x < image.width; ++x)
            shared.premultiplied.push_back(Premultiply(shared, image.RawPixel(x, y)));
    }
    shared.sideBuffersValid = true;
}

const uint32_t* PremultipliedRow(const SoftwareImage& view, int y) {
    const SoftwarePixels& shared = *view.shared;
    if (!shared.sideBuffersValid || shared.premultiplied.empty()) return nullptr;
    // With a pitch of 64 bytes, 4 bytes per pixel and a width of 10, offset 136 is row 2, column
    // 2, thus entry 22.
    const ptrdiff_t offset = view.At(0, y) - shared.origin;
    return shared.premultiplied.data() + offset / shared.pitch * shared.size.width +
           offset % shared.pitch / shared.bytesPerPixel;
}

} // namespace ReRuv
