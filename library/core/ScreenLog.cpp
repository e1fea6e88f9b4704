/*
 * Tracks only whether the log was started; a start without graphics leaves the flag as it was.
 */
#include "library/core/ScreenLog.h"

#include <utility>

namespace ReRuv {
namespace {

bool initialised = false;

} // namespace

int InitScreenLog(bool graphicsReady) { return graphicsReady && !std::exchange(initialised, true) ? 0 : -1; }

int EndScreenLog() { return std::exchange(initialised, false) ? 0 : -1; }

} // namespace ReRuv
