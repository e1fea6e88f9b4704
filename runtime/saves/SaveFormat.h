// The form of a save file: a header of 20 bytes, then, scrambled, a mark, the game's title, the version, the
// sections and the mark again.
#pragma once

#include "runtime/saves/GameState.h"

#include <memory>

namespace Tarnel {

constexpr size_t SaveHeaderSize = 20; // a file that isn't longer holds no game

std::vector<uint8_t> MakeSaveFile(const GameState& game);

// The game in the bytes of the file at `path`; what the save lacks is taken from `before`. Null when it can't
// be used. A file that is damaged, of another game or too new is reported and put aside; one of another
// program is reported and stays; one that ends within its title or before its last mark stays without a word.
// A wrong checksum ends the program.
std::unique_ptr<GameState> ReadSaveFile(const std::string& path, std::vector<uint8_t> bytes,
                                        GameState before);

} // namespace Tarnel
