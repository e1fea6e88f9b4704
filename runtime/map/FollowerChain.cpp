#include "runtime/map/FollowerChain.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MoveRoutes.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// Moves a follower by one frame, over several cells if need be, so that it doesn't fall behind a player who
// takes longer steps. True when it moved.
bool Follow(Game_Character& follower, std::span<const MapCell> history, int distance) {
    bool moved = false;
    for (int way = MovementWay(follower); way > 0; moved = true) {
        if (!follower.UpdateIsMoving()) {
            auto next = NextFollowerCell(history, distance, {follower.x, follower.y});
            if (!next) break;
            GlideTo(follower, *next);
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

std::optional<MapCell> NextFollowerCell(std::span<const MapCell> history, int distance, MapCell cell) {
    if (history.empty()) return std::nullopt;
    size_t place = std::min(size_t(std::max(distance, 0)), history.size() - 1);
    if (history[place] == cell) return std::nullopt;
    for (size_t i = place + 1; i < history.size(); ++i)
        if (history[i] == cell) return history[i - 1];
    return history[place];
}

void UpdateFollowers(Game_Player& player) {
    const SystemState& state = Game().state;
    MapCell cell{player.x, player.y}; // scripts may have moved the player
    if (player.stepHistory.empty() || player.stepHistory.front() != cell)
        RememberStep(player.stepHistory, cell);

    int distance = std::clamp<int>(state.followerDistance, 1, 19);
    for (size_t i = 0; i < player.followers.size(); ++i) {
        Game_Character& follower = player.followers[i];
        int shadow = i < state.followerShadows.size() ? state.followerShadows[i] : -1;
        follower.SetShadow(shadow == -1 ? state.partyShadow : shadow);
        follower.rememberedDirection = -1;
        if (state.followersFollow) {
            follower.moveSpeed = player.moveSpeed;
            follower.animationSpeed = player.animationSpeed;
        }
        UpdateEffects(follower);
        bool follows = !player.followerStepMode && !follower.forcedRunning && follower.jumpLeft == 0;
        bool moved =
            follows ? Follow(follower, player.stepHistory, int(i + 1) * distance) : UpdateMovement(follower);
        UpdateRoute(follower, moved);
        UpdateAnimation(follower, moved);
    }
}

} // namespace Tarnel
