#include "runtime/presentation/pictures/PictureImages.h"

#include "library/files/LibraryFiles.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/image/GraphFilter.h"
#include "library/text/FormatText.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/RuntimeError.h"

namespace Tarnel {

namespace {

struct Grid {
    int columns = 1, rows = 1;
};

// The cells that an image is cut into; a window image has nine.
Grid GridOf(const Picture& picture) {
    return picture.isSized ? Grid{3, 3} : Grid{picture.columns, picture.rows};
}

void ReportImage(MessageKey problem, const std::string& path) {
    ShowRuntimeError(GetMessageText("【ピクチャ表示】ファイル読み込みエラー"),
                     ReRuv::FormatText(GetMessageText(problem), path), ExecutionPointText());
}

int LoadGraph(const std::string& source) {
    if (source.starts_with("<SCREENSHOT>")) return Game().windows.images.Graph(ScreenCapture::Screen);
    if (source.starts_with("<MAP_SCREENSHOT>")) return Game().windows.images.Graph(ScreenCapture::Map);
    if (source.empty() || source.starts_with("<")) return -1;

    const std::string path = Game().values.dataFolderPath + source;
    const auto file = ReRuv::ReadLibraryFile(path);
    if (!file) {
        ReportImage("%s が見つかりません", path);
        return -1;
    }
    const int graph =
        IsMovieFile(source) ? ReRuv::LoadImageFileToGraph(path) : ReRuv::CreateGraphFromFileImage(*file);
    if (graph == -1)
        ReportImage("%s を読み込みましたが画像データにできませんでした。メモリ不足の疑いがあります。", path);
    return graph;
}

// Loads and cuts an image, past the cache. Its graph is -1 when that failed.
PictureImage CutImage(const std::string& source, Grid grid) {
    PictureImage image{
        .name = source, .columns = grid.columns, .rows = grid.rows, .graph = LoadGraph(source)};
    if (image.graph == -1) return image;
    ReRuv::QueryGraphSize(image.graph, &image.width, &image.height);
    if (grid.columns > image.width || grid.rows > image.height) {
        ShowRuntimeError(
            ReRuv::FormatText(
                GetMessageText("分割数が画像サイズより大きすぎます！ 横%d分割 縦%d分割  サイズX=%d Y=%d"),
                grid.columns, grid.rows, image.width, image.height),
            ExecutionPointText());
        grid = {1, 1};
    }
    image.cellWidth = image.width / std::max(grid.columns, 1);
    image.cellHeight = image.height / std::max(grid.rows, 1);
    image.cells = CutIntoCells(image.graph, grid.columns, grid.rows, image.cellWidth, image.cellHeight);
    image.isMovie = IsMovieFile(source);
    image.loops = source.find("_loop.") != std::string::npos || source.find("_LOOP.") != std::string::npos;
    return image;
}

void TakeImage(Picture& picture, const PictureImage& image) {
    picture.graph = image.graph;
    picture.cellGraphs = image.cells;
    picture.previousCellWidth = picture.cellWidth;
    picture.previousCellHeight = picture.cellHeight;
    picture.imageWidth = image.width;
    picture.imageHeight = image.height;
    picture.cellWidth = image.cellWidth;
    picture.cellHeight = image.cellHeight;
    picture.isMovie = image.isMovie;
    if (picture.isSized) return;
    const bool uncut = image.cells.size() == 1;
    picture.columns = uncut ? 1 : image.columns;
    picture.rows = uncut ? 1 : image.rows;
}

// An empty image of the picture's size, with its old one drawn into it.
int CopyGraph(const Picture& picture, bool alpha) {
    const int copy = ReRuv::MakeRenderTargetGraph(picture.imageWidth, picture.imageHeight, alpha);
    if (copy == -1) return -1;
    const int target = ReRuv::GetDrawTarget();
    ReRuv::SetDrawTarget(copy);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::DrawGraphAt(0, 0, picture.graph, true);
    ReRuv::SetDrawTarget(target);
    return copy;
}

// From here on the picture draws a copy that nobody shares.
bool TakeOwnCopy(Picture& picture) {
    if (picture.filteredGraph != -1) return true;
    const int graph = picture.graph;
    const std::vector<int32_t> cells = picture.cellGraphs;
    const Grid grid = GridOf(picture);

    int copy = CopyGraph(picture, true);
    if (copy == -1 && picture.captureKind < 1) { // this renderer has no such copies with holes
        PictureImage image = CutImage(picture.sourceName, grid);
        if (image.graph == -1) return false;
        picture.graph = copy = image.graph;
        picture.cellGraphs = std::move(image.cells);
    } else {
        if (copy == -1) copy = CopyGraph(picture, false);
        if (copy == -1) return false;
        picture.graph = copy;
        picture.cellGraphs =
            picture.cutActive
                ? CutIntoCells(copy, 1, 1, picture.imageWidth, picture.imageHeight)
                : CutIntoCells(copy, grid.columns, grid.rows, picture.cellWidth, picture.cellHeight);
    }
    picture.filteredGraph = copy;
    picture.unfilteredGraph = graph;
    picture.unfilteredCellGraphs = cells;
    return true;
}

// The values of a record are those of the effect command.
void RunFilter(int graph, const std::array<int32_t, 5>& record) {
    using enum ReRuv::GraphFilterType;
    auto level = [](int value) { return std::clamp(value, 0, 255); };
    const auto [kind, a, b, c, d] = record;
    switch (kind) {
    case 0: ReRuv::ApplyGraphFilter(graph, Hsb, 0, (a % 360 + 180) % 360 - 180, b, c); break;
    case 1: ReRuv::ApplyGraphFilter(graph, Hsb, 1, a, b, c); break;
    case 2:
        ReRuv::ApplyGraphFilter(graph, Gauss,
                                a <= 7    ? 8
                                : a <= 11 ? 16
                                          : 32,
                                std::clamp(a, 0, 16) * (std::min(a, 9999) + 1) * 10);
        break;
    case 3: ReRuv::ApplyGraphFilter(graph, Invert); break;
    case 5: ReRuv::ApplyGraphFilter(graph, Level, level(a), level(b), 100, level(c), level(d)); break;
    }
}

} // namespace

bool LoadPictureImage(Picture& picture, int columns, int rows, const std::string& source) {
    GraphicCache& cache = Game().graphics;
    if (const PictureImage* known = cache.FindPictureImage(source, columns, rows)) {
        TakeImage(picture, *known);
        return true;
    }
    PictureImage image = CutImage(source, {columns, rows});
    if (image.graph == -1) return false;
    TakeImage(picture, cache.AddPictureImage(std::move(image)));
    return true;
}

bool ReloadPictureImage(Picture& picture) {
    const Grid grid = GridOf(picture);
    if (picture.sourceName.empty() || picture.shapeKind != NoShape) return true;
    if (picture.filteredGraph != -1) {
        for (int cell : picture.cellGraphs) ReRuv::DeleteGraphHandle(cell);
        ReRuv::DeleteGraphHandle(picture.filteredGraph);
        picture.filteredGraph = -1;
    }
    if (!LoadPictureImage(picture, grid.columns, grid.rows, picture.sourceName)) return false;
    ApplyImageFilters(picture);
    return true;
}

void AddImageFilter(Picture& picture, const std::array<int32_t, 5>& record) {
    if (picture.isText || picture.shapeKind != NoShape || picture.isMovie || !TakeOwnCopy(picture)) return;
    picture.filterRecords.push_back(record);
    RunFilter(picture.graph, record);
}

void ApplyImageFilters(Picture& picture) {
    if (picture.filterRecords.empty() || !TakeOwnCopy(picture)) return;
    for (const auto& record : picture.filterRecords) RunFilter(picture.graph, record);
}

void RemoveImageFilters(Picture& picture) {
    if (picture.filteredGraph != -1) {
        for (int cell : picture.cellGraphs) ReRuv::DeleteGraphHandle(cell);
        ReRuv::DeleteGraphHandle(picture.filteredGraph);
        ShowUnfilteredImage(picture);
    }
    picture.filterRecords.clear();
}

void ShowUnfilteredImage(Picture& picture) {
    if (picture.filteredGraph == -1) return;
    picture.graph = picture.unfilteredGraph;
    picture.cellGraphs = std::move(picture.unfilteredCellGraphs);
    picture.unfilteredCellGraphs.clear();
    picture.filteredGraph = picture.unfilteredGraph = -1;
}

} // namespace Tarnel
