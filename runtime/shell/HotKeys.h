// The function keys and Print Screen: what the player and the author can do at any time.
#pragma once

namespace Tarnel {

void HandleHotKeys(); // after every frame; a key that was pressed acts once, however often it is called

} // namespace Tarnel
