/*
 * Runs forced move routes and the movement that events do by themselves. `UpdateEventRoute` gives
 * a forced route precedence over the event's own kind of movement, while `UpdateRoute` handles
 * forced routes only. Both wait until the character is no longer between cells and its pause is
 * over. `RunStep` then carries out a step, by its direction or by its rule in `StepRules`, and the
 * `Outcome` decides how the route goes on. The place in a route is kept in the character, so a
 * save can hold it.
 */
#include "runtime/map/MoveRoutes.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/MapFile.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/EventTriggers.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// After `AtOnce` a route runs its next step in the same call, and `TookTime` ends the call.
// `Refused` keeps an event's own route at the same step, while a forced route goes on to the next
// one.
enum class Outcome { AtOnce, TookTime, Refused };

// Indexed by a step's code, counted from `RouteStep` or `RouteFace`. The four straight directions
// come before the diagonal ones.
constexpr std::array<uint8_t, 8> RouteDirections = {2, 4, 6, 8, 1, 3, 7, 9};

// The remainders 0 to 3 give 2, 4, 6 and 8, so a random direction is not diagonal.
int RandomDirection() { return 2 * int(GameRandom() % 4 + 1); }

int DirectionToPlayer(const Game_Character& character) {
    const Game_Player& player = Game().player;
    return DirectionToward(Game().map, {character.x, character.y}, {player.x, player.y});
}

int DirectionFromPlayer(const Game_Character& character) {
    return TurnedDirection(DirectionToPlayer(character), 4);
}

// The character turns before it tries the step, so it also faces what stops it. On refusal
// `TakeStep` hands back a cell, which goes to the bump test. A step back passes false for `turn`
// and keeps the facing.
Outcome Step(Game_Character& character, int direction, bool turn = true) {
    if (direction == 0) return Outcome::Refused;
    if (turn) Turn(character, direction);
    MapCell refusedAt;
    if (TakeStep(character, direction, &refusedAt)) return Outcome::TookTime;
    TestEventBump(character, refusedAt);
    return Outcome::Refused;
}

// Whether a step would bring a character nearer to a place straight ahead, instead of past it.
bool BringsNearer(const Game_Character& character, int direction, MapCell place) {
    // If a step is two cells and the place lies one cell to the right, the step ends beyond it.
    // From there the place lies to the left, against `direction`, and the answer is false.
    MapCell cell{character.x, character.y};
    for (int i = 0; i < StepCells(); ++i) cell = CellToward(cell, direction);
    return DirectionToward(Game().map, cell, place) != TurnedDirection(direction, 4);
}

// Along the longer way, or where that is closed along the other one, so that no tree trunk stops a chaser.
Outcome StepTowardPlayer(Game_Character& character) {
    const int longerWay = DirectionToPlayer(character);
    if (Step(character, longerWay) == Outcome::TookTime) return Outcome::TookTime;
    // A start request after the refused step counts as having caught the player, so no step aside
    // follows. Party members have negative ids, so the cast is made only for events.
    const bool hasCaught = character.id >= 0 && static_cast<const Game_Event&>(character).startRequest;
    if (hasCaught) return Outcome::Refused;
    const Game_Player& player = Game().player;
    // First the horizontal part of the way, then the vertical one. From (10, 10) to (16, 12) the
    // longer way is the horizontal one and was refused already, so only the vertical one is left
    // to try.
    for (const MapCell place : {MapCell{player.x, character.y}, MapCell{character.x, player.y}}) {
        const int direction = DirectionToward(Game().map, {character.x, character.y}, place);
        if (direction == 0 || direction == longerWay || !BringsNearer(character, direction, place)) continue;
        // Tried before turning and without a bump test, so that a closed side way doesn't change
        // where the character looks.
        if (!TakeStep(character, direction)) continue;
        Turn(character, direction);
        return Outcome::TookTime;
    }
    return Outcome::Refused;
}

void SetOption(Game_Character& character, int bit, bool on) {
    // A bit outside the list is ignored. The numbers are the same as those of the bits in a save.
    if (bit >= 0 && bit < int(CharacterOptions.size())) character.*CharacterOptions[bit] = on;
}

// Values that a step reads.

