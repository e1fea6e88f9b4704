/*
 * Holds the pointer to the live game; SetGame must run before Game is used.
 */
#include "runtime/base/GameGlobals.h"

#include <cstdlib>

namespace Tarnel {
namespace {

GameGlobals* current = nullptr;

} // namespace

GameGlobals& Game() { return *current; }

void SetGame(GameGlobals* game) {
    // Another game needs SetGame(nullptr) first.
    if (game && current) std::abort();
    current = game;
}

} // namespace Tarnel
