/*
 * Keeps the clipboard's text in this process; reading gives nullopt until a text was set.
 */
#include "platform/Clipboard.h"

namespace Platform {
namespace {

std::optional<std::string> kept;

} // namespace

std::optional<std::string> GetClipboardText() { return kept; }

bool SetClipboardText(std::string_view text) {
    kept = text;
    return true;
}

} // namespace Platform
