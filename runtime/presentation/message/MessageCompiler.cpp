#include "runtime/presentation/message/MessageCompiler.h"

namespace Tarnel {

std::string MessageTextCompiler(std::string text, const MessageContext&, MessageMode) { return text; }
std::string DecompileMessageText(std::string text) { return text; }
std::string DecompileMessageTextOneLine(std::string text) { return text; }
std::string LiteralBackslashCodesToText(std::string text) { return text; }
std::string UpgradeMessageCodes(std::string text) { return text; }
int Utf8DisplayWidth(std::string_view text) { return int(text.size()); }

} // namespace Tarnel
