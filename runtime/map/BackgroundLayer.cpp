#include "runtime/map/BackgroundLayer.h"

namespace Tarnel {

void ChangeBackground(BackgroundKind) {}
void BackgroundLayer::UpdateScroll() {}
void BackgroundLayer::Draw() {}

} // namespace Tarnel
