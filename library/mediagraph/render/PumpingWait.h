// Waits without freezing the window.
#pragma once

#include "platform/system/Waitables.h"

#include <functional>

namespace ReRuv {

// Like `Platform::WaitForAny`. The main thread also collects window events every 10 milliseconds, which shows
// the desktop that the program is alive, and then calls `dispatch`, which may handle them. Without `dispatch`
// they wait for the next message step.
int WaitPumpingMessages(std::span<Platform::WaitableEvent* const> events, uint32_t milliseconds,
                        const std::function<void()>& dispatch = {});

} // namespace ReRuv
