#include "runtime/testplay/DebugOverlay.h"

#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/image/ColorValue.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/sound/SoundManager.h"

namespace Tarnel {
namespace {

constexpr uint32_t HeadingColour = ReRuv::GetScreenColorValue(255, 120, 120);
constexpr uint32_t EntryColour = ReRuv::GetScreenColorValue(255, 255, 255);
constexpr int LineHeight = 12, FirstEntryX = 120;

void DrawHeading(int x, int y, std::string_view text) {
    ReRuv::DrawTextDefaultFont(x, y, text, HeadingColour);
}
void DrawEntry(int x, int y, std::string_view text) { ReRuv::DrawTextDefaultFont(x, y, text, EntryColour); }

// Each part gives the y of its last line.
int DrawParallelEvents(int y) {
    DrawHeading(0, y, GetMessageText("[実行中並列コモン]"));
    int x = FirstEntryX;
    for (const CommonEventRunner& runner : Interpreters().runners) {
        if (!runner.interpreter || !runner.interpreter->IsRunning()) continue;
        if (x > Game().values.screenWidth - 50) x = 0, y += LineHeight;
        DrawEntry(x, y, ReRuv::FormatText("%d(%d),", runner.commonEventIndex, runner.interpreter->line));
        x += 60;
    }
    return y;
}

std::string DescribeEvent(const Game_Interpreter& event) {
    const bool onMap = event.mapEventId != -1, common = event.commonEventId != -1;
    return ReRuv::FormatText(GetMessageText("<%s%s%s%s %d行>"), onMap ? "Ev" : "",
                             onMap ? std::to_string(event.mapEventId) : "",
                             common ? GetMessageText(" ｺﾓﾝ") : std::string_view(),
                             common ? std::to_string(event.commonEventId) : "", event.ShownLine());
}

int DrawMainEvent(int y) {
    constexpr int eventsPerLine = 4;
    DrawHeading(0, y, GetMessageText("[実行中イベント]"));
    const Game_Interpreter* event = &Game().interpreter;
    if (!event->IsRunning()) return y;
    std::string line;
    int x = FirstEntryX, events = 0;
    while (event) {
        if (events > 0 && events % eventsPerLine == 0) {
            DrawEntry(x, y, line);
            line.clear();
            x = 10;
            y += LineHeight;
        }
        line += (events++ > 0 ? " -> " : "") + DescribeEvent(*event);
        event = event->Child();
    }
    DrawEntry(x, y, line);
    return y;
}

int DrawPictureImages(int y) {
    DrawHeading(0, y, GetMessageText("[読込ピクチャ]"));
    for (const PictureImage& image : Game().pictureImages.Images()) DrawEntry(0, y += LineHeight, image.name);
    return y;
}

void DrawSounds(int y) {
    DrawHeading(0, y, GetMessageText("[読込サウンド]"));
    for (const int kind : {SoundBgm, SoundBgs, SoundEffect})
        for (const auto& [number, handle] : Game().sound.handles[size_t(kind)]) {
            const std::string* name = nullptr;
            if (kind + 1 < Game().systemDatabase.GetDatabaseTypeCount())
                name = Game().systemDatabase.types[size_t(kind + 1)].StringCell(number, 0);
            if (name) DrawEntry(0, y += LineHeight, *name);
        }
    for (const int kind : {SoundBgm, SoundBgs, SoundEffect})
        for (const auto& [name, handle] : Game().sound.HandlesByFile(kind))
            DrawEntry(0, y += LineHeight, name);
}

void DrawSpriteImages() {
    DrawHeading(320, 62, GetMessageText("[読込スプライト]"));
    int y = 76;
    for (const auto& [key, graphic] : Game().graphics.Graphics()) {
        const auto& name = std::get<std::string>(key);
        DrawEntry(320, y, name);
        y += LineHeight;
    }
}

void DrawPictureNumbers() {
    constexpr int picturesPerLine = 10;
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, 120);
    ReRuv::DrawBoxPrimitive(0, 300, width, height, ReRuv::GetScreenColorValue(0, 0, 0), true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    int x = 0, y = 322, drawn = 0;
    for (const Picture& picture : Game().pictures.pictures) {
        DrawEntry(x, y, std::to_string(picture.number) + ",");
        x += 60;
        if (drawn > 0 && drawn % picturesPerLine == 0) x = 0, y += LineHeight;
        ++drawn;
    }
}

} // namespace

void DrawDebugOverlay() {
    SetErrorFont();
    ReRuv::SetBrightColor(255, 255, 255);
    DarkenScreen(180);
    DrawHeading(0, 0,
                ReRuv::FormatText(
                    GetMessageText("[デバッグデータ]　　[ピクチャ %d(画像数%d)] ｽﾌﾟﾗｲﾄ数 %d / [音声数 %d]"),
                    Game().pictures.pictures.size(), Game().pictureImages.Images().size(),
                    ReRuv::GetGraphHandleCount(), Game().sound.CountLoadedSounds()));
    int y = DrawParallelEvents(22);
    y = DrawMainEvent(y + 15);
    y = DrawPictureImages(y + 22);
    DrawSounds(y + LineHeight);
    DrawSpriteImages();
    DrawPictureNumbers();
    RestoreGameFont();
}

} // namespace Tarnel
