/*
 * Keeps the name of the panorama or fog image in the system state, moves the image and draws it as
 * tiles. ChangeBackground copies a name from the system database into the state; CheckImage and
 * Draw read that name from there, so a name that was set in another way works too. UpdateScroll
 * adds up the movement of both axes, and Draw turns the sums into the place of the first copy. One
 * table of member pointers for each kind lets the same code serve both.
 */
#include "runtime/map/BackgroundLayer.h"

#include "library/files/LibraryFiles.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapImages.h"
#include "runtime/map/MapView.h"
#include "runtime/presentation/images/TonedDraw.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

struct KindRules {
    int32_t SystemState::*setting;
    std::string SystemState::*file;
    int32_t SystemState::*scrollX;
    int32_t SystemState::*scrollY;
    int followPercent;
    MessageKey missingNumber, missingFile, tooSmall;
};

const KindRules& RulesOf(BackgroundKind kind) {
    static const KindRules panorama = {
        &SystemState::panoramaSetting,
        &SystemState::panoramaFile,
        &SystemState::panoramaScrollX,
        &SystemState::panoramaScrollY,
        PanoramaFollow,
        "遠景画像%d番に変更されましたが、画像がありません！",
        "遠景画像が変更されましたが、以下の画像はありません！",
        "変更された遠景画像が、１画面以上のサイズになっていません！ > 横%d 縦%d (必須 %dx%d以上)",
    };
    static const KindRules fog = {
        &SystemState::fogSetting,
        &SystemState::fogFile,
        &SystemState::fogScrollX,
        &SystemState::fogScrollY,
        FogFollow,
        "フォグ画像%d番に変更されましたが、画像がありません！",
        "フォグ画像が変更されましたが、以下の画像はありません！",
        "変更されたフォグ画像が、１画面以上のサイズになっていません！ > 横%d 縦%d (必須 %dx%d以上)",
    };
    return kind == BackgroundKind::Fog ? fog : panorama;
}

// An entry outside the list gives an empty name, which means no image and no report.
std::string ListedFile(int entry) {
    const Database& database = Game().systemDatabase;
    return entry >= 0 && entry < database.GetDatabaseDataCount(BackgroundListType)
               ? database.ReadDatabaseString(BackgroundListType, entry, 0)
               : std::string();
}

} // namespace

void ChangeBackground(BackgroundKind kind) {
    const KindRules& rules = RulesOf(kind);
    Game().state.*rules.file = ListedFile(Game().state.*rules.setting);
}

// The sum stays in hundredths so that slow following loses nothing to rounding. At 50 percent, a
// view that moves 3 quarter pixels twice adds 150 and 150, which makes 3 whole quarter pixels;
// rounding each time would give 2.
void BackgroundLayer::Axis::Update(int speed, int64_t view, int64_t loopLength, int followPercent) {
    scroll += int64_t(speed) * Game().values.frameFactor;
    followed += ShortestWay(view - lastView, loopLength) * followPercent; // also over the map's edge
    lastView = view;
}

int BackgroundLayer::Axis::Place(int imageSize) const {
    // Rounding down also holds for negative sums, so the result lies between 1 - imageSize and 0
    // and no gap opens at the left or top. For a size of 320, a shift of 25 begins at -25, and one
    // of -25 begins at -295.
    const int64_t shown = FloorDivide(scroll + FloorDivide(followed, 100), 4);
    return int(FloorDivide(shown, imageSize) * imageSize - shown);
}

void BackgroundLayer::UpdateScroll() {
    const SystemState& state = Game().state;
    const Game_Map& map = Game().map;
    const KindRules& rules = RulesOf(kind);
    // The view is measured in quarter pixels, so the length of a round is too. A length of 0
    // stands for an axis that doesn't loop.
    const int64_t tile = int64_t(4) * Game().values.chipSize;
    across.Update(state.*rules.scrollX, map.viewX, map.loopX ? map.width * tile : 0, rules.followPercent);
    down.Update(state.*rules.scrollY, map.viewY, map.loopY ? map.height * tile : 0, rules.followPercent);
}

// Reports a missing or small image once after each change. It runs before the image is loaded, so that the
// loading doesn't report a missing file as well.
void BackgroundLayer::CheckImage() {
    const KindRules& rules = RulesOf(kind);
    const std::string name = Game().state.*rules.file;
    if (name == checkedName) return;
    // Remembered before the checks, so that a failure isn't looked for again in each frame. An
    // empty name is remembered as well, which lets the same image be checked anew when it comes
    // back.
    checkedName = name;
    if (name.empty()) return;
    const int number = Game().state.*rules.setting;
    const auto path = PathGate().ToRead(Game().values.dataFolderPath + name); // loading reports a refusal
    if (path && ReRuv::GetFileSizeByPath(*path) < 0) {
        if (!IsNewFault(name)) return;
        // The number is named only if the list still gives this file for it; otherwise the name
        // didn't come from that entry.
        if (number >= 0 && ListedFile(number) == name)
            ShowRuntimeError(ReRuv::FormatText(GetMessageText(rules.missingNumber), number));
        else
            ShowRuntimeError(GetMessageText(rules.missingFile), name);
        return;
    }
    const CutGraphic* image = MapImage(name);
    const int screenWidth = GameScreenWidth(), screenHeight = GameScreenHeight();
    if (image && (image->width < screenWidth || image->height < screenHeight))
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText(rules.tooSmall), image->width, image->height, screenWidth,
                              screenHeight),
            GetMessageText("このままでは正常に表示されません、画像のサイズを１画面分に増やしてください"));
}

void BackgroundLayer::Draw() {
    CheckImage();
    const SystemState& state = Game().state;
    const bool isFog = kind == BackgroundKind::Fog;
    const int opacity = isFog ? std::clamp(state.fogOpacity, 0, 255) : 255;
    if (opacity == 0) return;
    const CutGraphic* image = MapImage(state.*RulesOf(kind).file);
    if (!image) return;
    const int scale = std::max(1, Game().values.screenScale);
    ReRuv::SetBlendModeAndParam(isFog ? DrawBlendOf(state.fogBlend) : ReRuv::BlendAlpha, opacity);
    // The places are found in game pixels and scaled afterwards, so the image moves by whole game
    // pixels at any screen scale.
    ReRuv::DrawGraphTiled(0, 0, GameScreenWidth() * scale, GameScreenHeight() * scale,
                          across.Place(image->width) * scale, down.Place(image->height) * scale, scale, 0,
                          image->graph, true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

} // namespace Tarnel
