/*
 * Saves have no sections here: the list is empty, and writing or reading sections moves nothing.
 */
#include "runtime/data/GameState.h"

#include "runtime/data/SaveStream.h"

namespace Tarnel {

std::span<const SaveSection> SaveSections() { return {}; }
GameState CopyLiveGame() { return {}; }
void WriteSections(SaveWriter&, const GameState&) {}
void ReadSections(SaveReader&, GameState&) {}

} // namespace Tarnel
