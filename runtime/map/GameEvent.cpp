/*
 * Decides which page an event of the map follows and copies that page's looks and movement
 * settings into the live event. Refresh does the copying only when another page is chosen, so
 * changes made to the event in between last as long as its page. The getters go through ActivePage
 * and fall back to -1, null or false without one.
 */
#include "runtime/map/GameEvent.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/MapFile.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/MapDefinitions.h"

namespace Tarnel {

namespace {

// The last page whose conditions hold, -1 when none does.
int ChoosePage(const MapEvent& source) {
    // Goes from the last page down, so if pages 1 and 2 of four hold, 2 is chosen. Without pages
    // the loop ends at once with -1.
    int page = int(source.pages.size()) - 1;
    while (page >= 0 && !source.pages[page].conditions.TestPageConditions(source.id)) --page;
    return page;
}

void TakeLooks(Game_Event& event, const EventPage& page) {
    event.SetGraphicFile(page.graphicFile);
    event.direction = std::clamp<int16_t>(page.direction, 1, 9);
    event.rememberedDirection = -1; // an opened chest stays open when its script ends
    // With 3 pictures a page that asks for picture 4 gets 2, the last one.
    event.pattern = event.basePattern = uint8_t(std::min<int>(page.pattern, PatternCount() - 1));
    event.patternStep = 1;
    event.opacity = page.opacity;
    event.fade = {};
    event.displayMode = page.displayMode;
    event.extraBytes = page.extraBytes;
}

void TakeMovement(Game_Event& event, const MoveRoute& route) {
    event.moveKind = std::min<uint8_t>(route.moveKind, MoveTowardPlayer);
    event.animationSpeed = LimitedSpeed(route.animationSpeed);
    event.moveSpeed = LimitedSpeed(route.moveSpeed);
    event.moveFrequency = LimitedSpeed(route.moveFrequency);
    for (size_t i = 0; i < CharacterOptions.size(); ++i) event.*CharacterOptions[i] = route.Option(int(i));
    event.ownStep = event.barredSteps = 0;
    // A forced route goes on across the change of page, so its wait is kept.
    if (!event.forcedRunning) event.routeWait = 0;
}

} // namespace

const EventPage* Game_Event::ActivePage() const {
    const bool hasPage = source && activePage >= 0 && size_t(activePage) < source->pages.size();
    return hasPage ? &source->pages[activePage] : nullptr;
}

int Game_Event::TriggerKind() const {
    const EventPage* page = ActivePage();
    return page ? page->conditions.triggerKind : -1;
}

SharedCommands Game_Event::Commands() const {
    const EventPage* page = ActivePage();
    return page ? page->commands : nullptr;
}

bool Game_Event::HasCommands() const {
    const EventPage* page = ActivePage();
    return page && page->commands->size() > 1;
}

void Game_Event::Refresh() {
    // An event that is fading or gone keeps its page, so no change of variables brings it back.
    if (!source || eraseLeft >= 0) return;
    const int page = ChoosePage(*source);
    if (page == activePage) return;
    if (page < 0) {
        LeavePage();
    } else {
        activePage = page;
        TakeLooks(*this, source->pages[page]);
        TakeMovement(*this, source->pages[page].route);
        // Assigned rather than only raised: a request left over from the former page is dropped
        // here.
        startRequest = TriggerKind() == TriggerAutoRun && HasCommands();
    }
    Game().map.RenewParallelScript(*this);
}

// Leaves the parallel script alone; Refresh and BindEvents renew it afterwards.
void Game_Event::LeavePage() {
    activePage = -1;
    passThrough = 1;
    SetGraphicFile({});
    startRequest = 0;
}

bool Game_Event::CanStart() const { return eraseLeft < 0 && HasCommands(); }

void Game_Event::RequestStart() {
    if (CanStart()) startRequest = 1;
}

void Game_Event::EraseOverTime(int frames) {
    // A negative time becomes 0, gone at once, because -1 would mean not erased.
    eraseLeft = eraseTotal = std::max(0, frames);
    startRequest = 0;
}

} // namespace Tarnel