// The variable that a route means by an address in one of the "own" ranges. 0, after a report, when a route
// can't use it.
int32_t AddressFor(const Game_Character& character, int32_t address) {
    // The character's id picks the owner and the last digit the variable: an address ending in 3
    // means variable 3 of this event.
    if (IsRunningMapSelf(address)) {
        if (character.id >= 0) return MapSelfAddress(character.id, address % 10);
        ShowRuntimeError(GetMessageText("[動作指定]主人公あるいは仲間に対してはセルフ変数を利用できません。"),
                         ExecutionPointText());
        return 0;
    }
    if (IsRunningCommonSelf(address)) {
        ShowRuntimeError(GetMessageText("[動作指定]ではコモンセルフ変数を利用できません。"),
                         ExecutionPointText());
        return 0;
    }
    // Events go by their own id. For the party, -2 - id counts from the player: -2 gives 0, and
    // the first follower's -3 gives 1.
    if (IsRunningEventValue(address))
        return character.id >= 0 ? EventValueAddress(character.id, address % 10)
                                 : PartyValueAddress(-2 - character.id, address % 10);
    return address;
}

void StoreValue(const Game_Character& character, int32_t address, int64_t value) {
    // The limit is applied in 64 bits, before the cast: 1,999,999,999 + 5 is stored as
    // 2,000,000,000.
    constexpr int64_t Limit = 2'000'000'000;
    address = AddressFor(character, address);
    // With 0 there is no variable to write to, so nothing is stored and no refresh is asked for.
    if (address == 0) return;
    Game().variables.SetIntVariable(address, int32_t(std::clamp(value, -Limit, Limit)));
    Game().map.refreshRequest = 1;
    Game().map.eventPlaces.Clear(); // the variable may be the place of an event
}

// Steps.

struct Operands {
    std::array<int32_t, 2> values{};
    // Only refers to the step's text, so the step has to outlive the call. `RunForcedRoute` keeps
    // a copy of the step for that time, and `RunOwnRoute` keeps the map file.
    const std::string& text;
};

using C = Game_Character;
using O = Operands;

// What a step code does, and how many of its parameters are values to read.
struct StepRule {
    // Must not exceed 2, the size of `Operands::values`, which `RunStep` fills up to this count.
    int valueCount = 0;
    // Null marks a code without a rule, which `RunStep` passes over as done.
    Outcome (*run)(C&, const O&) = nullptr;
};

// Makes a rule from an action that has no outcome of its own. The action is a template argument,
// so the inner lambda captures nothing and can become a plain function pointer.
template <auto Action>
constexpr StepRule AtOnce(int valueCount = 0) {
    return {valueCount, [](C& c, const O& o) {
                Action(c, o);
                return Outcome::AtOnce;
            }};
}

