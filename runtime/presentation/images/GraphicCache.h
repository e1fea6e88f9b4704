// Images of map, characters, backgrounds and texts as graphs: taken by name, loaded once and kept until the
// map changes.
#pragma once

#include "runtime/presentation/images/CutGraphic.h"

#include <map>
#include <string>
#include <string_view>
#include <tuple>

namespace Tarnel {

enum class ReloadMode {
    AfterDeviceLoss, // graphs keep their numbers
    AfterModeChange  // graphs are made anew
};

enum class CutBy { Counts, CellSize }; // what the two numbers of a grid are

class GraphicCache {
public:
    // Null for an empty name, and after a report when the image can't be loaded. The pointer is valid until
    // `ReleaseAllGraphics`.
    const CutGraphic* LoadGraphic(const std::string& name, CellGrid grid = {}, CutBy cutBy = CutBy::Counts);
    bool ReLoadGraphic(ReloadMode mode);
    void ReleaseAllGraphics();

    using Entries = std::map<std::tuple<std::string, CellGrid, CutBy>, CutGraphic, std::less<>>;
    const Entries& Graphics() const { return graphics; }

private:
    Entries graphics;
};

// Loads an image outside the cache, for owners that delete the graphs themselves. With a grid of one cell,
// that cell is the whole graph. The graph is -1 after a failure; `quiet` doesn't report a missing file.
CutGraphic LoadSplitGraphic(const std::string& name, CellGrid grid = {}, bool quiet = false);

bool IsMovieFile(std::string_view name);

} // namespace Tarnel
