// The two filters over the screen: one for the map layer, one for the whole picture.
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

void SystemState::SetScreenFilter(int type, int a, int b, int c, int frames) {
    if (type == -1) {
        filterActive = 0;
        filters = {};
        return;
    }
    filterActive = 1;
    const int kind = type % 5; // 1, 2 colour, 3 blur; from 6 on of the whole picture
    if (type < 1 || type > 8 || kind < 1 || kind > 3) return;

    ScreenFilter& filter = filters[type / 5];
    if (kind == 3) return filter.blur.MoveTo({a}, frames);
    filter.colour.MoveTo({a, b, c}, frames);
    filter.hueKind = kind - 1;
}

} // namespace Tarnel
