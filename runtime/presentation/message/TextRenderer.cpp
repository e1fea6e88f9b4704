/*
 * Walks the pen through the text of a box, from the first byte in each pass, to measure its lines
 * or to draw as far as typing has come. TextRenderer restarts changed text and loads the colours,
 * then a TextPass lives for one walk. `Run` hands the characters to PutGlyph, BreakLine and
 * RunControl, which share the pen and the height of the line. Measuring leaves the widths and
 * heights of the lines in the box, and a drawing uses them for alignment and spacing, so text has
 * to be measured before it is drawn.
 */
#include "library/font/TextCalls.h"
#include "library/graphics/ScreenColor.h"
#include "library/text/CharCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"

#include <cmath>
#include <span>
#include <utility>

namespace Tarnel {
namespace {

constexpr int LastVersionOfOldLayout = 202; // a data version

std::vector<ReRuv::ColorLevels> ReadColours() {
    const Database& database = Game().systemDatabase;
    // A negative count, converted to a size, would ask for a huge list.
    std::vector<ReRuv::ColorLevels> colours(
        size_t(std::max(database.GetDatabaseDataCount(TextColoursType), 0)));
    for (size_t i = 0; i < colours.size(); ++i) {
        const auto channel = [&](int item) {
            return std::max(database.ReadDatabaseValue(TextColoursType, int(i), item), 0);
        };
        colours[i] = {channel(0), channel(1), channel(2)};
    }
    return colours;
}

// Never shortens a list, because drawings need the values that measuring left in it. New entries
// are 0.
void GrowTo(std::vector<int32_t>& list, size_t size) {
    if (list.size() < size) list.resize(size);
}

} // namespace

// Empty text gives an empty result, which moves nothing on, so a loop has to check first that some
// text is left.
std::string_view FirstCharacter(std::string_view text) {
    return text.substr(0, size_t(std::max(ReRuv::GetCharByteLength(ReRuv::Utf8, text), 1)));
}

// At scale 1, 13 becomes 12 and 26 becomes 25. At scale 2, 5 becomes 6, and 70 ends at 128 / 2 =
// 64, since the pen unit may double the size again.
int ClampFontSize(int size) {
    struct Replacement {
        int size, better;
    };
    static constexpr Replacement Plain[] = {{8, 7}, {10, 9}, {11, 9}, {13, 12}, {18, 17}, {22, 21}, {26, 25}};
    static constexpr Replacement Doubled[] = {{4, 3}, {5, 6}, {9, 8}, {11, 10}, {13, 12}};
    constexpr int Largest = 128, LargestOldDoubled = 80;

    const int scale = Game().values.screenScale;
    const bool old = Game().basicData.DataVersion() < 220;
    if (scale >= 2 && old) size = std::min(size, LargestOldDoubled);
    size = std::max(size, scale >= 2 ? 2 : old ? 7 : 4);
    for (const auto& [from, to] : scale >= 2 ? std::span<const Replacement>(Doubled) : Plain)
        if (size == from) {
            size = to;
            break;
        }
    return std::min(size, scale >= 2 ? Largest / scale : Largest);
}

void TextRenderer(TextBox& box, double scaleX, double scaleY, bool draw, double angle) {
    if (box.sourceText.empty()) return;
    if (box.sourceText != box.lastText || box.compiledText.empty()) box.Restart();
    if (box.coloursStale) box.colours = ReadColours();
    box.coloursStale = false;
    TextPass(box, scaleX, scaleY, draw, angle).Run();
}

// With a screenScale of 2 and a renderPercent of 100, unit is 4 and size 24 needs a font of 48. At
// 200, unit is 2 and the font 24, but the scale is doubled, so the letters come out equally large.
// A renderPercent below 100 must not occur, as enlargement would be 0 and is a divisor. Data
// versions before 230 ignore the angle.
TextPass::TextPass(TextBox& box, double scaleX, double scaleY, bool draw, double angle)
    : box(box), draw(draw), scaleX(scaleX), scaleY(scaleY),
      angle(Game().basicData.DataVersion() >= 230 ? angle : 0), dataVersion(Game().basicData.DataVersion()),
      screenScale(Game().values.screenScale), renderPercent(Game().messageFonts.renderPercent),
      glyphKind(Game().messageFonts.antiAliasDefault), shadow(Game().state.shadowOffset) {
    const int enlargement = renderPercent / 100;
    this->scaleX *= enlargement;
    this->scaleY *= enlargement;
    unit = 2 * screenScale / enlargement;
    baselineUnit = dataVersion <= LastVersionOfOldLayout ? 2 / enlargement : unit;

    // The progress and the waits are left alone, as they belong to the typing and not to a single
    // walk.
    box.readPosition = box.freeBytes = 0;
    box.penX = box.penY = box.currentLine = 0;
    box.colourIndex = box.fontSlot = box.edgeWidth = 0;
    box.edgeColourIndex = box.shadowColourIndex = -1;
    box.fontSize = ClampFontSize(Game().state.defaultFontSize);
}

// Typing stops at the character that the progress has not reached, so a control sequence takes effect
// together with the character behind it.
void TextPass::Run() {
    while (size_t(box.readPosition) < box.compiledText.size()) {
        if (box.waitCounter >= 1 && box.readPosition >= box.waitPosition - 1) break;
        const std::string_view character = TakeCharacter();
        // One byte of a three-byte character is free, so it costs 2 units.
        box.freeBytes += std::max(int(character.size()) - 2, 0);
        CountShownText();
        // With a progress of 2, "abc" stops at the c, which ends at 3.
        if (draw && box.freeBytes + int64_t(box.progress) < box.readPosition) break;
        // Text before the wait is still drawn, since it doesn't lie past keyWaitPosition.
        if (box.waitingForKey && box.keyWaitPosition < box.readPosition) break;

        if (character[0] == ControlMark) {
            if (!RunControl()) break;
        } else if (character[0] == '\n') {
            BreakLine();
        } else if (character[0] != '\r') {
            PutGlyph(character);
        }
    }
    // Needed once more for a control sequence at the end of the text, which moves readPosition
    // after the call in the loop.
    CountShownText();
    for (const auto& [line1, line2, line3] : std::exchange(reports, {}))
        ShowRuntimeError(line1, line2, line3);
}

// The raised progress lets the character just read pass the check in `Run`. It stays raised, so
// slow typing behind such a stretch goes on from its end.
void TextPass::CountShownText() {
    if (draw && showAtOnce) box.progress = std::max(box.progress, double(box.readPosition - box.freeBytes));
}

std::string_view TextPass::TakeCharacter() {
    const std::string_view character = FirstCharacter(Rest());
    box.readPosition += int(character.size());
    return character;
}

// The mark at byte 0 is already taken, byte 2 holds the operation, and the parameters follow. A
// sequence of 5 bytes adds 5 free bytes and costs nothing, but for an icon its 2 bytes of
// parameters count as typing.
bool TextPass::RunControl() {
    const std::string_view sequence = std::string_view(box.compiledText).substr(size_t(box.readPosition - 1));
    const size_t length = ControlLength(sequence);
    if (length == 0) return false;
    const ControlOp op = ControlOp(sequence[2]);
    const std::string_view parameters = sequence.substr(3, length - 3);
    // This comes before `Apply`, because ruby, images and waits go by the position behind the
    // sequence.
    box.readPosition += int(length) - 1;
    box.freeBytes += 3;
    if (op != ControlOp::Icon && op != ControlOp::PlainIcon) box.freeBytes += int(parameters.size());
    Apply(op, parameters);
    return true;
}

void TextPass::BreakLine() {
    const bool old = dataVersion <= LastVersionOfOldLayout;
    box.penX = lineStart;
    // In the old layout, line breaks ahead of the first item don't take the pen down by a line
    // height.
    if (!old || itemCount > 0) {
        if (!box.choiceMode && lineHeight == 0 && !old) lineHeight = box.fontSize;
        box.penY += lineHeight * unit / 2;
    }

    const BasicInfoData& settings = Game().basicData;
    const int tile = std::min(settings.ChipSize(), 32);
    const int usualSpacing = box.choiceMode ? settings.ChoiceLineSpacing() : settings.MessageLineSpacing();
    // The two formulas round differently: with tile 16, unit 4 and a spacing of 5, the control
    // code gives 16 * 10 / 32 = 5, the setting 16 * 5 / 32 * 4 / 2 = 4.
    const int spacing =
        lineSpacing ? tile * (unit * *lineSpacing / 2) / 32 : tile * usualSpacing / 32 * unit / 2;
    const size_t line = size_t(box.currentLine++);
    if (box.choiceMode) GrowTo(box.lineHeights, line + 1);
    // This is the line that just ended. A drawing finds the height that measuring left; a line of
    // height 0 gets no spacing.
    if (line < box.lineHeights.size() && box.lineHeights[line] != 0) box.penY += spacing;

    lineHeight = 0;
    if (box.choiceMode) return;
    lineHeight = box.fontSize;
    GrowTo(box.lineHeights, line + 2);
    // Set in advance so that an empty line gets its spacing too. RecordLineMetrics replaces it
    // when something is placed there.
    if (!draw) box.lineHeights[line + 1] = box.fontSize * unit / 2;
}

void TextPass::RecordLineMetrics(int height) {
    if (draw) return;
    const size_t line = size_t(box.currentLine);
    for (auto* list : {&box.lineWidths, &box.rawLineWidths, &box.lineTops, &box.lineHeights})
        GrowTo(*list, line + 1);
    // Pen place 96 at unit 4 is 48 game pixels. The width keeps the farthest place reached, so
    // moving the pen back doesn't narrow the line, while top and height take the latest values.
    const int width = box.penX * 2 / unit;
    if (box.lineWidths[line] < width) {
        box.lineWidths[line] = width;
        box.rawLineWidths[line] = box.penX;
        box.widestRawLine = std::max(box.widestRawLine, box.penX);
    }
    box.lineTops[line] = box.penY * 2 / unit;
    box.lineHeights[line] = height;
}

double TextPass::Indent() const {
    const size_t line = size_t(box.currentLine);
    const int width = line < box.rawLineWidths.size() ? box.rawLineWidths[line] : 0;
    // If the widest line is 200 and this one 120, centring gives 40 and right alignment 80. The
    // measured width is that of the whole line, so the line doesn't shift while it is typed.
    return (box.widestRawLine - width) * alignment * 0.5;
}

// Whether something on the current line may be seen. Rotated text is never left out.
bool TextPass::IsOnScreen(int top, int width, int height) const {
    // In a silent pass nothing counts as visible, so glyphs and pictures just move the pen.
    if (angle != 0 || silent) return !silent;
    const GameValues& values = Game().values;
    const int margin = 2 * values.chipSize;
    const double y = box.y + Pixel(scaleY * top);
    const double x = box.x + Pixel(scaleX * Indent()) + Pixel(scaleX * box.penX);
    return y > -(Pixel(scaleY * height) + margin) * screenScale && y < values.screenHeight &&
           x > -(Pixel(scaleX * width) + margin) * screenScale && x < values.screenWidth;
}

int TextPass::Font(int fontSize) {
    const std::array key = {box.fontSlot, std::max(fontSize * unit / 2, 1), box.edgeWidth, glyphKind};
    // The key starts with slot -1, which no control code can set, so the first call always asks
    // for a font. Later calls do so when the key has changed.
    if (key != fontKey)
        font =
            Game().messageFonts.CreateMessageFont(key[0], key[1], TextBox::FontThickness(), key[2], key[3]);
    fontKey = key;
    return font;
}

// At unit 2 and a narrowing of 2, a one-byte character loses 1 and a longer one 2. A positive
// letterSpacing brings characters closer together.
int TextPass::Width(std::string_view character, int glyphFont) const {
    const int extra = box.edgeWidth != 0 && character == " " ? 2 : 0;
    const int bytes = std::min(int(character.size()), 2), narrowing = Game().basicData.LetterNarrowing();
    return ReRuv::GetTextWidthWithFont(character, glyphFont) + extra - unit * letterSpacing / 2 -
           unit * bytes * narrowing / 4;
}

void TextPass::PutGlyph(std::string_view character) {
    lineHeight = std::max(lineHeight, box.fontSize);
    const int glyphFont = Font(box.fontSize);
    ++itemCount;
    if (draw && IsOnScreen(lineHeight + box.penY - box.fontSize, box.fontSize, box.fontSize)) {
        if (!DrawsInSoftware() &&
            !(ReRuv::IsFontTextureCached(glyphFont) == 1 && ReRuv::IsFontHandleValid(glyphFont) == 1)) {
            Report(ReRuv::FormatText(
                GetMessageText("次の文字がキャッシュできませんでした。サイズを小さくしてください"
                               " =>　文字「%s」 フォントサイズ %d"),
                character, box.fontSize));
            return;
        }
        DrawGlyphs(character, box.penX, GlyphTop(), glyphFont, box.colourIndex);
    }
    // The pen moves on for characters off the screen too, since later ones may be in sight.
    box.penX += Width(character, glyphFont);
    RecordLineMetrics(lineHeight);
    // Drops the heights of lines beyond the last choice, so that MeasureText leaves them out.
    if (!draw && box.choiceMode) box.lineHeights.resize(size_t(std::max(Game().windows.choiceCount, 0)));
}

// Smaller letters stand on the baseline of the larger ones before them.
int TextPass::GlyphTop() const { return box.penY + (lineHeight - box.fontSize) * baselineUnit / 2; }

void TextPass::DrawGlyphs(std::string_view glyphs, int x, int y, int glyphFont, int colour) {
    // Ruby text is drawn without asking IsOnScreen, so a silent pass has to be stopped here as
    // well.
    if (silent) return;
    const double indent = Indent();
    const auto drawAt = [&](int offset, uint32_t fill, uint32_t edge) {
        if (angle == 0 && scaleX == 1 && scaleY == 1)
            return ReRuv::DrawTextWithFont(Pixel(box.x + Pixel(indent) + x) + offset,
                                           Pixel(box.y + y) + offset, glyphs, fill, glyphFont, edge);
        const double fromLeft = scaleX * x + Pixel(scaleX * indent), fromTop = scaleY * y;
        if (angle == 0)
            return ReRuv::DrawTextScaledWithFont(float(box.x + fromLeft + offset),
                                                 float(box.y + fromTop + offset), scaleX, scaleY, glyphs,
                                                 fill, glyphFont, edge);
        return ReRuv::DrawTextRotatedWithFont(
            Pixel(box.x + std::cos(angle) * fromLeft - std::sin(angle) * fromTop) + offset,
            Pixel(box.y + std::sin(angle) * fromLeft + std::cos(angle) * fromTop) + offset, scaleX, scaleY, 0,
            0, angle, glyphs, fill, glyphFont, edge);
    };
    const uint32_t shadowColour = box.ColorAt(box.shadowColourIndex);
    // Drawn first, so that the letters cover it.
    if (shadow > 0) drawAt(shadow, shadowColour, shadowColour);
    // ColorAt would give black for an empty list.
    const uint32_t fill =
        box.colours.empty() ? ReRuv::GetScreenColorValue(255, 255, 255) : box.ColorAt(colour);
    if (drawAt(0, fill, box.ColorAt(box.edgeColourIndex)) == -1)
        Report("Can't Draw Message.", box.sourceText, std::string(glyphs));
}

void TextPass::Report(std::string line1, std::string line2, std::string line3) {
    reports.push_back({std::move(line1), std::move(line2), std::move(line3)});
}

} // namespace Tarnel
