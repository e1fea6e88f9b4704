// Texts as authors write them, with escape codes such as "\c[2]" and "\v[15]", and as the game keeps them:
// engine text, in which values stand as text and everything else as control sequences (see
// runtime/base/ControlCodes.h).
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

// The event whose script gives the text: "\self", "\cself" read its variables. -1 none.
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

// Back to escape codes, for names that came as compiled text. Sequences with numbers are dropped or stay.
std::string DecompileMessageText(std::string text);
std::string DecompileMessageTextOneLine(std::string text); // line feeds as "\n"
std::string LiteralBackslashCodesToText(std::string text); // only compiled backslashes

int Utf8DisplayWidth(std::string_view text); // in half-width columns

} // namespace Tarnel
