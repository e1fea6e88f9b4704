#include "runtime/presentation/images/GraphicCache.h"

#include "library/graphics/Graphs.h"
#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureList.h"

#include <algorithm>

namespace Tarnel {

namespace {

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, ReRuv::AsciiLower, ReRuv::AsciiLower);
}

void DeleteCells(const CutGraphic& cut) {
    for (int cell : cut.cells) ReRuv::DeleteGraphHandle(cell);
}

void Delete(const CutGraphic& cut) {
    DeleteCells(cut);
    ReRuv::DeleteGraphHandle(cut.graph);
}

bool IsCapture(const PictureImage& image) { return image.name.starts_with("<"); }

template <class Test>
void ReleasePictureImages(std::vector<PictureImage>& images, Test&& isGone) {
    std::erase_if(images, [&](const PictureImage& image) {
        if (!isGone(image)) return false;
        DeleteCells(image.cut);
        if (!IsCapture(image)) ReRuv::DeleteGraphHandle(image.cut.graph); // captures belong to the screen
        return true;
    });
}

} // namespace

CutGraphic CutGraph(int graph, int columns, int rows, int width, int height) {
    CutGraphic cut{.graph = graph,
                   .columns = std::max(columns, 1),
                   .rows = std::max(rows, 1),
                   .width = width,
                   .height = height};
    ReRuv::QueryGraphSize(graph, &cut.width, &cut.height);
    const int cellWidth = cut.CellWidth(), cellHeight = cut.CellHeight();
    for (int row = 0; row < cut.rows; ++row)
        for (int column = 0; column < cut.columns; ++column)
            cut.cells.push_back(ReRuv::CreateDerivedGraph(column * cellWidth, row * cellHeight, cellWidth,
                                                          cellHeight, graph));
    return cut;
}

bool IsMovieFile(std::string_view name) {
    constexpr std::string_view Movies[] = {".avi", ".mpg", ".mp4", ".ogv"};
    return name.size() >= 4 && std::ranges::any_of(Movies, [&](std::string_view extension) {
               return EqualsIgnoringCase(name.substr(name.size() - 4), extension);
           });
}

// Images of the map.

const CutGraphic* GraphicCache::LoadGraphic(const std::string& name) {
    if (name.empty()) return nullptr;
    if (auto known = graphics.find(name); known != graphics.end()) return &known->second;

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
    if (graph != -1) return &graphics.emplace(name, CutGraph(graph, 1, 1)).first->second;

    if (IsMovieFile(name))
        ShowRuntimeError(GetMessageText("■LoadGraphic error:動画ファイルは読み込めません"), name);
    else
        ShowRuntimeError(
            GetMessageText("【アクセスエラー】ファイルにアクセスできませんでした。 "),
            GetMessageText(
                "WindowsVistaの場合「管理者として実行」でゲームを起動することで問題が解消されます。"),
            *path);
    return nullptr;
}

bool GraphicCache::ReLoadGraphic(ReloadMode mode) {
    bool allLoaded = true;
    for (auto& [name, cut] : graphics) {
        const std::string path = Game().values.dataFolderPath + name;
        const auto file = ReadFileIfInside(path);
        if (!file) {
            ShowRuntimeError(
                ReRuv::FormatText(GetMessageText("■ReLoadGraphic error:ファイル %s が見つかりません\n%s"),
                                  path, name),
                GetMessageText("ファイル読み込みエラー"));
            allLoaded = false;
        } else if (mode == ReloadMode::AfterDeviceLoss) {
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

int GraphicCache::LoadOwnGraphic(const std::string& name, bool quiet) {
    if (name.empty()) return -1;
    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return -1;
    const auto file = ReadGameFile(*path);
    if (!file) {
        if (!quiet)
            ShowRuntimeError(ReRuv::FormatText(GetMessageText("■ファイル %s (分割 %d,%d)が見つかりません\n"),
                                               path->Text(), 1, 1),
                             GetMessageText("ファイル読み込みエラー"));
        return -1;
    }
    const int graph = ReRuv::CreateGraphFromFileImage(*file);
    if (graph == -1)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【ERROR】 ファイル[ %s ]が正常に読み込めませんでした。"), name),
            {}, ExecutionPointText());
    return graph;
}

// Images of pictures.

const PictureImage* GraphicCache::FindPictureImage(const std::string& name, int columns, int rows) const {
    const auto found = std::ranges::find_if(pictureImages, [&](const PictureImage& image) {
        return image.name == name && image.columns == columns && image.rows == rows;
    });
    return found == pictureImages.end() ? nullptr : &*found;
}

const PictureImage& GraphicCache::AddPictureImage(PictureImage image) {
    return pictureImages.emplace_back(std::move(image));
}

void GraphicCache::OfferForPurge(const std::string& name, int owner) {
    if (!name.empty()) purgeOffers[name] = owner;
}

void GraphicCache::KeepCachedImage(const std::string& name) { purgeOffers.erase(name); }

void GraphicCache::PurgeImageCache() {
    const auto& pictures = Game().pictures.pictures;
    for (const auto& [name, owner] : purgeOffers) {
        const bool isShown = std::ranges::any_of(pictures, [&](const Picture& picture) {
            return picture.number != owner && picture.sourceName == name;
        });
        if (!isShown)
            ReleasePictureImages(pictureImages,
                                 [&](const PictureImage& image) { return image.name == name; });
    }
    purgeOffers.clear();
}

void GraphicCache::ReleaseCachedImage(const std::string& name) {
    ReleasePictureImages(pictureImages,
                         [&](const PictureImage& image) { return EqualsIgnoringCase(image.name, name); });
    for (Picture& picture : Game().pictures.pictures)
        if (!picture.removed && EqualsIgnoringCase(picture.sourceName, name)) ReloadPictureImage(picture);
}

void GraphicCache::ReloadPictureImages() {
    ReleasePictureImages(pictureImages, IsCapture);
    for (const PictureImage& image : pictureImages)
        if (const auto path = DataPath(image.name)) ReRuv::ReloadGraphFile(*path, image.cut.graph);
}

void GraphicCache::ReleaseAllPictureImages() {
    ReleasePictureImages(pictureImages, [](const PictureImage&) { return true; });
    purgeOffers.clear();
}

std::string PictureFileName(int number) {
    const Picture* picture = Game().pictures.Find(number);
    if (!picture) return "<<NotFound>>";
    return picture->isText ? picture->textBox.sourceText : picture->sourceName;
}

} // namespace Tarnel
