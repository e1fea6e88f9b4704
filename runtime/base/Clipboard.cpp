/*
 * Hands text to the platform's clipboard unless it is empty.
 */
#include "runtime/base/Clipboard.h"

#include "platform/desktop/Clipboard.h"

namespace Tarnel {

bool SetClipboardText(std::string_view text) { return !text.empty() && Platform::SetClipboardText(text); }

} // namespace Tarnel
