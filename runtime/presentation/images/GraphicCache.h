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
    AfterModeChange  // they are made anew
};

enum class CutBy { Counts, CellSize }; // what the two numbers of a grid are

class GraphicCache {
public:
    // Null after a report when the file can't be had, and for an empty name. The answer holds until
    // `ReleaseAllGraphics`.
    const CutGraphic* LoadGraphic(const std::string& name, CellGrid grid = {}, CutBy cutBy = CutBy::Counts);
    bool ReLoadGraphic(ReloadMode mode);
    void ReleaseAllGraphics();

    using Entries = std::map<std::tuple<std::string, CellGrid, CutBy>, CutGraphic, std::less<>>;
    const Entries& Graphics() const { return graphics; }

private:
    Entries graphics;
};

// For owners that delete the graphs themselves. A single cell is the whole graph. The graph is -1 when it
// failed; `quiet` doesn't report a missing file.
CutGraphic LoadSplitGraphic(const std::string& name, CellGrid grid = {}, bool quiet = false);

bool IsMovieFile(std::string_view name);

} // namespace Tarnel
