/*
 * Runs a fixed list of areas, started in order and ended in reverse, so that the log opens first
 * and closes last.
 */
#include "library/core/LibraryAreas.h"

#include "library/core/AsyncLoad.h"
#include "library/core/Log.h"

#include <array>
#include <ranges>

namespace ReRuv {
namespace {

// The comma drops what `OpenLogFile` gives, so a log that can't be opened doesn't stop the start.
constexpr std::array Areas = {
    LibraryArea{.name = "log", .start = [] { return OpenLogFile(), 0; }, .end = [] { CloseLogFile(); }},
    LibraryArea{.name = "main thread", .start = [] { return SetMainThread(), 0; }},
};

} // namespace

std::span<const LibraryArea> LibraryAreas() { return Areas; }

int StartAreas(std::span<const LibraryArea> areas) {
    for (size_t i = 0; i < areas.size(); ++i) {
        if (!areas[i].start || areas[i].start() >= 0) continue;
        // Leaves out the area that failed: if the second fails, only the first is ended.
        EndAreas(areas.first(i));
        return -1;
    }
    return 0;
}

void EndAreas(std::span<const LibraryArea> areas) {
    for (const LibraryArea& area : areas | std::views::reverse)
        if (area.end) area.end();
}

void StepAreas(std::span<const LibraryArea> areas) {
    for (const LibraryArea& area : areas)
        if (area.step) area.step();
}

} // namespace ReRuv
