// The followers walk where the player walked.
#pragma once

#include "runtime/map/GamePlayer.h"

#include <optional>
#include <span>

namespace Tarnel {

void RememberStep(std::vector<MapCell>& history, MapCell cell);

// How many steps a follower on `cell` has to go until it is `distance` steps behind the player. It goes
// straight, in one step, when the player wasn't there.
int StepsToFollow(std::span<const MapCell> history, int distance, MapCell cell);
// The next cell on that way; none when `cell` is right.
std::optional<MapCell> NextFollowerCell(std::span<const MapCell> history, int distance, MapCell cell);

// One frame. It comes before the player's own, so that all go the same step together.
void UpdateFollowers(Game_Player& player);

} // namespace Tarnel
