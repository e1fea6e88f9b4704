// Writes the sample game, ready to play: WriteSampleGame FOLDER [TILE SIZE]
#include "samples/first-steps/Game.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>

int main(int argumentCount, char** arguments) {
    const int tileSize = argumentCount == 3 ? std::atoi(arguments[2]) : FirstSteps::TileSize;
    // The default size passes through this check too, so it has to be in the list. Text that isn't
    // a number becomes 0 in atoi and ends in the usage message with exit code 2.
    const bool hasTiles = std::ranges::count(std::array{16, 32, 40, 48}, tileSize) > 0;
    if (argumentCount < 2 || argumentCount > 3 || !hasTiles) {
        std::fprintf(stderr, "usage: WriteSampleGame FOLDER [TILE SIZE: 16, 32, 40 or 48]\n");
        return 2;
    }
    if (FirstSteps::WriteGame(arguments[1], tileSize)) return 0;
    std::fprintf(stderr, "The game can't be written to %s.\n", arguments[1]);
    return 1;
}
