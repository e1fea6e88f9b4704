// The function keys and Print Screen: what the player and the author can do at any time.
#pragma once

namespace Tarnel {

void HandleHotKeys(); // after every frame; a key press acts only once, however often this is called

} // namespace Tarnel
