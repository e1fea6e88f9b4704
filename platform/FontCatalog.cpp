/*
 * Knows no fonts: adding, removing and looking up fail for any name, and FindFont gives nullopt.
 */
#include "platform/FontCatalog.h"

namespace Platform {

bool AddFontFile(std::string_view) { return false; }
bool RemoveFontFile(std::string_view) { return false; }
bool IsFaceInstalled(std::string_view, Script) { return false; }
std::optional<FontSource> FindFont(std::string_view, Script, int, bool) { return std::nullopt; }

} // namespace Platform