constexpr std::array<StepRule, 56> MakeStepRules() {
    // A step's code is its index here. The table is built at compile time, so a code beyond its
    // end stops the build.
    std::array<StepRule, 56> rules{};
    rules[RouteStepForward] = {0, [](C& c, const O&) { return Step(c, c.direction); }};
    rules[RouteStepBack] = {0,
                            [](C& c, const O&) { return Step(c, TurnedDirection(c.direction, 4), false); }};
    rules[RouteStepRandom] = {0, [](C& c, const O&) { return Step(c, RandomDirection()); }};
    rules[RouteStepToward] = {0, [](C& c, const O&) { return StepTowardPlayer(c); }};
    rules[RouteStepAway] = {0, [](C& c, const O&) { return Step(c, DirectionFromPlayer(c)); }};
    rules[RouteTurnRight] = AtOnce<[](C& c, const O&) { Turn(c, TurnedDirection(c.direction, 2)); }>();
    rules[RouteTurnLeft] = AtOnce<[](C& c, const O&) { Turn(c, TurnedDirection(c.direction, -2)); }>();
    rules[RouteTurnRound] = AtOnce<[](C& c, const O&) { Turn(c, TurnedDirection(c.direction, 4)); }>();
    rules[RouteFaceRandom] = AtOnce<[](C& c, const O&) { Turn(c, RandomDirection()); }>();
    rules[RouteFacePlayer] = AtOnce<[](C& c, const O&) { Turn(c, DirectionToPlayer(c)); }>();
    rules[RouteFaceAway] = AtOnce<[](C& c, const O&) { Turn(c, DirectionFromPlayer(c)); }>();
    rules[RouteJump] = {2, [](C& c, const O& o) {
                            return StartJump(c, o.values[0], o.values[1]) ? Outcome::TookTime
                                                                          : Outcome::Refused;
                        }};
    rules[RouteWait] = {1, [](C& c, const O& o) {
                            // Zero or less is no wait at all, and the route goes on with its next
                            // step in the same call.
                            c.routeWait = std::max(0, o.values[0]);
                            return c.routeWait > 0 ? Outcome::TookTime : Outcome::AtOnce;
                        }};
    rules[RouteMoveSpeed] = AtOnce<[](C& c, const O& o) { c.moveSpeed = LimitedSpeed(o.values[0]); }>(1);
    rules[RouteMoveFrequency] =
        AtOnce<[](C& c, const O& o) { c.moveFrequency = LimitedSpeed(o.values[0]); }>(1);
    rules[RouteAnimationSpeed] =
        AtOnce<[](C& c, const O& o) { c.animationSpeed = LimitedSpeed(o.values[0]); }>(1);
    rules[RouteOption] = AtOnce<[](C& c, const O& o) { SetOption(c, o.values[0], o.values[1] != 0); }>(2);
    rules[RouteOpacity] = AtOnce<[](C& c, const O& o) { c.FadeOpacity(o.values[0], 0); }>(1);
    rules[RouteHeight] = AtOnce<[](C& c, const O& o) { c.height = o.values[0]; }>(1);
    rules[RouteGraphic] = AtOnce<[](C& c, const O& o) {
        const BasicInfoData& basicData = Game().basicData;
        const bool isUtf8 = basicData.isUtf8 == 1 && IsValidUtf8(o.text); // single files can be older
        c.SetGraphicFile(isUtf8 ? o.text : EngineTextToUtf8(o.text, basicData.CodePage()));
    }>();
    rules[RouteSound] = AtOnce<[](C&, const O& o) { Game().sound.PlaySoundEffect(o.values[0]); }>(1);
    // The first value of these two is an address.
    rules[RouteSetVariable] = AtOnce<[](C& c, const O& o) { StoreValue(c, o.values[0], o.values[1]); }>(2);
    rules[RouteAddVariable] = AtOnce<[](C& c, const O& o) {
        // Resolved before reading, so that the sum goes back to the variable it came from. With 0
        // nothing is read or stored.
        const int32_t address = AddressFor(c, o.values[0]);
        if (address) StoreValue(c, address, int64_t(Game().variables.GetIntVariable(address)) + o.values[1]);
    }>(2);
    return rules;
}

constexpr std::array<StepRule, 56> StepRules = MakeStepRules();

Outcome RunStep(Game_Character& character, const MoveRouteCommand& step, bool plainValues) {
    // Relies on the order of the codes: steps in a fixed direction, then turns to one, then the
    // codes with a rule.
    if (step.code < RouteFace) return Step(character, RouteDirections[step.code - RouteStep]);
    if (step.code < RouteStepForward) {
        Turn(character, RouteDirections[step.code - RouteFace]);
        return Outcome::AtOnce;
    }
    if (step.code >= StepRules.size() || !StepRules[step.code].run) return Outcome::AtOnce;

    const StepRule& rule = StepRules[step.code];
    const bool startsWithAddress = step.code == RouteSetVariable || step.code == RouteAddVariable;
    Operands operands{{}, step.text};
    for (int i = 0; i < rule.valueCount; ++i) {
        int32_t value = step.arg(i);
        // A value from 1,000,000 up is an address to read from, while 25 stays 25. The first value
        // of the two variable steps remains an address, because the step writes there. An address
        // that the route can't use gives 0.
        if (!plainValues && value >= 1'000'000 && !(i == 0 && startsWithAddress)) {
            const int32_t address = AddressFor(character, value);
            value = address ? Game().variables.GetIntVariable(address) : 0;
        }
        operands.values[i] = value;
    }
    return rule.run(character, operands);
}

// Routes.

bool IsWaiting(Game_Character& character, bool moved) {
    if (IsBetweenCells(character)) return true;
    if (character.routeWait <= 0) return false;
    // The pause doesn't run down in a call with `moved` set. With a pause of 2 and one frame per
    // call, the first call leaves 1 and waits; the second reaches 0 and lets the route go on at
    // once.
    if (!moved) character.routeWait -= Game().values.frameFactor;
    return moved || character.routeWait > 0;
}

