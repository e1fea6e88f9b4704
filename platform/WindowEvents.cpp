/*
 * Passes window events on in the order of posting. A mutex guards the queue, so any thread may
 * post, and taking from an empty queue returns nullopt at once.
 */
#include "platform/WindowEvents.h"

#include <deque>
#include <mutex>

namespace Platform {
namespace {

std::mutex postedLock;
std::deque<WindowEvent> posted;

} // namespace

std::optional<WindowEvent> TakeWindowEvent() {
    std::lock_guard guard(postedLock);
    if (posted.empty()) return std::nullopt;
    std::optional<WindowEvent> event = std::move(posted.front());
    posted.pop_front();
    return event;
}

void PostWindowEvent(WindowEvent event) {
    std::lock_guard guard(postedLock);
    posted.push_back(std::move(event));
}

} // namespace Platform
