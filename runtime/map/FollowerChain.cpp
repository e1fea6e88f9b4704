/*
 * Leads the followers along the cells that the player has walked, newest first, each a fixed
 * number of steps behind the one before. Once a frame the player's cell is remembered if it is
 * new, and then each follower goes part of the way to its place in that history. Followers with a
 * route or a jump of their own, and all of them in step mode, move like other characters instead.
 */
#include "runtime/map/FollowerChain.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"
#include "runtime/map/MoveRoutes.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// The history must not be empty, or the last index would wrap around. A distance beyond its end
// gives the oldest cell.
size_t PlaceInHistory(std::span<const MapCell> history, int distance) {
    return std::min(size_t(std::max(distance, 0)), history.size() - 1);
}

// Moves a follower by one frame, over several cells if need be, so that it doesn't fall behind a player who
// takes longer steps. If it can, it arrives when the player does, after `frames`. True when it moved.
bool Follow(Game_Character& follower, std::span<const MapCell> history, int distance, int frames) {
    const int64_t steps = StepsToFollow(history, distance, {follower.x, follower.y});
    const int64_t wayLeft = StepLength(follower) + steps * CellWay();
    // The way is spread over the player's frames and rounded up, so that none is left over at the
    // end: 130 over 16 frames gives 9. The follower's own speed is the upper limit.
    int way = int(std::min<int64_t>(MovementWay(follower), CeilDivide(wayLeft, frames)));
    bool moved = false;
    for (; way > 0; moved = true) {
        if (!follower.UpdateIsMoving()) {
            auto next = NextFollowerCell(history, distance, {follower.x, follower.y});
            if (!next) break;
            GlideTo(follower, *next);
            // A glide with no way to go would use up nothing of `way`, and the loop would never
            // end.
            if (!follower.UpdateIsMoving()) break;
        }
        way = MoveOn(follower, way);
    }
    return moved;
}

} // namespace

void RememberStep(std::vector<MapCell>& history, MapCell cell) {
    history.insert(history.begin(), cell);
    if (history.size() > StepHistorySize) history.resize(StepHistorySize);
}

int StepsToFollow(std::span<const MapCell> history, int distance, MapCell cell) {
    if (history.empty()) return 0;
    // The search starts at the follower's place and runs towards older cells. With the history A,
    // B, C, D, E and distance 2, a follower on E is 2 steps off and goes to D next. The first
    // match is the latest visit, so a loop in the player's path is cut short.
    const auto wayBehind = history.subspan(PlaceInHistory(history, distance));
    const auto found = std::ranges::find(wayBehind, cell);
    return found == wayBehind.end() ? 1 : int(found - wayBehind.begin());
}

std::optional<MapCell> NextFollowerCell(std::span<const MapCell> history, int distance, MapCell cell) {
    const int steps = StepsToFollow(history, distance, cell);
    if (steps == 0) return std::nullopt;
    return history[PlaceInHistory(history, distance) + size_t(steps) - 1];
}

void UpdateFollowers(Game_Player& player) {
    const SystemState& state = Game().state;
    const MapCell cell{player.x, player.y};
    const bool wasMoved = player.stepHistory.empty() || player.stepHistory.front() != cell; // by a script
    if (wasMoved) RememberStep(player.stepHistory, cell);
    const bool playerMoves = wasMoved || player.UpdateIsMoving();
    // One frame during a jump puts the whole way into it, so only the follower's own speed limits
    // it.
    const int frames = player.jumpLeft > 0 ? 1 : std::max(1, FramesOfStep(player));

    int distance = std::clamp<int>(state.followerDistance, 1, 19);
    for (size_t i = 0; i < player.followers.size(); ++i) {
        Game_Character& follower = player.followers[i];
        // Followers beyond the end of the list get -1 too, which selects the shadow of the party.
        int shadow = i < state.followerShadows.size() ? state.followerShadows[i] : -1;
        follower.SetShadow(shadow == -1 ? state.partyShadow : shadow);
        follower.rememberedDirection = -1;
        if (state.followersFollow) {
            follower.moveSpeed = player.moveSpeed;
            follower.animationSpeed = player.animationSpeed;
        }
        UpdateEffects(follower);
        // Who has left the row on a route stays there, as scenes want it, until the player walks on.
        if (playerMoves && !follower.forcedRunning) follower.forcedRoute = {};
        const bool inRow = follower.forcedRoute.commands.empty() && follower.jumpLeft == 0;
        const bool moved = inRow && !player.followerStepMode
                               ? Follow(follower, player.stepHistory, int(i + 1) * distance, frames)
                               : UpdateMovement(follower);
        UpdateRoute(follower, moved);
        UpdateAnimation(follower, moved);
    }
}

} // namespace Tarnel
