// Turns texts as authors write them, with escape codes such as "\c[2]" and "\v[15]", into engine text and
// back. In engine text, values stand as text and everything else as control sequences (see
// runtime/base/ControlCodes.h).
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

// The event whose script gives the text, and its map. "\self" and "\cself" read its variables. -1: none.
struct MessageContext {
    int mapEvent = -1, commonEvent = -1, map = -1;
};

enum class MessageMode {
    Full,
    ValuesOnly, // names of files and the like: backslashes and formatting codes stay as written
    Message     // Full, with the "@" line and the texts that the game puts around every message
};

std::string MessageTextCompiler(std::string text, const MessageContext& context,
                                MessageMode mode = MessageMode::Full);

// Turn engine text back into escape codes, for names that came in that form. Sequences with numbers are
// dropped or stay.
std::string DecompileMessageText(std::string text);
std::string DecompileMessageTextOneLine(std::string text); // line feeds become "\n"
std::string LiteralBackslashCodesToText(std::string text); // turns back nothing but backslashes

int Utf8DisplayWidth(std::string_view text); // in half-width columns

} // namespace Tarnel
