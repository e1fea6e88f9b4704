/*
 * Takes one copy of the game's screen when a page opens and paints it, darkened, behind every
 * redraw of that page. The lifetime of the object brackets the page: the constructor switches to
 * the small font, and the destructor frees the copy and returns the game's font.
 */
#include "runtime/testplay/PageBackdrop.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"

namespace Tarnel {

PageBackdrop::PageBackdrop() {
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    graph = ReRuv::MakeRenderTargetGraph(width, height, false);
    // Must happen before the page draws anything, or the page itself would be in the copy.
    ReRuv::CaptureScreenToGraph(0, 0, width, height, graph);
    SetErrorFont();
}

PageBackdrop::~PageBackdrop() {
    ReRuv::DeleteGraphHandle(graph);
    RestoreGameFont();
}

void PageBackdrop::Draw() const {
    // Full brightness and no blending make the picture cover the previous page completely. As each
    // redraw starts from the undarkened copy, the darkening does not add up.
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::DrawGraphAt(0, 0, graph, false);
    DarkenScreen(190);
}

} // namespace Tarnel
