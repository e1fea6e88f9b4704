/*
 * Gathers the debug window's text and flags each change, so that it's shown again.
 */
#include "runtime/base/DebugText.h"

namespace Tarnel {

void DebugText::Append(std::string_view utf8) {
    text += utf8;
    changed = true;
}

void DebugText::Clear() {
    text.clear();
    changed = true;
}

} // namespace Tarnel
