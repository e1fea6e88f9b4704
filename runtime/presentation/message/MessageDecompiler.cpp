#include "runtime/base/ControlCodes.h"
#include "runtime/base/TextConversion.h"
#include "runtime/presentation/message/MessageCompiler.h"

namespace Tarnel {
namespace {

constexpr size_t FixedPart = 3; // bytes of a sequence: mark, length, operation

// The code that a sequence without a number was made from; empty for "\^", which stays as it is.
std::string_view WrittenCode(ControlOp op) {
    switch (op) {
    // The compiler makes this sequence from a double backslash as well as from a lone one; both
    // come back as a single backslash.
    case ControlOp::Backslash: return "\\";
    case ControlOp::Edge: return "\\E";
    case ControlOp::NoEdge: return "\\N";
    case ControlOp::Ruby: return "\\r[";
    case ControlOp::TypeSlowly: return "\\<";
    case ControlOp::ShortWait: return "\\.";
    case ControlOp::KeyWait: return "\\!";
    case ControlOp::AlignLeft: return "<L>";
    case ControlOp::AlignCentre: return "<C>";
    case ControlOp::AlignRight: return "<R>";
    case ControlOp::Image: return "\\img[";
    case ControlOp::SmoothGlyphs: return "\\A+";
    case ControlOp::PlainGlyphs: return "\\A-";
    case ControlOp::ShowAtOnce: return "\\>";
    case ControlOp::PlainImage: return "\\imgS[";
    case ControlOp::Shadow: return "\\sh+";
    case ControlOp::NoShadow: return "\\sh-";
    default: return {};
    }
}

bool IsDropped(ControlOp op) {
    switch (op) {
    case ControlOp::FontSize:
    case ControlOp::Icon:
    case ControlOp::MoveX:
    case ControlOp::MoveY:
    case ControlOp::PenX:
    case ControlOp::PenY:
    case ControlOp::PlainIcon:
    case ControlOp::EdgeColour:
    case ControlOp::EdgeWidth:
    case ControlOp::ShadowColour: return true;
    // Other sequences with numbers, such as colour and font, stay in the text as control
    // sequences.
    default: return false;
    }
}

} // namespace

std::string DecompileMessageText(std::string text) {
    if (text.find(ControlMark) == std::string::npos) return text;
    std::string written;
    for (size_t place = 0; place < text.size();) {
        const std::string_view rest = std::string_view(text).substr(place);
        const size_t length = ControlLength(rest);
        // The operation is the third byte, so `rest[2]` is read only after the length has shown
        // that it exists.
        const std::string_view code = length == FixedPart ? WrittenCode(ControlOp(rest[2])) : "";
        const bool dropped = length == FixedPart + 3 && IsDropped(ControlOp(rest[2]));
        if (code.empty() && !dropped) written += rest.substr(0, std::max<size_t>(length, 1));
        written += code;
        // A step of 0 would never end the loop, so it is at least 1. Longer plain characters are
        // copied byte by byte and come out whole.
        place += std::max<size_t>(length, 1);
    }
    return written;
}

std::string DecompileMessageTextOneLine(std::string text) {
    return ReplaceAll(DecompileMessageText(std::move(text)), "\n", "\\n");
}

std::string LiteralBackslashCodesToText(std::string text) {
    return ReplaceAll(text, ControlSequence(ControlOp::Backslash), "\\");
}

// The first byte of a character tells its length: "aあｱ" gives 1 + 2 + 1 = 4 columns. Characters of
// two bytes, such as "é", count as 2 columns. Control characters and stray bytes add nothing and
// are passed one at a time.
int Utf8DisplayWidth(std::string_view text) {
    int columns = 0;
    for (size_t place = 0; place < text.size();) {
        const uint8_t lead = uint8_t(text[place]);
        const size_t length = lead >= 0x20 && lead <= 0x7E   ? 1
                              : lead >= 0xC2 && lead <= 0xDF ? 2
                              : lead >= 0xE0 && lead <= 0xEF ? 3
                              : lead >= 0xF0 && lead <= 0xF4 ? 4
                                                             : 0;
        const std::string_view character = text.substr(place, length);
        // UTF-8 texts sort by bytes in the order of their code points, so two comparisons test the
        // whole half-width range.
        const bool isHalfWidth = length == 3 && character >= "ｦ" && character <= "\uFFDF";
        if (length > 0) columns += length == 1 || isHalfWidth ? 1 : 2;
        place += std::max<size_t>(length, 1);
    }
    return columns;
}

} // namespace Tarnel
