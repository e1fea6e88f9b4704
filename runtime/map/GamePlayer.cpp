#include "runtime/map/GamePlayer.h"

namespace Tarnel {

Game_Player::Game_Player() {
    id = -2;
    for (int i = 0; i < 5; i++) followers[i].id = -3 - i;
}

void Game_Player::TransferTo(int, int) {}
void Game_Player::GatherFollowers() {}

void UpdatePlayer(bool, bool) {}

} // namespace Tarnel
