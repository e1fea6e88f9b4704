// The calls that draw and measure text.
#include "library/core/Log.h"
#include "library/core/Math.h"
#include "library/font/GlyphDrawing.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/ScreenColor.h"
#include "library/window/ActiveWait.h"

namespace ReRuv {
namespace {

// Repacks a screen colour as 0xAARRGGBB with an alpha of 0, so it carries only red, green and
// blue.
uint32_t RgbOf(uint32_t screenColor) {
    const ColorLevels levels = SplitScreenColorValue(screenColor);
    return PackColorARGB(levels.red, levels.green, levels.blue, 0);
}

// Every drawing call ends here, with the text in its own encoding and the placement in `form`. An
// empty text succeeds before the font is looked up, so a bad handle goes unnoticed then.
int Font_DrawStringCore(TextForm form, CodedText text, int font, uint32_t color, uint32_t edgeColor) {
    if (text.bytes.empty()) return 0;
    WaitUntilActive();
    FontRecord* record = Font_GetRecord(font);
    if (!record) return LogErrorAndFail("フォントハンドル値が異常です\n");
    // Unturned text that starts at or beyond the right side of the draw area counts as drawn. With
    // an angle, the start doesn't tell where the letters land, so that text goes on.
    if (!ActiveBackend() || (form.angle == 0 && form.x >= GetDrawArea().right)) return 0;

    // The reset comes before the layout, because the layout collects pointers to the font's
    // glyphs.
    if (record->texture && record->texture->IsLost()) Font_ResetGlyphCache(*record);
    // This is the one layout that all texts share, so no other text may be laid out until both
    // drawing calls below are done.
    const TextLayout& layout = LayOutText(*record, text);
    if (layout.glyphs.empty()) return 0;
    // Moves the text up by half the leading, scaled because `form` is in screen pixels: a leading
    // of 7 at a rate of 2 gives 3 * 2 = 6. Vertical text is turned clockwise, so its "up" points
    // to the right and x grows instead.
    const int raised = record->metrics.leading / 2; // half of the leading lies above the letters
    // Must be set before drawing, as `TermForm::Upright` measures vertical text from it.
    form.textHeight = record->TextHeight();
    if (form.vertical)
        form.x += raised * form.rateX;
    else
        form.y -= raised * form.rateY;
    const TextColors colors{RgbOf(color), RgbOf(edgeColor)};
    // Software rendering draws cells, and needs the second call only when the font has image
    // glyphs. Hardware rendering draws everything through the second.
    if (!IsHardwareRendering()) DrawGlyphCells(*record, layout, form, colors);
    if (IsHardwareRendering() || !record->imageGlyphs.empty()) DrawGlyphGraphs(*record, layout, form, colors);
    return 0;
}

// The rate applies to the finished width, so rounding happens once and not for each character. An
// unknown font gives -1.
int WidthOf(CodedText text, int font, int maximum, double rate = 1) {
    FontRecord* record = Font_GetRecord(font);
    return record ? TruncateToInt(LayOutText(*record, text, maximum).width * rate) : -1;
}

} // namespace

int DrawTextWithFont(int x, int y, std::string_view text, uint32_t color, int font, uint32_t edgeColor,
                     int vertical) {
    // The rates and the angle keep the defaults of `TextForm`, which leaves horizontal text plain.
    return Font_DrawStringCore({.x = double(x), .y = double(y), .vertical = vertical != 0}, text, font, color,
                               edgeColor);
}

int DrawTextWithFontW(int x, int y, std::u16string_view text, uint32_t color, int font, uint32_t edgeColor,
                      int vertical) {
    return Font_DrawStringCore({.x = double(x), .y = double(y), .vertical = vertical != 0}, text, font, color,
                               edgeColor);
}

int DrawTextDefaultFont(int x, int y, std::string_view text, uint32_t color, uint32_t edgeColor) {
    return DrawTextWithFont(x, y, text, color, DefaultFont, edgeColor);
}

int DrawTextScaledWithFont(float x, float y, double rateX, double rateY, std::string_view text,
                           uint32_t color, int font, uint32_t edgeColor, int vertical) {
    // These values follow the order of the fields in `TextForm`: position, rates, centre, angle,
    // vertical. The line height is left at 0 for `Font_DrawStringCore` to fill in.
    return Font_DrawStringCore({x, y, rateX, rateY, {}, 0, vertical != 0}, text, font, color, edgeColor);
}

int DrawTextScaledWithFontW(float x, float y, double rateX, double rateY, std::u16string_view text,
                            uint32_t color, int font, uint32_t edgeColor, int vertical) {
    return Font_DrawStringCore({x, y, rateX, rateY, {}, 0, vertical != 0}, text, font, color, edgeColor);
}

int DrawTextScaledWithFontIntW(int x, int y, double rateX, double rateY, std::u16string_view text,
                               uint32_t color, int font, uint32_t edgeColor, int vertical) {
    // The casts are needed, since braces don't allow an `int` variable to narrow to `double`.
    return Font_DrawStringCore({double(x), double(y), rateX, rateY, {}, 0, vertical != 0}, text, font, color,
                               edgeColor);
}

int DrawTextRotatedWithFont(int x, int y, double rateX, double rateY, double centerX, double centerY,
                            double angle, std::string_view text, uint32_t color, int font, uint32_t edgeColor,
                            int vertical) {
    // The centre counts from (x, y) in screen pixels and isn't scaled by the rates.
    return Font_DrawStringCore({double(x), double(y), rateX, rateY, {centerX, centerY}, angle, vertical != 0},
                               text, font, color, edgeColor);
}

int DrawTextRotatedWithFontW(int x, int y, double rateX, double rateY, double centerX, double centerY,
                             double angle, std::u16string_view text, uint32_t color, int font,
                             uint32_t edgeColor, int vertical) {
    return Font_DrawStringCore({double(x), double(y), rateX, rateY, {centerX, centerY}, angle, vertical != 0},
                               text, font, color, edgeColor);
}

int GetTextWidthWithFont(std::string_view text, int font, int maximum) {
    return WidthOf(text, font, maximum);
}

int GetTextWidthDefaultFont(std::string_view text, int maximum) {
    return WidthOf(text, DefaultFont, maximum);
}

int GetTextWidthWithFontW(std::u16string_view text, int font, int maximum) {
    return WidthOf(text, font, maximum);
}

int GetTextWidthScaledW(double rate, std::u16string_view text, int font, int maximum) {
    // `maximum` limits the characters before the rate is applied.
    return WidthOf(text, font, maximum, rate);
}

std::optional<TextExtent> GetTextExtent(std::string_view text, int font, int vertical) {
    FontRecord* record = Font_GetRecord(font);
    if (!record) return std::nullopt;
    const TextLayout& layout = LayOutText(*record, text);
    // Vertical text swaps the sides: a layout of 100 x 20 takes 20 x 100 on the screen. The
    // numbers are copied, so they outlast the shared layout.
    return TextExtent{vertical ? IntSize{layout.height, layout.width} : IntSize{layout.width, layout.height},
                      layout.lines};
}

} // namespace ReRuv
