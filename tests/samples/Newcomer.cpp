/*
 * Queues named steps and carries them out later: the public calls only add to a list, and Play
 * works through it. Play hooks a callback into each frame, which counts the frame and polls the
 * current step until it returns true, so at most one step finishes per frame. Steps read the state
 * of the game inside their lambdas and answer with keys held from the next frame on. They share
 * the frame counter and nextTap, which spaces out the taps.
 */
#include "tests/samples/Newcomer.h"

#include "platform/desktop/WindowEvents.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenTransition.h"

#include <deque>

namespace TestSupport {

using namespace Tarnel;

namespace {

constexpr int DirectionKeys[] = {KeyDown, KeyLeft, KeyRight, KeyUp}; // 2, 4, 6, 8
// The direction must be 2, 4, 6 or 8. The 0 for no way would give index -1, so callers test for it
// first.
int KeyOf(int direction) { return DirectionKeys[direction / 2 - 1]; }

bool IsAsked() { return Game().windows.choiceCursorIndex >= 0; }
bool WillBeAsked() { return !Game().windows.pendingChoicesText.empty(); }
bool IsFree() {
    const GameGlobals& game = Game();
    return !game.interpreter.IsRunning() && !game.windows.messageOpen &&
           !game.session.plans.transfer.pending && !game.transition.active;
}

std::string Situation() {
    const GameGlobals& game = Game();
    return " on map " + std::to_string(game.map.mapId) + " at cell " + std::to_string(game.player.x) + ", " +
           std::to_string(game.player.y) + (game.interpreter.IsRunning() ? ", a script runs" : "") +
           (game.windows.messageOpen ? ", a message is open" : "") +
           (game.transition.active ? ", in a transition" : "");
}

bool IsTaken(MapCell cell) {
    for (const Game_Event& event : Game().map.events)
        if (Blocks(event) && ShareTile(Game().map, {event.x, event.y}, cell)) return true;
    return false;
}

// The direction of the first step on the shortest way; 0 when there is none.
int WayTo(const std::function<bool(int, int)>& isGoal) {
    const Game_Map& map = Game().map;
    const int width = 2 * map.width, height = 2 * map.height;
    // A breadth-first search over cells, two to a tile each way. An entry is -1 for a cell not yet
    // reached, 0 for the start, and otherwise the direction in which the way to that cell leaves
    // the start.
    std::vector<int> first(size_t(width * height), -1);
    const auto place = [&](MapCell cell) -> int& { return first[size_t(cell.y * width + cell.x)]; };
    std::deque<MapCell> open = {{Game().player.x, Game().player.y}};
    if (!IsCellInside(map, open[0].x, open[0].y)) return 0;
    place(open[0]) = 0;
    for (; !open.empty(); open.pop_front()) {
        const MapCell cell = open.front();
        if (isGoal(cell.x, cell.y)) return place(cell);
        for (const int direction : {2, 4, 6, 8}) {
            if (!HalfStepFree(map, cell.x, cell.y, direction)) continue;
            const MapCell next = WrapCell(map, CellToward(cell, direction));
            if (!IsCellInside(map, next.x, next.y) || place(next) >= 0 || IsTaken(next)) continue;
            // Neighbours of the start store their own direction and later cells inherit it: a way
            // right and then down is 6 in both cells.
            place(next) = place(cell) ? place(cell) : direction;
            open.push_back(next);
        }
    }
    return 0;
}

} // namespace

// Does nothing during the pause after the last tap, so steps that must know whether the key went
// out compare nextTap themselves. A tap in frame 100 holds the key from frame 101 for two frames
// and blocks others until frame 108.
void Newcomer::Tap(int key) {
    constexpr int Held = 2, Pause = 6;
    if (frame < nextTap) return;
    run.Hold(key, frame + 1, Held);
    nextTap = frame + Held + Pause;
}

// Searches anew whenever the player rests and holds the key for one frame only, so events that
// have moved are taken into account. A goal counts only at rest, not in passing.
bool Newcomer::WalkToward(const std::function<bool(int, int)>& isGoal) {
    const Game_Player& player = Game().player;
    if (player.UpdateIsMoving()) return false;
    if (isGoal(player.x, player.y)) return true;
    if (const int direction = IsFree() ? WayTo(isGoal) : 0) run.Hold(KeyOf(direction), frame + 1, 1);
    return false;
}

void Newcomer::Wait(int frames) {
    // The step keeps its own count: Wait(2) is polled with 2, 1 and 0 and ends in the third frame.
    Add("wait", [frames]() mutable { return frames-- <= 0; });
}
void Newcomer::Press(int key) {
    Add("press a key", [this, key] {
        if (frame < nextTap) return false;
        Tap(key);
        return true;
    });
    Wait(8);
}
void Newcomer::Type(std::string text) {
    using Kind = Platform::WindowEvent::Kind;
    Wait(20);
    Do([=] { Platform::PostWindowEvent({.kind = Kind::Text, .text = text}); });
    Wait(10);
    Do([] { Platform::PostWindowEvent({.kind = Kind::KeyDown, .key = KeyEnter, .character = '\r'}); });
}

void Newcomer::Choose(int choice) {
    Add("choose " + std::to_string(choice), [this, choice] {
        if (!IsAsked() || frame < nextTap) return false;
        // Read before the tap, because the step ends with the Enter and not when the cursor
        // arrives.
        const bool points = Game().windows.choiceCursorIndex == choice;
        Tap(points ? KeyEnter : KeyDown);
        return points;
    });
    Wait(4);
}

void Newcomer::Listen() {
    // Ends after 13 free frames in a row, so a short gap between two messages doesn't end it.
    // Enter is held back while choices are pending, since it could answer the question that is
    // left to Choose.
    Add("listen", [this, quiet = 0]() mutable {
        quiet = IsFree() ? quiet + 1 : 0;
        if (Game().windows.messageOpen && !WillBeAsked()) Tap(KeyEnter);
        return IsAsked() || quiet > 12;
    });
}

void Newcomer::GoTo(int x, int y) {
    Add("go to " + std::to_string(x) + ", " + std::to_string(y), [this, x, y, map = -1]() mutable {
        // Noted at the first poll, since steps queued earlier may still change the map.
        if (map < 0) map = Game().map.mapId;
        return Game().map.mapId != map ||
               WalkToward([=](int cellX, int cellY) { return cellX == 2 * x && cellY == 2 * y; });
    });
}

void Newcomer::Address(int id) {
    Add("talk to event " + std::to_string(id), [this, id] {
        const int direction = StandBeside(id);
        if (direction == 0 || frame < nextTap) return false;
        const bool faces = Game().player.direction == direction;
        Tap(faces ? int(KeyEnter) : KeyOf(direction));
        return faces;
    });
    Wait(4);
}
void Newcomer::TalkTo(int id) {
    Address(id);
    Listen();
}

void Newcomer::Touch(int id) {
    Add("touch event " + std::to_string(id), [this, id, pushed = false]() mutable {
        // Being unfree counts as the reaction of the event only after a push.
        if (pushed && !IsFree()) return true;
        if (const int direction = StandBeside(id)) Tap(KeyOf(direction)), pushed = true;
        return false;
    });
    Listen();
}

int Newcomer::StandBeside(int id) {
    const Game_Event* event = Game().map.FindEvent(id);
    const auto beside = [&](int x, int y) {
        return (x == event->x && std::abs(y - event->y) <= 2) ||
               (y == event->y && std::abs(x - event->x) == 2);
    };
    // The null test must precede each use of the event, and WalkToward comes last because it
    // presses keys.
    if (!IsFree() || !event || event->UpdateIsMoving() || !WalkToward(beside)) return 0;
    // With the player at 10, 8 and the event at 10, 6, dx is 0 and dy is -2, which gives 8, up.
    const int dx = event->x - Game().player.x, dy = event->y - Game().player.y;
    return dx < 0 ? 4 : dx > 0 ? 6 : dy < 0 ? 8 : 2;
}

void Newcomer::Look(std::string name) {
    Do([this, name] {
        run.MarkPicture(frame + 1);
        lookFrames[name] = frame + 1;
    });
    Wait(2);
}
void Newcomer::Do(std::function<void()> action) {
    Add("act", [action = std::move(action)] {
        action();
        return true;
    });
}
void Newcomer::Until(std::function<bool()> condition) { Add("wait for something", std::move(condition)); }

GameRecord Newcomer::Play(int patience) {
    constexpr int LongestGame = 40'000;
    size_t next = 0;
    int since = 0;
    const auto look = [&] {
        ++frame;
        watch();
        // With a patience of 1500 and the last step finished in frame 200, frame 1700 marks a
        // picture of frame 1701, and closing is asked from frame 1703 on. A Wait of 1500 frames
        // would count as stuck too.
        if (next < intentions.size() && frame - since == patience) {
            run.MarkPicture(frame + 1);
            lookFrames["stuck"] = frame + 1;
            stuckAt = intentions[next].name + ", number " + std::to_string(next) + Situation();
        }
        if (next == intentions.size() || frame - since > patience + 2)
            Platform::PostWindowEvent({.kind = Platform::WindowEvent::Kind::CloseAsked});
        else if (intentions[next].step()) {
            ++next;
            since = frame;
        }
    };
    for (int i = 1; i < LongestGame; ++i) run.At(i, look);
    GameRecord played = run.Play(LongestGame);
    succeeded = next == intentions.size();
    for (const auto& [name, at] : lookFrames) looks[name] = played.pictures[at];
    return played;
}

} // namespace TestSupport
