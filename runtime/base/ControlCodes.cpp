/*
 * Rewrites old control sequences by putting a length byte between the mark and the operation, and
 * copies all other bytes.
 */
#include "runtime/base/ControlCodes.h"

namespace Tarnel {
namespace {

constexpr ControlOp LastOldOp = ControlOp::ShowAtOnce; // before sequences had a length byte

// The numbers 8, 10, 13 and 28 never were operations.
bool IsOldOp(uint8_t op) {
    return op >= 1 && op <= uint8_t(LastOldOp) && op != 8 && op != 10 && op != 13 && op != 28;
}

} // namespace

std::string UpgradeMessageCodes(std::string text) {
    if (text.find(ControlMark) == std::string::npos) return text;
    std::string upgraded;
    for (size_t place = 0; place < text.size();) {
        const uint8_t op =
            text[place] == ControlMark && place + 1 < text.size() ? uint8_t(text[place + 1]) : 0;
        // This also copies a mark at the very end, or one before a byte that was no operation.
        if (!IsOldOp(op)) {
            upgraded += text[place++];
            continue;
        }
        const ControlNumber form = NumberOf(ControlOp(op));
        const size_t parameters = size_t(form.digits) + form.endMark;
        // `Colour` has three digits and an end mark, so its length byte is 6: itself, the
        // operation and four parameters.
        upgraded += {ControlMark, char(2 + parameters), char(op)};
        upgraded += text.substr(place + 2, parameters);
        place += 2 + parameters;
    }
    return upgraded;
}

} // namespace Tarnel
