// The followers walk where the player walked.
#pragma once

#include "runtime/map/GamePlayer.h"

#include <optional>
#include <span>

namespace Tarnel {

void RememberStep(std::vector<MapCell>& history, MapCell cell);

// The next cell for a follower that keeps `distance` steps behind the player; none when `cell` is right.
std::optional<MapCell> NextFollowerCell(std::span<const MapCell> history, int distance, MapCell cell);

void UpdateFollowers(Game_Player& player); // one frame

} // namespace Tarnel
