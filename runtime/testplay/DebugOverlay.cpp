/*
 * Gathers what is loaded and which events run into a list of positioned texts, then draws that
 * list over the darkened game. The listing functions in the left column pass a y coordinate along:
 * each starts below the last line of the one before, so a long section pushes the others down.
 * Sprite images have a column of their own at a fixed place. The numbers of the pictures are not
 * in the list but drawn directly afterwards, on a dark box that covers the lower part of the
 * texts.
 */
#include "runtime/testplay/DebugOverlay.h"

#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/ScreenColor.h"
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

uint32_t HeadingColour() { return ReRuv::GetScreenColorValue(255, 120, 120); }
uint32_t EntryColour() { return ReRuv::GetScreenColorValue(255, 255, 255); }
constexpr int LineHeight = 12, FirstEntryX = 120;

using Texts = std::vector<OverlayText>;

void AddHeading(Texts& texts, int x, int y, std::string_view text) {
    texts.push_back({x, y, std::string(text), true});
}

// This and the next functions return the y of their last line.
int ListParallelEvents(Texts& texts, int y) {
    AddHeading(texts, 0, y, GetMessageText("[実行中並列コモン]"));
    int x = FirstEntryX;
    for (const CommonEventRunner& runner : Scripts().runners) {
        // A runner can be without an interpreter, so that is tested before the question whether it
        // runs.
        if (!runner.interpreter || !runner.interpreter->IsRunning()) continue;
        // Wrapping happens before an entry is placed, so a full line at the end adds no empty one
        // to y. At a width of 640 the first line holds eight entries, at x 120 to 540; the next
        // would be at 600, beyond 590, and starts a new line at 0.
        if (x > Game().values.screenWidth - 50) x = 0, y += LineHeight;
        texts.push_back(
            {x, y, ReRuv::FormatText("%d(%d),", runner.commonEventIndex, runner.interpreter->line)});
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

int ListMainEvent(Texts& texts, int y) {
    constexpr int eventsPerLine = 4;
    AddHeading(texts, 0, y, GetMessageText("[実行中イベント]"));
    const Game_Interpreter* event = &Game().interpreter;
    if (!event->IsRunning()) return y;
    std::string line;
    int x = FirstEntryX, events = 0;
    // Follows the chain of calls from the main interpreter to its innermost child. A full line is
    // stored only when a fifth event follows, so the line stored after the loop is never empty.
    // Six events give one line of four and one of two, the second beginning with an arrow.
    while (event) {
        if (events > 0 && events % eventsPerLine == 0) {
            texts.push_back({x, y, line});
            line.clear();
            x = 10;
            y += LineHeight;
        }
        line += (events++ > 0 ? " -> " : "") + DescribeEvent(*event);
        event = event->Child();
    }
    texts.push_back({x, y, line});
    return y;
}

int ListPictureImages(Texts& texts, int y) {
    AddHeading(texts, 0, y, GetMessageText("[読込ピクチャ]"));
    // The y advances before each name is stored, so the first stands one line below the heading
    // and the returned y is that of the last name. Without images it is the heading's own.
    for (const PictureImage& image : Game().pictureImages.Images())
        texts.push_back({0, y += LineHeight, image.name});
    return y;
}

void ListSounds(Texts& texts, int y) {
    AddHeading(texts, 0, y, GetMessageText("[読込サウンド]"));
    const SoundManager& sound = Game().sound;
    // Numbered sounds come first, in the order of the database, whose table is the kind plus one.
    // A handle of 0 means that the number is not loaded. Every other handle must be a key of
    // sound.loaded, since at() throws for an unknown one.
    for (const int kind : {SoundBgm, SoundBgs, SoundEffect})
        for (int number = 0; number < Game().systemDatabase.GetDatabaseDataCount(kind + 1); ++number)
            if (const int handle = sound.HandleOf(kind, number))
                texts.push_back({0, y += LineHeight, sound.loaded.at(handle).file});
    // Sounds loaded by file name have no place in the database and would be missed by the loop
    // above.
    for (const auto& [handle, loaded] : sound.loaded)
        if (loaded.number == NamedByFile) texts.push_back({0, y += LineHeight, loaded.file});
}

void ListSpriteImages(Texts& texts) {
    AddHeading(texts, 320, 62, GetMessageText("[読込スプライト]"));
    int y = 76;
    for (const auto& [key, graphic] : Game().graphics.Graphics()) {
        const auto& name = std::get<std::string>(key);
        texts.push_back({320, y, name});
        y += LineHeight;
    }
}

void DrawPictureNumbers() {
    constexpr int picturesPerLine = 10;
    // The box hides the texts already drawn from y 300 down, so this has to run after them or they
    // would cross the numbers.
    DrawFilledBox(0, 300, Game().values.screenWidth, Game().values.screenHeight,
                  ReRuv::GetScreenColorValue(0, 0, 0), 120);
    int x = 0, y = 322, drawn = 0;
    for (const Picture& picture : Game().pictures.pictures) {
        ReRuv::DrawTextDefaultFont(x, y, std::to_string(picture.number) + ",", EntryColour());
        x += 60;
        if (drawn > 0 && drawn % picturesPerLine == 0) x = 0, y += LineHeight;
        ++drawn;
    }
}

} // namespace

Texts ListDebugOverlay() {
    Texts texts;
    AddHeading(texts, 0, 0,
               ReRuv::FormatText(
                   GetMessageText("[デバッグデータ]　　[ピクチャ %d(画像数%d)] ｽﾌﾟﾗｲﾄ数 %d / [音声数 %d]"),
                   Game().pictures.pictures.size(), Game().pictureImages.Images().size(),
                   ReRuv::GetGraphHandleCount(), Game().sound.CountLoadedSounds()));
    // The order of these calls is the order on the screen. The added 15, 22 and LineHeight are the
    // distances from the last line of one section to the heading of the next.
    int y = ListParallelEvents(texts, 22);
    y = ListMainEvent(texts, y + 15);
    y = ListPictureImages(texts, y + 22);
    ListSounds(texts, y + LineHeight);
    ListSpriteImages(texts);
    return texts;
}

void DrawDebugOverlay() {
    // Font and brightness are set before anything is written, so that what the game drew last does
    // not tint the texts. The game's font must come back at the end, as the rest of the frame and
    // the next one use it.
    SetErrorFont();
    ReRuv::SetBrightColor(255, 255, 255);
    DarkenScreen(180);
    for (const OverlayText& text : ListDebugOverlay())
        ReRuv::DrawTextDefaultFont(text.x, text.y, text.text,
                                   text.isHeading ? HeadingColour() : EntryColour());
    DrawPictureNumbers();
    RestoreGameFont();
}

} // namespace Tarnel
