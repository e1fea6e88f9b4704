// The line in which the player types a text for a script. Only one is open at a time in the whole game.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Tarnel {

class Game_Interpreter;

// The text goes to `target` when the player has ended it.
struct TextEntryRequest {
    int32_t target = 0; // variable address
    int32_t maximumLength = 0;
    bool cancelAllowed = false;
    std::optional<std::string> existing; // what the line holds at first
};
void OpenTextEntry(Game_Interpreter& interpreter, const TextEntryRequest& request);

bool UpdateTextEntry(Game_Interpreter& interpreter); // true while the player still types
void CancelTextEntry(Game_Interpreter& interpreter); // nothing when none is open

} // namespace Tarnel
