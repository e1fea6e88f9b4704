#include "runtime/map/TileMapRenderer.h"

namespace Tarnel {

void TileMapRenderer::BuildTileClasses() {}
void TileMapRenderer::BeginFrame() {}
void TileMapRenderer::DrawTileLayers(int, int) {}
int TileMapRenderer::TopRow() const { return -1; }

} // namespace Tarnel
