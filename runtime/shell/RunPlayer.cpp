#include "runtime/shell/RunPlayer.h"

#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

int RunPlayer() {
    GameGlobals game;
    return 0;
}

} // namespace Tarnel
