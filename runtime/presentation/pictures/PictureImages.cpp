/*
 * Finds or loads the image behind a picture's source and copies its graph numbers and sizes into
 * the picture. A load asks the cache first; on a miss it gets the graph from a file or a screen
 * capture, cuts it into cells and adds it to the cache. Reloading wraps this: the filtered copy is
 * dropped before, and the filters run again on the shared image afterwards.
 */
#include "runtime/presentation/pictures/PictureImages.h"

#include "library/files/LibraryFiles.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/images/NinePieces.h"
#include "runtime/presentation/pictures/PictureFilters.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/screen/ScreenImages.h"

namespace Tarnel {

namespace {

PictureImage CutImage(const std::string& source, int graph, CellGrid grid) {
    // A capture that is still to be taken will be as large as the screen.
    int width = Game().values.screenWidth, height = Game().values.screenHeight;
    ReRuv::QueryGraphSize(graph, &width, &height);
    PictureImage image{.name = source, .grid = grid, .cut = {}};
    if (grid.columns > width || grid.rows > height) {
        ShowRuntimeError(
            ReRuv::FormatText(
                GetMessageText("分割数が画像サイズより大きすぎます！ 横%d分割 縦%d分割  サイズX=%d Y=%d"),
                grid.columns, grid.rows, width, height),
            ExecutionPointText());
        // Only the cutting falls back to the default grid. The image keeps the requested one as
        // its key, so the next picture with that grid finds it in the cache and the report doesn't
        // come again.
        grid = {};
    }
    image.cut = CutGraph(graph, grid, width, height);
    return image;
}

// Keeps the part of each cell that is shown inside the cell.
void LimitToCut(Picture& p) {
    // The offset is limited first, since the size may only fill what it leaves. With a cell 100
    // wide, `cutX` 80 and `cutWidth` 50, the width becomes 20, and so does the cell's.
    p.cutX = std::clamp(p.cutX, 0, std::max(p.cellWidth - 1, 0));
    p.cutY = std::clamp(p.cutY, 0, std::max(p.cellHeight - 1, 0));
    p.cutWidth = std::clamp(p.cutWidth, 0, std::max(p.cellWidth - p.cutX, 1));
    p.cutHeight = std::clamp(p.cutHeight, 0, std::max(p.cellHeight - p.cutY, 1));
    p.cellWidth = std::min(p.cellWidth, p.cutWidth);
    p.cellHeight = std::min(p.cellHeight, p.cutHeight);
}

void TakeImage(Picture& picture, const PictureImage& image) {
    const CutGraphic& cut = image.cut;
    picture.graph = cut.graph;
    picture.cellGraphs = cut.cells;
    picture.imageWidth = cut.width;
    picture.imageHeight = cut.height;
    picture.cellWidth = cut.CellWidth();
    picture.cellHeight = cut.CellHeight();
    picture.isMovie = ReRuv::GraphHasMovie(cut.graph);
    if (picture.cutActive) LimitToCut(picture);
    // A sized picture keeps its size in `columns` and `rows`, so the grid of the image must not
    // overwrite it.
    if (!picture.isSized) picture.columns = cut.columns, picture.rows = cut.rows;
}

} // namespace

int LoadPictureGraph(const std::string& source) {
    // Captures come first, because their names start with "<" too and the next test would refuse
    // them.
    if (IsCapture(source))
        return Game().screenImages.Graph(source.starts_with(ScreenCaptureName) ? ScreenCapture::Screen
                                                                               : ScreenCapture::Map);
    if (source.empty() || source.starts_with("<")) return -1;

    const std::optional<ReadablePath> path = DataPath(source);
    if (!path) return -1;
    const int graph = ReRuv::LoadImageFileToGraph(*path);
    if (graph != -1) return graph;
    const MessageKey problem =
        ReRuv::GetFileSizeByPath(*path) < 0
            ? MessageKey("%s が見つかりません")
            : MessageKey("%s を読み込みましたが画像データにできませんでした。メモリ不足の疑いがあります。");
    ShowRuntimeError(GetMessageText("【ピクチャ表示】ファイル読み込みエラー"),
                     ReRuv::FormatText(GetMessageText(problem), path->Text()), ExecutionPointText());
    return -1;
}

bool LoadPictureImage(Picture& picture, CellGrid grid, const std::string& source) {
    PictureImageCache& cache = Game().pictureImages;
    const PictureImage* image = cache.Find(source, grid);
    if (!image) {
        const int graph = LoadPictureGraph(source);
        // A capture without a graph goes on to the cache in the size of the screen. A file that
        // failed isn't cached, so the next try reads it again.
        if (graph == -1 && !IsCapture(source)) return false;
        image = &cache.Add(CutImage(source, graph, grid));
    }
    TakeImage(picture, *image);
    return true;
}

void StartMovie(Picture& p) {
    if (!p.isMovie) return;
    // Only these two spellings loop: "a_loop.avi" does, "a_Loop.avi" doesn't.
    p.movieLoop =
        p.sourceName.find("_loop.") != std::string::npos || p.sourceName.find("_LOOP.") != std::string::npos;
    p.moviePosition = 0;
    p.moviePlaying = 1;
    p.movieVolume = p.movieSpeed = 100;
    p.movieResync = 1;
}

CellGrid CellsOf(const Picture& picture) {
    return picture.isSized ? NinePieceGrid : CellGrid{picture.columns, picture.rows};
}

bool ReloadPictureImage(Picture& picture) {
    if (picture.sourceName.empty() || picture.shapeKind != NoShape) return true;
    // Must come before the load, which overwrites the picture's graphs with the shared ones.
    DropFilteredImage(picture);
    if (!LoadPictureImage(picture, CellsOf(picture), picture.sourceName)) return false;
    ApplyImageFilters(picture);
    if (picture.moviePosition < 0) StartMovie(picture); // old saves don't hold the movie's state
    if (picture.isMovie) picture.movieResync = 1;
    return true;
}

} // namespace Tarnel
