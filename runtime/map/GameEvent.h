// An event of the map: a character whose looks, movement and script come from the page that is active.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct MapEvent;
struct EventPage;

struct Game_Event : Game_Character {
    const MapEvent* source = nullptr; // in the map's file; null in a state read from a save
    int32_t activePage = -1;          // -1: none; the event is then invisible and cannot be touched
    uint8_t startRequest = 0;         // wants the main interpreter
    // Left: -1 not erased, above 0 fading out, 0 gone until the map is entered again.
    int32_t eraseLeft = -1, eraseTotal = 0;

    const EventPage* ActivePage() const; // null without one
    int TriggerKind() const;             // of the active page, -1 without one: see MapDefinitions.h
    SharedCommands Commands() const;     // of the active page; null without one
    bool HasCommands() const;            // more than the end of the list

    void Refresh();      // chooses the page by the variables; only for events of the live map
    void LeavePage();    // as if no page were active, until the next refresh
    void RequestStart(); // unless it is being erased or has no commands
    void ClearStartRequest() { startRequest = 0; }
    void EraseOverTime(int frames);
};

} // namespace Tarnel
