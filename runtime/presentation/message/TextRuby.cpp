#include "library/font/TextCalls.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {
namespace {

constexpr int RubyColour = 13;
constexpr int LargestRuby = 128;
constexpr int FirstVersionWithTypedRuby = 230; // in older games the base text shows at once

} // namespace

// "base,ruby]": the base text is typed like any other, the small text above it appears with its end.
void TextPass::Ruby() {
    const bool typed = dataVersion >= FirstVersionWithTypedRuby;
    const int height = std::max(lineHeight, box.fontSize);
    const int startX = box.penX, baseStart = box.readPosition;
    RecordLineMetrics(height);
    lineHeight = height;
    if (typed) box.freeBytes += 3;

    while (size_t(box.readPosition) < box.compiledText.size() && Rest()[0] != ',') {
        // Typed up to here: `Run` ends the pass at the next character.
        if (draw && typed && !showAtOnce && box.readPosition >= int64_t(box.progress) + box.freeBytes) return;
        if (const size_t control = ControlLength(Rest())) {
            if (ControlOp(Rest()[2]) == ControlOp::Backslash) PutRubyBase("\\");
            box.readPosition += int(control);
            box.freeBytes += int(control);
        } else {
            PutRubyBase(TakeCharacter());
        }
    }
    if (size_t(box.readPosition) >= box.compiledText.size()) return;
    const int baseBytes = box.readPosition++ - baseStart;

    const int rubyStart = box.readPosition;
    const std::string ruby = StripEngineText(TakeUntilBracket());
    if (draw) DrawRuby(ruby, startX);
    if (typed) {
        box.freeBytes += box.readPosition - rubyStart;
    } else if (draw) {
        box.progress = std::max(box.progress, double(box.readPosition - baseBytes));
        box.freeBytes -= baseBytes;
    }
    ++itemCount;
    RecordLineMetrics(height);
}

void TextPass::PutRubyBase(std::string_view character) {
    const int glyphFont = Font(box.fontSize);
    if (draw) DrawGlyphs(character, box.penX, GlyphTop(), glyphFont, box.colourIndex);
    box.penX += Width(character, glyphFont);
}

// Draws the ruby text spread over the base text, or centred over it when it is wider.
void TextPass::DrawRuby(std::string_view ruby, int startX) {
    const int size = std::clamp(Game().state.rubySize, 1, LargestRuby / screenScale), glyphFont = Font(size);
    const int y = GlyphTop() - size * unit / 2;
    const int baseWidth = box.penX - startX, width = ReRuv::GetTextWidthWithFont(ruby, glyphFont);
    if (width > baseWidth)
        return DrawGlyphs(ruby, (startX + box.penX) / 2 - width / 2, y, glyphFont, RubyColour);

    std::vector<std::string_view> characters;
    for (size_t place = 0; place < ruby.size(); place += characters.back().size())
        characters.push_back(FirstCharacter(ruby.substr(place)));
    const int count = int(characters.size());
    for (int i = 0; i < count; ++i) {
        const int room = baseWidth / count - ReRuv::GetTextWidthWithFont(characters[size_t(i)], glyphFont);
        DrawGlyphs(characters[size_t(i)], startX + i * baseWidth / count + room / 2, y, glyphFont,
                   RubyColour);
    }
}

} // namespace Tarnel