void RunForcedRoute(Game_Character& character) {
    // The place moves on before the step runs. So a refused step isn't repeated, and a route that
    // is given during the step begins with its first command.
    while (character.forcedStep >= 0 &&
           character.forcedStep < int32_t(character.forcedRoute.commands.size())) {
        // A copy: while an error is reported the character may get another route.
        const MoveRouteCommand step = character.forcedRoute.commands[character.forcedStep++];
        if (RunStep(character, step, character.operandsResolved) == Outcome::TookTime) return;
    }
    // Reached only when no step is left. A last step that takes time therefore keeps the route
    // running until a later call.
    character.forcedRunning = 0;
}

// Goes on until a step takes time or the whole route has run once.
Outcome RunOwnRoute(Game_Event& event) {
    const std::shared_ptr<const MapData> file = Game().map.file; // keeps the page alive
    const EventPage* page = event.ActivePage();
    if (!page || page->route.commands.empty()) return Outcome::AtOnce;
    const std::vector<MoveRouteCommand>& steps = page->route.commands;
    // Without this bound, a route in which no step takes time would go round forever.
    for (size_t ran = 0; ran < steps.size(); ++ran) {
        // Starts over behind the last step, and also when the place comes from a save or a longer
        // route and doesn't fit this one.
        if (event.ownStep < 0 || event.ownStep >= int32_t(steps.size())) event.ownStep = 0;
        const Outcome outcome = RunStep(event, steps[event.ownStep], false);
        if (outcome == Outcome::Refused) return outcome; // tried again, so that a patrol keeps to its way
        ++event.ownStep;
        if (outcome == Outcome::TookTime) return outcome;
    }
    return Outcome::AtOnce;
}

Outcome MoveByItself(Game_Event& event) {
    switch (event.moveKind) {
    case MoveOwnRoute: return RunOwnRoute(event);
    case MoveRandom: return Step(event, RandomDirection());
    case MoveTowardPlayer: return StepTowardPlayer(event);
    // Nothing was done, so `UpdateEventRoute` adds no pause.
    default: return Outcome::AtOnce;
    }
}

} // namespace

void Game_Character::ForceMoveRoute(const MoveRoute& route) {
    constexpr int ResolvedSince = 230; // data version from which the command hands over plain values
    // Replaces a route under way, together with its pause. An empty route leaves `forcedRunning`
    // off, so an event goes on with its own movement.
    forcedRoute = route;
    forcedStep = 0;
    forcedRunning = !route.commands.empty();
    // Kept with the character, and also in saves, because it belongs to this route. With data
    // version 225, `RunStep` looks up addresses when the step is run; with 230 it takes the
    // numbers as they are.
    operandsResolved = Game().basicData.DataVersion() >= ResolvedSince;
    routeWait = 0;
}

void UpdateRoute(Game_Character& character, bool moved) {
    // `IsWaiting` also counts the pause down, so a second call in the same frame would shorten it.
    if (character.forcedRunning && !IsWaiting(character, moved)) RunForcedRoute(character);
}

void UpdateEventRoute(Game_Event& event, bool moved) {
    // Comes before the tests below, so a forced route also runs while a main event is running.
    if (event.forcedRunning) return UpdateRoute(event, moved);
    if (event.moveKind == MoveNone || event.eraseLeft >= 0) return;
    // Tested before `IsWaiting`, so that the pause doesn't run down while a main event holds the
    // others still.
    if (Game().scripts.IsMainEventRunning() && !Game().state.moveDuringEvent) return;
    if (IsWaiting(event, moved)) return;

    const Outcome outcome = MoveByItself(event);
    if (outcome == Outcome::AtOnce) return;
    if (outcome == Outcome::TookTime) event.barredSteps = 0;
    // Added, not set: a wait step of 30 and a pause of 8 make 38. If several frames per call have
    // taken the wait below 0, the overrun shortens the new pause.
    event.routeWait += StepPause(event.moveFrequency);
    // Keeps a blocked event from trying its way again on every frame, even if its frequency gives
    // a shorter pause.
    if (outcome == Outcome::Refused) event.routeWait = std::max(event.routeWait, RetryPause);
}

} // namespace Tarnel
