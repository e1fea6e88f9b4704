// The control sequences of engine text: byte 1, a length byte L that counts itself, an operation, then L - 2
// parameter bytes. Numbers are digits to the base 64, each stored as a byte 14 higher, so that no sequence
// holds a zero or a line feed. Saves hold such texts: the bytes must never change.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

constexpr char ControlMark = 1;
constexpr int DigitOffset = 14;

enum class ControlOp : uint8_t {
    Backslash = 1,
    Colour,
    FontSize,
    LineHeight,
    Edge,
    NoEdge,
    LetterSpacing,
    Ruby = 9, // the base text, ",", the ruby text and "]" follow as text
    TypeSlowly = 11,
    TypingSpeed,
    ShortWait = 14,
    KeyWait,
    AutoClose,
    Font,
    LineSpacing,
    AlignLeft,
    AlignCentre,
    AlignRight,
    Icon,
    Image, // the file name and "]" follow as text
    MoveX,
    MoveY,
    SmoothGlyphs,
    PlainGlyphs,
    PenX = 29,
    PenY,
    PlainIcon, // sampled without smoothing, as PlainImage
    ShowAtOnce,
    EdgeColour,
    PlainImage,
    EdgeWidth,
    ShadowColour,
    ImagePercent,
    LineStart,
    ChangeFontSize,
    Shadow,
    NoShadow
};

// How the number of an operation is stored.
struct ControlNumber {
    int digits = 0; // 0: the operation has no number
    int bias = 0;   // added before storing, because digits can't be negative
    bool endMark = false;
};

constexpr ControlNumber NumberOf(ControlOp op) {
    switch (op) {
    case ControlOp::Colour:
    case ControlOp::TypingSpeed: return {3, 0, true};
    case ControlOp::FontSize:
    case ControlOp::LineHeight:
    case ControlOp::EdgeWidth: return {2, 0, true};
    case ControlOp::LetterSpacing: return {1, 106, false};
    case ControlOp::Font: return {1, 0, true};
    case ControlOp::LineSpacing: return {2, 1000, false};
    case ControlOp::Icon:
    case ControlOp::PlainIcon:
    case ControlOp::ImagePercent: return {3, 0, false};
    case ControlOp::MoveX:
    case ControlOp::MoveY:
    case ControlOp::PenX:
    case ControlOp::PenY:
    case ControlOp::LineStart:
    case ControlOp::ChangeFontSize: return {2, 5000, true};
    case ControlOp::EdgeColour:
    case ControlOp::ShadowColour: return {3, 1, false};
    default: return {};
    }
}

constexpr int DefaultTypingSpeed = 65535; // a typing speed that means "the game's own"

inline std::string ControlSequence(ControlOp op, int number = 0) {
    const ControlNumber form = NumberOf(op);
    std::string sequence = {ControlMark, char(2 + form.digits + form.endMark), char(op)};
    for (int digit = form.digits - 1; digit >= 0; --digit) {
        const int rest = (number + form.bias) >> 6 * digit;
        sequence += char(DigitOffset + (digit == form.digits - 1 ? rest : rest & 63));
    }
    if (form.endMark) sequence += ControlMark;
    return sequence;
}

// Reads the number from the parameter bytes. Older sequences may have fewer digits.
inline int ControlNumberOf(ControlOp op, std::string_view parameters) {
    const ControlNumber form = NumberOf(op);
    const size_t stored = parameters.size() - std::min<size_t>(parameters.size(), form.endMark);
    int number = 0;
    for (char digit : parameters.substr(0, std::min<size_t>(stored, size_t(form.digits))))
        number = number * 64 + uint8_t(digit) - DigitOffset;
    return number - form.bias;
}

// Length in bytes of the control sequence at the start of the text; 0 when there is none or it is cut off.
inline size_t ControlLength(std::string_view text) {
    if (text.size() < 3 || text[0] != ControlMark) return 0;
    const size_t length = size_t(uint8_t(text[1])) + 1;
    return length >= 3 && length <= text.size() ? length : 0;
}

// Converts compiled text from saves below version 125, whose sequences have no length byte. Never call it for
// newer text.
std::string UpgradeMessageCodes(std::string text);

} // namespace Tarnel
