// An event of the map: a character whose looks, movement and script come from the page that is active.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct MapEvent;
struct EventPage;

struct Game_Event : Game_Character {
    const MapEvent* source = nullptr; // in the map's file; null in a state read from a save
    int32_t activePage = -1;          // -1: none; the event is then invisible and cannot be touched
    uint8_t startRequest = 0;         // 1: waits for the main interpreter
    // `eraseLeft` in frames: -1 not erased, above 0 fading out, 0 gone until the map is entered again.
    int32_t eraseLeft = -1, eraseTotal = 0;
    // These are not saved.
    uint8_t meetsPlayer = 0; // shared a tile with the player when that was last tested
    int32_t barredSteps = 0; // of its own movement, that the player has stopped in a row

    const EventPage* ActivePage() const; // null without one
    int TriggerKind() const;             // an `EventTrigger`; -1 without an active page
    SharedCommands Commands() const;     // null without an active page
    bool HasCommands() const;            // more than the command that ends every list

    void Refresh();        // chooses the page by the variables; only for events of the live map
    void LeavePage();      // the event has no page until the next refresh
    bool CanStart() const; // not erased, and with commands
    void RequestStart();   // if it can start
    void ClearStartRequest() { startRequest = 0; }
    void EraseOverTime(int frames);
};

} // namespace Tarnel
