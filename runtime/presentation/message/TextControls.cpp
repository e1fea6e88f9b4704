/*
 * Carries out one control sequence by changing the box, the pass or the pen. Fonts, colours and
 * alignment are built up again whenever the text is walked from its start. Waits, typing speed and
 * closing outlast the walk, so they change only when `draw` is set. The waits also remember their
 * place, because later walks meet the same code again.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {
namespace {

constexpr int ShortWaitFrames = 16;
constexpr int WidestEdge = 9;

} // namespace

void TextPass::Apply(ControlOp op, std::string_view parameters) {
    const SystemState& state = Game().state;
    const int number = ControlNumberOf(op, parameters);
    switch (op) {
    case ControlOp::Backslash: PutGlyph("\\"); break;
    case ControlOp::Colour:
        // The inner bound keeps the upper limit at 0 for an empty list; clamp must not get one
        // below its lower limit.
        box.colourIndex = std::clamp(number, 0, std::max(int(box.colours.size()) - 1, 0));
        break;
    case ControlOp::EdgeColour: box.edgeColourIndex = number; break;
    case ControlOp::ShadowColour: box.shadowColourIndex = number; break;
    case ControlOp::Shadow: shadow = std::max(state.shadowOffset, 1); break;
    case ControlOp::NoShadow: shadow = 0; break;
    case ControlOp::Edge: box.edgeWidth = 1; break;
    case ControlOp::NoEdge: box.edgeWidth = 0; break;
    case ControlOp::EdgeWidth: box.edgeWidth = std::clamp(number, 0, WidestEdge); break;

    case ControlOp::Font: box.fontSlot = std::clamp(number, 0, 3); break;
    case ControlOp::SmoothGlyphs: glyphKind = 1; break;
    case ControlOp::PlainGlyphs: glyphKind = 0; break;
    case ControlOp::FontSize:
    case ControlOp::ChangeFontSize:
        box.fontSize = ClampFontSize(op == ControlOp::FontSize ? number : box.fontSize + number);
        // Smaller letters don't lower the line, since GlyphTop finds their baseline from its
        // height.
        lineHeight = std::max(lineHeight, box.fontSize);
        break;

    case ControlOp::LineHeight: lineHeight = number; break;
    case ControlOp::LetterSpacing: letterSpacing = number; break;
    case ControlOp::LineSpacing: lineSpacing = number; break;
    case ControlOp::AlignLeft: alignment = 0; break;
    case ControlOp::AlignCentre: alignment = 1; break;
    case ControlOp::AlignRight: alignment = 2; break;
    // At a renderPercent of 200 the pass doubles its scale, so 50 is kept as 25. BreakLine reads
    // this, so it counts from the next line on.
    case ControlOp::LineStart: lineStart = number * 100 / renderPercent; break;
    case ControlOp::MoveX: MovePen(box.penX, box.penX + number * 100 / renderPercent); break;
    case ControlOp::MoveY: MovePen(box.penY, box.penY + number * 100 / renderPercent); break;
    case ControlOp::PenX: MovePen(box.penX, number * 100 / renderPercent); break;
    case ControlOp::PenY:
        // The height then comes from what follows the move, not from taller things before it.
        if (dataVersion >= 220) lineHeight = 0;
        MovePen(box.penY, number * 100 / renderPercent);
        break;

    case ControlOp::TypeSlowly: showAtOnce = false; break;
    case ControlOp::ShowAtOnce: showAtOnce = true; break;
    case ControlOp::TypingSpeed:
        ++itemCount;
        // Measuring reads beyond what has been typed and would set a speed too early.
        if (draw)
            box.typingSpeed =
                number == 0 || number == DefaultTypingSpeed ? state.pictureTypingSpeed : std::max(number, 1);
        break;
    case ControlOp::ShortWait:
        // A code that ends at byte 10 sets waitPosition to 11, and `Run` stops at byte 10 while
        // the counter lasts. The next walk arrives with 10 again, which is not past 11, so the
        // wait doesn't start anew.
        if (!draw || box.readPosition <= box.waitPosition) break;
        box.waitCounter = ShortWaitFrames;
        box.waitPosition = box.readPosition + 1;
        break;
    case ControlOp::KeyWait:
        // The same guard for keys: a wait that the player has ended stays ended.
        if (!draw || box.choiceMode || box.readPosition <= box.keyWaitPosition) break;
        box.keyWaitPosition = box.readPosition;
        box.waitingForKey = true;
        break;
    case ControlOp::AutoClose: box.autoClose |= draw; break;

    case ControlOp::Ruby: Ruby(); break;
    case ControlOp::Icon:
    case ControlOp::PlainIcon: PutIcon(number, op == ControlOp::PlainIcon); break;
    case ControlOp::Image:
    case ControlOp::PlainImage: PutImage(TakeUntilBracket(), op == ControlOp::PlainImage); break;
    case ControlOp::ImagePercent: imagePercent = std::max(number, 0); break;
    }
}

void TextPass::MovePen(int& coordinate, int to) {
    coordinate = to;
    // In this layout a mere move of the pen is enough for BreakLine to go down a line.
    if (dataVersion < 203) ++itemCount;
    RecordLineMetrics(lineHeight);
}

// From "ab]c" it returns "ab" and moves 3 bytes on. Without a bracket it takes the whole rest and
// stops at the end of the text, beyond which `Rest` can't start.
std::string_view TextPass::TakeUntilBracket() {
    const std::string_view rest = Rest(), taken = rest.substr(0, rest.find(']'));
    box.readPosition += int(std::min(taken.size() + 1, rest.size()));
    return taken;
}

} // namespace Tarnel
