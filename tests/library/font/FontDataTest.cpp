/*
 * Builds a small font file in memory, byte by byte, and checks that it is read, drawn and refused
 * correctly. FontFile writes the body with its two glyphs, packs it and puts a header before it
 * and the pixel data behind it. The tests then read the result directly, turn it into a font
 * handle, or cut and damage it.
 */
#include "library/font/FontData.h"
#include "authoring/ArchiveWriter.h"
#include "library/files/ByteWriter.h"
#include "library/font/TextCalls.h"
#include "tests/support/DrawnScreen.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

// Writes one glyph record of 32 bytes. The offset counts from the start of the pixel data, so the
// second glyph begins at 4, right behind the four plain bytes of the first.
void Glyph(ByteWriter& body, uint32_t code, bool packed, uint32_t offset) {
    body.U32(code);
    body.U8(packed), body.U8(0);
    body.U16(1), body.U16(2), body.U16(9); // left, top, advance
    body.U16(4), body.U16(2);              // width, height
    body.U32(offset), body.U32(2);         // pitch
    body.Zeros(8);
}

// Two characters of 4 x 2 pixels with four bits each, the second one packed.
std::vector<uint8_t> FontFile(int version, int height = 14, int widest = 12) {
    ByteWriter body;
    for (const char16_t unit : std::u16string(u"Test")) body.U16(unit);
    // The name takes a fixed 256 bytes, of which the four characters of "Test" fill eight.
    body.Zeros(256 - 8);
    for (const int value : {5, 12, height, 2}) body.U16(uint16_t(value)); // thickness, size, height, leading
    body.U8(1), body.U8(0);
    for (const int value : {widest, 7, 0xFFFF, 11, 0}) body.U16(uint16_t(value));
    // Version 1 adds a count of kerning pairs here and the pairs themselves behind the glyphs; the
    // one pair moves a B after an A two pixels to the left.
    if (version == 1) {
        body.U32(1);
        body.Zeros(40);
    }
    body.U8(1); // four bits
    body.Zeros(67);
    Glyph(body, U'A', false, 0);
    Glyph(body, 0x20BB7, true, 4);
    if (version == 1)
        for (const uint32_t value : {65u, 66u, uint32_t(-2), 0u}) body.U32(value);

    const std::vector<uint8_t> pixels{0xF0, 0x0F, 0x12, 0x34};
    const auto packedBody = Authoring::EncodeLz(body.Data()), packedPixels = Authoring::EncodeLz(pixels);
    ByteWriter file;
    file.Text("FNTF");
    file.U16(uint16_t(version)), file.U16(0);
    // The header is 24 bytes long, so the first value is the place where the pixel data begins,
    // behind the packed body.
    file.U32(uint32_t(24 + packedBody.size())), file.U32(4), file.U32(2), file.U32(1);
    for (const auto& part : {packedBody, pixels, packedPixels}) file.Bytes(part);
    return file.Take();
}

TEST(FontData, ReadsBothVersions) {
    for (const int version : {0, 1}) {
        const auto font = ReadFontData(FontFile(version));
        ASSERT_TRUE(font) << version;
        EXPECT_EQ(font->face, u"Test");
        EXPECT_EQ(font->metrics.size, 12);
        EXPECT_EQ(font->metrics.ascent, 11);
        EXPECT_EQ(font->type, 18);
        EXPECT_EQ(font->kerning.size(), size_t(version));
        std::vector<uint8_t> unpacked;
        for (const char32_t character : {char32_t(U'A'), char32_t(0x20BB7)}) {
            const auto glyph = font->Find(character, unpacked);
            ASSERT_TRUE(glyph);
            EXPECT_EQ(std::vector(glyph->pixels.begin(), glyph->pixels.end()),
                      (std::vector<uint8_t>{0xF0, 0x0F, 0x12, 0x34}));
        }
        // B occurs in the kerning pair of version 1 but has no glyph, and the pair alone must not
        // make it findable.
        EXPECT_FALSE(font->Find(U'B', unpacked));
    }
}

TEST(FontData, BecomesAFontThatDraws) {
    const TestSupport::DrawnScreen screen(16, 8);
    const int font = CreateFontFromData({}, FontFile(1));
    // Two advances of 9 make 18. In "ABA" the B adds no width, but its pair with the first A takes
    // off 2, which leaves 16.
    EXPECT_EQ(GetTextWidthWithFont("A\U00020BB7", font), 18);
    EXPECT_EQ(GetTextWidthWithFont("ABA", font), 16)
        << "kerning must count even beside a character without a picture";
    DrawTextWithFont(0, 0, "A", 0xFFFFFFFF, font);
    // The glyph begins one pixel from the left, and its first byte, 0xF0, holds level 15 and then
    // level 0. Fifteen sixteenths of full white is about 240.
    EXPECT_NEAR(GetDrawScreenPixel(1, 1) & 255, 240, 1);
    EXPECT_EQ(GetDrawScreenPixel(2, 1) & 255, 0);
    EXPECT_EQ(GetFontState(CreateFontFromData({}, FontFile(1), 2))->type, SmoothFont4x4 | FontEdge);
    // Forty zero bytes lack the signature "FNTF".
    EXPECT_EQ(CreateFontFromData({}, std::vector<uint8_t>(40)), -1);
    // The line break makes the drawing use the line height, here at both ends of its 16-bit range.
    for (const int side : {0, 65535})
        EXPECT_EQ(DrawTextWithFont(0, 0, "A\nA", 0, CreateFontFromData({}, FontFile(1, side, side))), 0);
}

// Nothing is expected of the results; the test passes if no input makes the reader or Find crash.
// It tries each shorter length of the file, then the whole file with one byte inverted at a time.
TEST(FontData, SurvivesDamage) {
    const std::vector<uint8_t> whole = FontFile(1);
    std::vector<uint8_t> unpacked;
    for (size_t size = 0; size < whole.size(); ++size)
        if (const auto font = ReadFontData(std::span(whole).first(size)))
            for (const auto& [character, picture] : font->pictures) font->Find(character, unpacked);
    for (size_t i = 0; i < whole.size(); ++i) {
        std::vector<uint8_t> damaged = whole;
        damaged[i] ^= 0xFF;
        if (const auto font = ReadFontData(damaged))
            for (const auto& [character, picture] : font->pictures) font->Find(character, unpacked);
    }
}

} // namespace
} // namespace ReRuv
