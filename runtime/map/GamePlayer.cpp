#include "runtime/map/GamePlayer.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/input/InputState.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/EventTriggers.h"
#include "runtime/map/FollowerChain.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"
#include "runtime/map/MoveRoutes.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

int Vertical(int direction) { return direction >= 7 ? 8 : direction >= 1 && direction <= 3 ? 2 : 0; }
int Horizontal(int direction) {
    return direction == 0 ? 0 : direction % 3 == 1 ? 4 : direction % 3 == 0 ? 6 : 0;
}

int PressedDirection() {
    const bool diagonals = Game().basicData.Byte(MoveDirectionsByte) == 8;
    return diagonals ? Game().input.dir8 : Game().input.dir4;
}

// The direction without the parts that scripts have switched off for walking; 0 for none.
int Enabled(int direction) {
    const InputState& input = Game().input;
    int vertical = Vertical(direction), horizontal = Horizontal(direction);
    if (vertical && !input.basicEnabled[vertical == 8 ? UpInput : DownInput]) vertical = 0;
    if (horizontal && !input.basicEnabled[horizontal == 4 ? LeftInput : RightInput]) horizontal = 0;
    if (!vertical || !horizontal) return vertical + horizontal;
    return vertical + (horizontal == 4 ? -1 : 1);
}

bool MayWalk(const Game_Player& player) {
    if (IsBetweenCells(player) || player.forcedRunning) return false;
    if (Game().transition.active && Game().transition.waitFlag) return false;
    return !IsMainEventRunning() || Game().state.moveDuringEvent;
}

void Walk(Game_Player& player) {
    const int direction = Enabled(PressedDirection());
    const bool bumpedHere =
        player.bumpedAt == Game_Player::AnyCell || player.bumpedAt == MapCell{player.x, player.y};
    if (direction != Enabled(player.heldDirection) || !bumpedHere) player.heldDirection = 0;
    if (direction == 0) return;
    Turn(player, direction);

    // Where a diagonal way is closed, the player slides along the wall.
    std::array<int, 3> ways = {direction, 0, 0};
    if (direction % 2 == 1) ways = {direction, Horizontal(direction), Vertical(direction)};
    std::array<MapCell, 3> refusedAt;
    for (size_t i = 0; i < ways.size() && ways[i]; ++i) {
        if (!TakeStep(player, ways[i], &refusedAt[i])) continue;
        Turn(player, ways[i]);
        player.steppedTo = {player.x, player.y};
        // Half a step after a transfer he may still stand on the same tile, before the door there.
        const bool isStillThere =
            player.heldDirection && player.bumpedAt == Game_Player::AnyCell && StepCells() == 1;
        player.bumpedAt = isStillThere ? player.steppedTo : Game_Player::NoCell;
        Game_Map& map = Game().map;
        if (!map.IsScrolling())
            map.viewOffsetX = map.viewOffsetY = 0; // a scrolled view returns to the player
        return;
    }
    if (player.heldDirection) return; // else a locked door would say so again and again
    for (size_t i = 0; i < ways.size() && ways[i]; ++i)
        if (TestPlayerBump(refusedAt[i])) return;
    // A stepping stone lets him jump on, and a trap hurts him only once for each press of the key.
    if (TestLockedIn()) player.heldDirection = PressedDirection();
}

// Whether confirm is pressed, or was during the step by input that ends now.
bool TakeConfirm(Game_Player& player) {
    const InputState& input = Game().input;
    const bool isPressed = input.buttonPressed[Confirm] && input.basicEnabled[ConfirmInput];
    const bool counts = isPressed || player.confirmPressed, isStepping = IsBetweenCells(player);
    const bool stepsByInput = isStepping && player.steppedTo == MapCell{player.x, player.y};
    player.confirmPressed = counts && stepsByInput && !IsMainEventRunning();
    return counts && !isStepping;
}

void TakeInput(Game_Player& player) {
    const int pressed = PressedDirection(); // may be let go in the middle of a step
    if (IsMainEventRunning() || pressed == 0) player.heldDirection = pressed;
    if (Game().session.plans.transfer.pending) return; // what he stands on is about to change
    const bool confirms = TakeConfirm(player);
    if (!IsBetweenCells(player) && (TestArrival() || (confirms && TestConfirm()))) return;
    if (MayWalk(player)) Walk(player);
}

void Move(Game_Player& player) {
    UpdateFollowers(player);
    UpdateEffects(player);
    const bool moved = UpdateMovement(player);
    UpdateRoute(player, moved);
    UpdateAnimation(player, moved);
    FollowPlayer();
}

} // namespace

Game_Player::Game_Player() {
    id = -2;
    extraBytes = {0};
    for (int i = 0; i < 5; i++) followers[i].id = -3 - i;
}

void Game_Player::TransferTo(int toX, int toY) {
    ClampToMap(toX, toY, true);
    steppedTo = testedCell = NoCell;
    bumpedAt = AnyCell; // a key that is still down doesn't push him back, wherever the script leads him now
    Game_Map& map = Game().map;
    map.viewOffsetX = map.viewOffsetY = 0;
    map.scrollLeftX = map.scrollLeftY = 0;
    FollowPlayer();
}

void Game_Player::GatherFollowers() {
    for (Game_Character& follower : followers) {
        follower.x = x;
        follower.y = y;
        follower.stepLeftX = follower.stepLeftY = follower.jumpLeft = follower.jumpTotal = 0;
        follower.offsetX = follower.offsetY = 0;
    }
    stepHistory.assign(1, {x, y});
}

void UpdatePlayer(bool input, bool move) {
    if (Game().map.mapId < 0) return;
    // Movement first: a step that ends is followed by the next one before anything is drawn.
    if (move) Move(Game().player);
    if (input) TakeInput(Game().player);
}

} // namespace Tarnel
