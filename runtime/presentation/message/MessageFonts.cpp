#include "runtime/presentation/message/MessageFonts.h"

namespace Tarnel {

void MessageFontTable::SetupDefaultFonts() {}
bool MessageFontTable::SetFontSlot(int, std::string_view) { return true; }
void MessageFontTable::ResetGlyphCache() {}
int MessageFontTable::CreateMessageFont(int, int, int, int, int) { return -1; }
void MessageFontTable::LoadIconList() {}
const MessageIcon* MessageFontTable::FindIcon(int) const { return nullptr; }

} // namespace Tarnel
