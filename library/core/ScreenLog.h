// The log on the screen. No call writes to it or switches it on, so a flip never has to draw it.
#pragma once

namespace ReRuv {

int InitScreenLog(bool graphicsReady); // -1 without graphics, and when it was started already
int EndScreenLog();                    // -1 when it was not started
constexpr bool IsScreenLogShown() { return false; }

} // namespace ReRuv
