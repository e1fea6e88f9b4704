#include "runtime/map/GameCharacter.h"

namespace Tarnel {

bool Game_Character::HasDiagonals() const { return false; }
int64_t Game_Character::QuarterX() const { return 0; }
int64_t Game_Character::QuarterY() const { return 0; }
int Game_Character::ScreenX(bool) const { return 0; }
int Game_Character::ScreenY(bool) const { return 0; }
int Game_Character::SortY() const { return 0; }
int Game_Character::TileTag() const { return 0; }
void Game_Character::SetGraphicFile(std::string_view name) { graphicFile = name; }
void Game_Character::SetOverlayGraphic(std::string_view, int) {}
void Game_Character::ResetAnimation() {}
void Game_Character::ClampToMap(int, int, bool) {}
void Game_Character::MoveByPixels(int, int) {}
void Game_Character::ForceMoveRoute(const MoveRoute&) {}
void Game_Character::FaceForEventStart() {}
void Game_Character::RestoreFacing() {}
void Game_Character::FadeOpacity(int, int) {}
void Game_Character::StartFlash(int32_t, int) {}
void Game_Character::StartColorCycle(int32_t, int, int) {}
void Game_Character::StartShake(int, int, int, int) {}

} // namespace Tarnel
