// The format of save files: a header of 20 bytes, followed by scrambled data. These are a mark, the game's
// title, the version, the sections and the mark again.
#pragma once

#include "runtime/saves/GameState.h"

#include <memory>

namespace Tarnel {

constexpr size_t SaveHeaderSize = 20; // a file that isn't longer holds no game

std::vector<uint8_t> MakeSaveFile(const GameState& game);

// Reads the game from the contents of the save file at `path`. Parts that the save lacks are taken from
// `before`. Null when the save can't be used:
// - It is damaged, belongs to another game or is too new: it is reported and the file renamed.
// - Another program wrote it: the file stays. Only the first of them is reported.
// - It ends within its title or before its last mark: nothing is reported and the file stays.
std::unique_ptr<GameState> ReadSaveFile(const std::string& path, std::vector<uint8_t> bytes,
                                        GameState before);

// Whether another program wrote the save there, so that this one can't read it. Looks only at its beginning.
bool IsOfAnotherPlayer(const std::string& path);

} // namespace Tarnel
