/*
 * Keeps the listeners' addresses in order of arrival and calls the matching function of each.
 * Posted notices take a detour through the platform's events and come back by `AnnounceEvent`. The
 * list has no lock.
 */
#include "library/core/WindowListeners.h"

#include "platform/desktop/WindowEvents.h"

#include <algorithm>
#include <vector>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;

std::vector<const WindowListener*> listeners;

// Functions left null are skipped. A listener removed during the round is still called from the
// copy, so it must stay alive until then; one added waits for the next round.
template <class Call, class... Arguments>
void Announce(Call WindowListener::*call, const Arguments&... arguments) {
    for (const WindowListener* listener : std::vector(listeners)) // a listener may change the list
        if (listener->*call) (listener->*call)(arguments...);
}

} // namespace

void AddWindowListener(const WindowListener& listener) {
    if (std::ranges::count(listeners, &listener) == 0) listeners.push_back(&listener);
}

void RemoveWindowListener(const WindowListener& listener) { std::erase(listeners, &listener); }

void PostWindowNotice(int number, int64_t first, int64_t second) {
    Platform::PostWindowEvent({.kind = Kind::Posted, .number = number, .values = {first, second}});
}

void AnnouncePause(bool paused) { Announce(&WindowListener::pause, paused); }

void AnnounceActivation(bool active) { Announce(&WindowListener::activation, active); }

void AnnounceEvent(const Platform::WindowEvent& event) {
    // Every `event` function runs before the first `notice`.
    Announce(&WindowListener::event, event);
    if (event.kind == Kind::Posted)
        Announce(&WindowListener::notice, event.number, event.values[0], event.values[1]);
}

} // namespace ReRuv
