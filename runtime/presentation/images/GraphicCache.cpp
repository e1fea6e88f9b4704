/*
 * Reads image files, turns them into graphs and cuts them, either into a cache that hands out
 * pointers to its entries or for a caller that owns the result. A cached image is looked up by
 * name, grid and kind of cut together, so one file asked for with two grids is loaded twice.
 * Failures are reported to the player and leave no entry, so the next request tries the file
 * again. Reloading works on the entries in place, which keeps the pointers valid; releasing ends
 * them.
 */
#include "runtime/presentation/images/GraphicCache.h"

#include "library/graphics/Graphs.h"
#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>

namespace Tarnel {

namespace {

// Turns a cell size into counts: 320 x 128 pixels in cells of 32 x 32 give 10 columns and 4 rows.
// Cells larger than the image give 0, which `CutGraph` raises to 1.
CellGrid CountsFor(CellGrid cellSize, int graph) {
    int width = 0, height = 0;
    ReRuv::QueryGraphSize(graph, &width, &height);
    return {width / std::max(cellSize.columns, 1), height / std::max(cellSize.rows, 1)};
}

} // namespace

bool IsMovieFile(std::string_view name) {
    constexpr std::string_view Movies[] = {".avi", ".mpg", ".mp4", ".ogv"};
    // The length is checked first, as `substr` would throw for a shorter name. Upper case matches
    // too: "Clip.MP4" is a movie.
    return name.size() >= 4 && std::ranges::any_of(Movies, [&](std::string_view extension) {
               return std::ranges::equal(name.substr(name.size() - 4), extension, {}, ReRuv::AsciiLower);
           });
}

const CutGraphic* GraphicCache::LoadGraphic(const std::string& name, CellGrid grid, CutBy cutBy) {
    if (name.empty()) return nullptr;
    const std::tuple key(std::string_view(name), grid, cutBy);
    if (auto known = graphics.find(key); known != graphics.end()) return &known->second;

    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return nullptr;
    const auto file = ReadGameFile(*path);
    if (!file) {
        ShowRuntimeError(
            GetMessageText("■LoadGraphic error:以下のファイルが見つかりません"),
            ReRuv::FormatText(GetMessageText("■エラー:「%s」が見つかりません\n"), name),
            GetMessageText("ファイル読み込みエラー　※このままプレイを続行すると強制終了の恐れがあります"));
        return nullptr;
    }
    const int graph = ReRuv::CreateGraphFromFileImage(*file);
    // The key holds its own copy of the grid as asked for, so replacing the grid by counts here
    // doesn't change where the entry is filed.
    if (cutBy == CutBy::CellSize) grid = CountsFor(grid, graph);
    // Entries of a map stay where they are when others are added, so pointers given out earlier
    // remain good.
    if (graph != -1) return &graphics.emplace(key, CutGraph(graph, grid)).first->second;

    if (IsMovieFile(name))
        ShowRuntimeError(GetMessageText("■LoadGraphic error:動画ファイルは読み込めません"), name);
    else
        ShowRuntimeError(GetMessageText("【アクセスエラー】ファイルにアクセスできませんでした。 "),
                         GetMessageText("ファイルが破損しているか、未対応の画像形式の可能性があります。"),
                         *path);
    return nullptr;
}

bool GraphicCache::ReLoadGraphic(ReloadMode mode) {
    bool allLoaded = true;
    for (auto& [key, cut] : graphics) {
        const auto& name = std::get<std::string>(key);
        const std::string path = Game().values.dataFolderPath + name;
        const auto file = ReadFileIfInside(path);
        if (!file) {
            ShowRuntimeError(
                ReRuv::FormatText(GetMessageText("■ReLoadGraphic error:ファイル %s が見つかりません\n%s"),
                                  path, name),
                GetMessageText("ファイル読み込みエラー"));
            // The entry keeps its old graphs, and the remaining images are still reloaded.
            allLoaded = false;
        } else if (mode == ReloadMode::AfterDeviceLoss) {
            ReRuv::RecreateGraphFromFileImage(*file, cut.graph);
        } else {
            cut.DeleteGraphs();
            // The counts come from the entry, not from the key, whose grid may be a cell size.
            cut = CutGraph(ReRuv::CreateGraphFromFileImage(*file), {cut.columns, cut.rows});
        }
    }
    return allLoaded;
}

void GraphicCache::ReleaseAllGraphics() {
    // The entries own no handles in the sense of a destructor: clearing the map alone would leave
    // the graphs alive.
    for (const auto& [key, cut] : graphics) cut.DeleteGraphs();
    graphics.clear();
}

CutGraphic LoadSplitGraphic(const std::string& name, CellGrid grid, bool quiet) {
    if (name.empty()) return {};
    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return {};
    const auto file = ReadGameFile(*path);
    if (!file) {
        if (!quiet)
            ShowRuntimeError(ReRuv::FormatText(GetMessageText("■ファイル %s (分割 %d,%d)が見つかりません\n"),
                                               path->Text(), grid.columns, grid.rows),
                             GetMessageText("ファイル読み込みエラー"));
        return {};
    }
    const int graph = ReRuv::CreateGraphFromFileImage(*file);
    // Reported even when `quiet` is set, which silences a missing file only.
    if (graph == -1)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【ERROR】 ファイル[ %s ]が正常に読み込めませんでした。"), name),
            {}, ExecutionPointText());
    if (grid != CellGrid()) return CutGraph(graph, grid);
    CutGraphic whole{.graph = graph, .cells = CellGraphs(std::vector{graph})};
    ReRuv::QueryGraphSize(graph, &whole.width, &whole.height);
    return whole;
}

} // namespace Tarnel
