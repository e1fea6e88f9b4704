#include "runtime/presentation/images/GraphicCache.h"

#include "library/files/LibraryFiles.h"
#include "library/graphics/Graphs.h"
#include "library/text/FormatText.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/RuntimeError.h"

#include <algorithm>

namespace Tarnel {

namespace {

std::string DataPath(std::string_view name) { return Game().values.dataFolderPath + std::string(name); }

char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + ('a' - 'A')) : letter; }

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, Lower, Lower);
}

CutGraphic CutGraph(int graph, int columns, int rows) {
    CutGraphic cut{.graph = graph, .columns = columns, .rows = rows};
    ReRuv::QueryGraphSize(graph, &cut.width, &cut.height);
    cut.cells =
        CutIntoCells(graph, columns, rows, cut.width / std::max(columns, 1), cut.height / std::max(rows, 1));
    return cut;
}

void DeleteGraphs(std::span<const int> graphs) {
    for (int graph : graphs) ReRuv::DeleteGraphHandle(graph);
}

void Delete(const CutGraphic& cut) {
    DeleteGraphs(cut.cells);
    ReRuv::DeleteGraphHandle(cut.graph);
}

void Delete(const PictureImage& image) {
    DeleteGraphs(image.cells);
    if (!image.name.starts_with("<")) ReRuv::DeleteGraphHandle(image.graph); // captures are not ours
}

} // namespace

std::vector<int> CutIntoCells(int graph, int columns, int rows, int cellWidth, int cellHeight) {
    std::vector<int> cells;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            cells.push_back(ReRuv::CreateDerivedGraph(column * cellWidth, row * cellHeight, cellWidth,
                                                      cellHeight, graph));
    return cells;
}

bool IsMovieFile(std::string_view name) {
    constexpr std::string_view Movies[] = {".avi", ".mpg", ".mp4", ".ogv"};
    return name.size() >= 4 && std::ranges::any_of(Movies, [&](std::string_view extension) {
               return EqualsIgnoringCase(name.substr(name.size() - 4), extension);
           });
}

const CutGraphic* GraphicCache::LoadGraphic(int columns, int rows, const std::string& name) {
    if (name.empty()) return nullptr;
    if (auto known = graphics.find(name); known != graphics.end()) return &known->second;

    const std::string path = DataPath(name);
    auto file = ReRuv::ReadLibraryFile(path);
    if (!file) {
        ShowRuntimeError(
            GetMessageText("■LoadGraphic error:以下のファイルが見つかりません"),
            ReRuv::FormatText(GetMessageText("■エラー:「%s」が見つかりません\n"), name),
            GetMessageText("ファイル読み込みエラー　※このままプレイを続行すると強制終了の恐れがあります"));
        return nullptr;
    }
    const int graph = ReRuv::CreateGraphFromFileImage(*file);
    if (graph == -1) {
        if (IsMovieFile(name))
            ShowRuntimeError(GetMessageText("■LoadGraphic error:動画ファイルは読み込めません"), name);
        else
            ShowRuntimeError(
                GetMessageText("【アクセスエラー】ファイルにアクセスできませんでした。 "),
                GetMessageText(
                    "WindowsVistaの場合「管理者として実行」でゲームを起動することで問題が解消されます。"),
                path);
        return nullptr;
    }
    return &graphics.emplace(name, CutGraph(graph, columns, rows)).first->second;
}

bool GraphicCache::ReLoadGraphic(int mode) {
    bool allLoaded = true;
    for (auto& [name, cut] : graphics) {
        auto file = ReRuv::ReadLibraryFile(DataPath(name));
        if (!file) {
            ShowRuntimeError(
                ReRuv::FormatText(GetMessageText("■ReLoadGraphic error:ファイル %s が見つかりません\n%s"),
                                  DataPath(name), name),
                GetMessageText("ファイル読み込みエラー"));
            allLoaded = false;
        } else if (mode == 0) {
            ReRuv::RecreateGraphFromFileImage(*file, cut.graph);
        } else {
            Delete(cut);
            cut = CutGraph(ReRuv::CreateGraphFromFileImage(*file), cut.columns, cut.rows);
        }
    }
    return allLoaded;
}

void GraphicCache::ReleaseAllGraphics() {
    for (const auto& [name, cut] : graphics) Delete(cut);
    graphics.clear();
}

int GraphicCache::LoadSplitGraphic(int columns, int rows, std::vector<int>* cells, bool quiet,
                                   const std::string& name) {
    if (name.empty()) return -1;
    const std::string path = DataPath(name);
    const auto file = ReRuv::ReadLibraryFile(path);
    if (!file) {
        if (!quiet)
            ShowRuntimeError(ReRuv::FormatText(GetMessageText("■ファイル %s (分割 %d,%d)が見つかりません\n"),
                                               path, columns, rows),
                             GetMessageText("ファイル読み込みエラー"));
        return -1;
    }
    const int graph = ReRuv::CreateGraphFromFileImage(*file);
    if (graph == -1)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【ERROR】 ファイル[ %s ]が正常に読み込めませんでした。"), name),
            {}, ExecutionPointText());
    if (cells && (columns > 1 || rows > 1)) {
        *cells = CutGraph(graph, columns, rows).cells;
        cells->insert(cells->begin(), graph);
    }
    return graph;
}

const PictureImage* GraphicCache::FindPictureImage(const std::string& name, int columns, int rows) const {
    auto found = std::ranges::find_if(pictureImages, [&](const PictureImage& image) {
        return image.name == name && image.columns == columns && image.rows == rows;
    });
    return found == pictureImages.end() ? nullptr : &*found;
}

PictureImage& GraphicCache::AddPictureImage(PictureImage image) {
    return pictureImages.emplace_back(std::move(image));
}

void GraphicCache::OfferForPurge(const std::string& name, int owner) {
    if (!name.empty()) purgeOffers[name] = owner;
}

void GraphicCache::KeepCachedImage(const std::string& name) { purgeOffers.erase(name); }

void GraphicCache::PurgeImageCache() {
    const auto& pictures = Game().pictures.pictures;
    for (const auto& [name, owner] : purgeOffers) {
        bool isShown = std::ranges::any_of(pictures, [&](const Picture& picture) {
            return picture.number != owner && picture.sourceName == name;
        });
        if (!isShown)
            std::erase_if(pictureImages, [&](const PictureImage& image) {
                if (image.name != name) return false;
                Delete(image);
                return true;
            });
    }
    purgeOffers.clear();
}

void GraphicCache::ReleaseCachedImage(const std::string& name) {
    std::erase_if(pictureImages, [&](const PictureImage& image) {
        if (!EqualsIgnoringCase(image.name, name)) return false;
        Delete(image);
        return true;
    });
    for (Picture& picture : Game().pictures.pictures)
        if (!picture.removed && EqualsIgnoringCase(picture.sourceName, name)) ReloadPictureImage(picture);
}

void GraphicCache::ReleaseAllPictureImages() {
    for (const PictureImage& image : pictureImages) Delete(image);
    pictureImages.clear();
    purgeOffers.clear();
}

std::string PictureFileName(int number) {
    const Picture* picture = Game().pictures.Find(number);
    if (!picture) return "<<NotFound>>";
    return picture->isText ? picture->textBox.sourceText : picture->sourceName;
}

} // namespace Tarnel
