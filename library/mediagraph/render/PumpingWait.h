// A wait during which the window stays alive.
#pragma once

#include "platform/system/Waitables.h"

#include <functional>

namespace ReRuv {

// As `Platform::WaitForAny`. The main thread wakes every 10 milliseconds, so that the desktop gets its
// answers, and then calls `dispatch`, which may handle messages. Without it they wait for the next message
// step.
int WaitPumpingMessages(std::span<Platform::WaitableEvent* const> events, uint32_t milliseconds,
                        const std::function<void()>& dispatch = {});

} // namespace ReRuv
