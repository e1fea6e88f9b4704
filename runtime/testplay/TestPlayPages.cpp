/*
 * Draws two full-screen lists over a darkened snapshot of the game, one of pictures and one of
 * variables, and blocks in its own polling loops until the reader leaves or the program quits.
 * Both do nothing unless the test play flag is set. The picture list picks its entries once on
 * opening, then redraws a whole page after each answer from AskForPage; the page number lives in
 * the game values and so outlasts the call. The variable list has no page number: VariablePage
 * hands out lines one after another and, when a screen is full, shows it and waits before giving
 * the next line. A false result there means quitting and stops the remaining drawing.
 */
#include "runtime/testplay/TestPlayPages.h"

#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/image/ColorValue.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/pictures/PictureList.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

using ReRuv::FormatText;
using ReRuv::GetScreenColorValue;

constexpr uint32_t TitleColour = GetScreenColorValue(255, 255, 111),
                   White = GetScreenColorValue(255, 255, 255);
constexpr uint32_t DetailColour = GetScreenColorValue(220, 220, 220),
                   BarColour = GetScreenColorValue(125, 125, 255);
constexpr uint32_t FrameColour = GetScreenColorValue(225, 225, 255);
// Pixels kept free of list lines at the lower edge; the horizontal bar of the variable list is
// drawn in the last 10 of them.
constexpr int FooterHeight = 28;

void DrawLineOfText(int x, int y, std::string_view text, uint32_t colour) {
    ReRuv::DrawTextDefaultFont(x, y, text, colour);
}

// The game as it stood still, dark behind each page.
class Backdrop {
public:
    // The screen has to be captured before a page draws anything, or the page itself would end up
    // in its own background. The graph has the size of the screen, so it covers it exactly when
    // drawn at 0, 0.
    Backdrop()
        : graph(ReRuv::MakeRenderTargetGraph(Game().values.screenWidth, Game().values.screenHeight, false)) {
        ReRuv::CaptureScreenToGraph(0, 0, Game().values.screenWidth, Game().values.screenHeight, graph);
        SetErrorFont();
    }
    // Undoes the constructor on every way out of a page, since the font set there would otherwise
    // stay in use for the game. This body runs before the player member is destroyed.
    ~Backdrop() {
        ReRuv::DeleteGraphHandle(graph);
        RestoreGameFont();
    }
    // The destructor deletes the graph handle, so a copy would delete the same handle twice.
    Backdrop(const Backdrop&) = delete;

    void Draw() const {
        // Brightness and blend mode stay set between draw calls, so values left by earlier drawing
        // would tint or fade the snapshot.
        ReRuv::SetBrightColor(255, 255, 255);
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        ReRuv::DrawGraphAt(0, 0, graph, false);
        DarkenScreen(190);
    }

private:
    int graph;
    PlayerSteers player;
};

// Leaves blending switched off rather than restoring the mode it found, so callers can go on
// drawing opaque text and lines but must set any other mode again themselves.
void DrawFilledBox(int x1, int y1, int x2, int y2, uint32_t colour, int opacity) {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, opacity);
    ReRuv::DrawBoxPrimitive(x1, y1, x2, y2, colour, true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

// The list of pictures.

struct CurrentValues {
    // Positions and sizes are in pixels, zoom in percent. Corners are ordered upper left, upper
    // right, lower left, lower right, and the thumbnail relies on that order.
    double x, y, width, height, zoomX, zoomY;
    int opacity, angle;
    std::array<double, 4> cornerX, cornerY;
};

// Works out where a moving picture stands between its start and target values. With 20 frames in
// total and 5 left the share is 15 / 20 = 0.75, so a value going from 100 to 200 reads 175. A
// total of 0 counts as 1, which avoids a division by zero and, with no frames left, gives the
// target itself.
CurrentValues ValuesNow(const Picture& picture) {
    const int total = std::max(1, picture.framesTotal);
    const double share = std::clamp(total - picture.framesLeft, 0, total) / double(total);
    const auto between = [share](double start, double target) { return start + (target - start) * share; };
    CurrentValues now{};
    now.x = between(picture.startX, picture.x);
    now.y = between(picture.startY, picture.y);
    // A picture linked to scrolling is shifted by a quarter of the map view position, so the
    // listed place changes with the view even when the picture has no move of its own.
    if (picture.scrollLinked) {
        now.x -= Game().map.viewX / 4;
        now.y -= Game().map.viewY / 4;
    }
    now.zoomX = between(picture.startZoomX, picture.zoomX);
    now.zoomY = between(picture.startZoomY, picture.zoomY);
    // Sized pictures keep their base size in columns and rows, others use the size of one cell. A
    // base of 64 at 150 percent zoom gives 96.
    now.width = (picture.isSized ? picture.columns : picture.cellWidth) * now.zoomX / 100;
    now.height = (picture.isSized ? picture.rows : picture.cellHeight) * now.zoomY / 100;
    now.opacity = int(between(picture.startOpacity, picture.opacity));
    // The angle is stored in tenths and loses its fraction here: 455 is listed as 45.
    now.angle = int(between(picture.startAngle, picture.angle)) / 10;
    for (size_t i = 0; i < 4; ++i) {
        now.cornerX[i] = between(picture.startCornerX[i], picture.cornerX[i]);
        now.cornerY[i] = between(picture.startCornerY[i], picture.cornerY[i]);
    }
    return now;
}

// An unlisted anchor gives an empty name, which leaves the brackets in the entry empty.
std::string_view AnchorName(int anchor) {
    switch (anchor) {
    case AnchorUpperLeft: return GetMessageText("左上");
    case AnchorCentre: return GetMessageText("中心");
    case AnchorLowerLeft: return GetMessageText("左下");
    case AnchorUpperRight: return GetMessageText("右上");
    case AnchorLowerRight: return GetMessageText("右下");
    case AnchorUpperCentre: return GetMessageText("中央上");
    case AnchorLowerCentre: return GetMessageText("中央下");
    default: return {};
    }
}

std::string Identity(const Picture& picture, const CurrentValues& now) {
    const auto& x = now.cornerX;
    const auto& y = now.cornerY;
    // A freely deformed picture is described by its four corners alone; anchor, size and kind do
    // not appear for it.
    if (picture.fourCorner)
        return FormatText(GetMessageText("■ID: %d / 左上[%d,%d] 右上[%d,%d] 左下[%d,%d] 右下[%d,%d] / %s%s"),
                          picture.number, int(x[0]), int(y[0]), int(x[1]), int(y[1]), int(x[2]), int(y[2]),
                          int(x[3]), int(y[3]), GetMessageText("自由変形:"), picture.sourceName);

    // Limits the text of a text picture, which could otherwise run far past the one line the entry
    // has for it.
    constexpr size_t longestText = 150;
    std::string_view kind = GetMessageText("ファイル:");
    std::string source = picture.sourceName;
    if (picture.isText) {
        kind = GetMessageText("文字列:");
        source = Utf8Prefix(DecompileMessageText(StripEngineText(picture.textBox.sourceText)), longestText);
    } else if (picture.isSized && picture.shapeKind == NoShape) {
        // Sized without a shape means a window; a sized picture that has a shape keeps the file
        // label.
        kind = GetMessageText("ウィンドウ:");
    }
    return FormatText(GetMessageText("■ID: %d / X:%d Y:%d [%s] サイズ=X:%d Y:%d / %s%s"), picture.number,
                      int(now.x), int(now.y), AnchorName(picture.anchor), int(now.width), int(now.height),
                      kind, source);
}

std::string Origin(const CommandOrigin& origin, std::string_view eventWord) {
    std::string text;
    if (origin.mapEvent != -1)
        text +=
            " Map" + std::to_string(origin.map) + std::string(eventWord) + std::to_string(origin.mapEvent);
    if (origin.commonEvent != -1)
        text += std::string(GetMessageText(" コモン")) + std::to_string(origin.commonEvent);
    if (origin.line != -1) text += " / " + std::to_string(origin.line) + std::string(GetMessageText("行 "));
    return text;
}

// A small screen with the place of the picture in it.
void DrawThumbnail(int y, const Picture& picture, const CurrentValues& now) {
    // The divisor d shrinks screen positions to a miniature about 30 pixels high. At height 480
    // and scale 1 it is 16, so a picture edge at 160 lies 10 pixels into the frame. The lower
    // limit of 1 keeps very small screens from dividing by zero.
    const GameValues& values = Game().values;
    const int left = values.screenWidth > 800 ? 630 : 500,
              d = std::max(1, values.screenHeight / 30 / values.screenScale);
    const uint32_t frame = GetScreenColorValue(155, 155, 155), outline = GetScreenColorValue(255, 105, 105);
    if (!picture.fourCorner) {
        ReRuv::DrawBoxPrimitive(left - 1, y - 1, left + 1 + values.screenWidth * 30 / values.screenHeight,
                                y + 31, frame, false);
        // The box uses the bounds stored in the picture as drawn, not the interpolated values in
        // now; those serve the deformed case below.
        const int x1 = left + int(picture.drawnLeft) / d, x2 = left + int(picture.drawnRight) / d;
        const int y1 = y + int(picture.drawnTop) / d, y2 = y + int(picture.drawnBottom) / d;
        DrawFilledBox(x1, y1, x2, y2, GetScreenColorValue(205, 105, 105), 120);
        ReRuv::DrawBoxPrimitive(x1, y1, x2, y2, outline, false);
        return;
    }
    ReRuv::DrawBoxPrimitive(549, y - 1, 591, y + 31, frame, false);
    std::array<int, 4> cornerX, cornerY;
    for (size_t i = 0; i < 4; ++i) {
        cornerX[i] = 550 + int(now.cornerX[i]) / d;
        cornerY[i] = y + int(now.cornerY[i]) / d;
    }
    // Two triangles sharing the edge between corners 1 and 2 fill the four-sided shape.
    for (const auto& [a, b, c] : {std::array{0, 1, 2}, std::array{1, 2, 3}})
        ReRuv::DrawTrianglePrimitive(cornerX[a], cornerY[a], cornerX[b], cornerY[b], cornerX[c], cornerY[c],
                                     GetScreenColorValue(105, 55, 55), true);
    // Goes round as 0, 1, 3, 2 because the corners are stored row by row; taking them in index
    // order would draw the diagonals.
    for (const auto& [a, b] : {std::pair{0, 1}, {1, 3}, {3, 2}, {2, 0}})
        ReRuv::DrawLinePrimitive(cornerX[a], cornerY[a], cornerX[b], cornerY[b], outline);
}

void DrawPictureEntry(int y, int lineHeight, const Picture& picture) {
    const CurrentValues now = ValuesNow(picture);
    DrawLineOfText(0, y, Identity(picture, now), White);
    DrawThumbnail(y, picture, now);
    // Frames left are shown as 0 once they fall below it. The delay is the wait of the first
    // queued entry, or 0 when nothing is queued.
    DrawLineOfText(
        0, y + lineHeight,
        FormatText(
            GetMessageText("　不透明度:%d / 角度:%d / 拡大率 横%d％ 縦%d％ /動作フレーム:残%d(ディレイ:%d)"),
            now.opacity, now.angle, int(now.zoomX), int(now.zoomY), std::max(0, picture.framesLeft),
            picture.delayed.empty() ? 0 : picture.delayed.front().wait),
        DetailColour);
    DrawLineOfText(0, y + 2 * lineHeight,
                   FormatText(GetMessageText("　最後に[表示]したEv 【%s】 /  最後に[移動]したEv 【%s】"),
                              Origin(picture.shownBy, " Ev"), Origin(picture.movedBy, " MapEv")),
                   DetailColour);
    // At a line height of 10 this lies 34 below the entry's top: under the thumbnail frame, which
    // ends at 31, and above the next entry at 40.
    const int separator = y + 3 * lineHeight + 4;
    ReRuv::DrawLinePrimitive(0, separator, std::min(Game().values.screenWidth - 30, 770), separator,
                             GetScreenColorValue(127, 127, 255));
}

// Where the shown part of a list lies in it, on the right edge.
void DrawVerticalBar(int first, int end, int total) {
    // Screens between 640 and 800 wide get no bar. Otherwise the filled part is proportional:
    // entries 10 to 20 of 40 with a room of 470 reach from 122 to 240. An empty list counts as 1
    // to avoid dividing by zero.
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    if (width > 640 && width < 800) return;
    const int left = width <= 640 ? 620 : 780, room = width <= 640 ? 470 : height - 10;
    ReRuv::DrawBoxPrimitive(left, 5, left + 16, room + 5, FrameColour, false);
    ReRuv::DrawBoxPrimitive(left, first * room / std::max(1, total) + 5, left + 16,
                            end * room / std::max(1, total) + 5, BarColour, true);
}

// The pictures to list, by their place.
std::vector<size_t> ListedPictures(bool onlyUnderMouse) {
    // Returns indices, not pointers or copies, so they hold only while the picture list keeps its
    // size and order.
    auto& pictures = Game().pictures.pictures;
    std::vector<size_t> listed;
    for (size_t i = 0; i < pictures.size(); ++i)
        if (!onlyUnderMouse || pictures[i].IsMouseOver()) listed.push_back(i);
    return listed;
}

// LeaveAtEnd makes the next opening start at the first page, while Leave and Quit keep the page
// number as it is.
enum class PageAnswer { Next, Previous, Leave, LeaveAtEnd, Quit };

// Waits for the key that turns a page. A key that is held goes on turning after a moment.
PageAnswer AskForPage(bool isLast) {
    // Holding is counted in polls, and the thirteenth one in a row turns the page. The counters
    // start at 0 on each call, so a key that stays down turns one page per 13 polls instead of
    // racing through the list.
    constexpr int longHold = 12;
    const InputState& input = Game().input;
    int forward = 0, back = 0;
    while (WaitForNextPoll()) {
        const bool down = input.dir4Pressed == 2 || input.wheel < 0;
        const bool press = input.buttonPressed[Confirm] || input.mousePressed[LeftButton];
        const bool hold = input.buttonHeld[Confirm] || input.mouseHeld[LeftButton];
        forward = hold || input.dir4 == 2 ? forward + 1 : 0;
        back = input.dir4 == 8 ? back + 1 : 0;
        if (press || down || forward > longHold) {
            if (!isLast) return PageAnswer::Next;
            // On the last page confirming leaves the list, also by a long hold, but moving down by
            // key or wheel does not. Such input falls through to the checks below and the wait
            // goes on.
            if (!down && input.dir4 != 2) return PageAnswer::LeaveAtEnd; // going down stops at the end
        }
        if (input.dir4Pressed == 8 || input.wheel > 0 || back > longHold) return PageAnswer::Previous;
        // These are tested as held, not freshly pressed, so a key already down when a page appears
        // leaves it at the first poll.
        if (input.ctrlPressed || input.buttonHeld[Cancel] || input.mouseHeld[RightButton])
            return PageAnswer::Leave;
    }
    return PageAnswer::Quit;
}

// The list of variables.

class VariablePage {
public:
    // The backdrop member is built first and captures the game, and only then is it drawn. The
    // total must be known beforehand because the bar is drawn while entries are still being added.
    explicit VariablePage(int total) : total(total) { backdrop.Draw(); }

    // Headings take a line but are not counted in reached, which matches a total made up of
    // entries alone.
    bool Heading(std::string_view text) { return Place() && (DrawLineOfText(x, y, text, TitleColour), true); }
    bool Entry(std::string_view text) {
        if (!Place()) return false;
        DrawLineOfText(x, y, text, White);
        ++reached;
        return true;
    }
    // Shows what was drawn until the author goes on. False when the program must quit.
    bool Show() {
        DrawBar();
        ReRuv::FlipScreen();
        constexpr int longHold = 30;
        const InputState& input = Game().input;
        // Starts afresh for each screen, so a button still held from the last one has to stay down
        // for another 31 polls.
        int held = 0;
        while (WaitForNextPoll()) {
            held = input.buttonHeld[Confirm] || input.mouseHeld[LeftButton] ? held + 1 : 0;
            if (input.buttonPressed[Confirm] || input.mousePressed[LeftButton] || held > longHold)
                return true;
        }
        return false;
    }

private:
    static constexpr int ColumnWidth = 320, LineHeight = 10;

    // The next free line, on a new screen when this one is full.
    bool Place() {
        // Moves before placing, so the first line of the first screen is at y = 10 and row 0 stays
        // free for the script position. Later columns and screens do start at 0. At height 480 the
        // last line of a column is at 450, below the limit of 452.
        y += LineHeight;
        if (y < Game().values.screenHeight - FooterHeight) return true;
        y = 0;
        x += ColumnWidth;
        // Whole columns only, with 20 pixels of tolerance: a width of 640 gives two, and 940 is
        // enough for a third.
        const int width = std::max(1, (Game().values.screenWidth + 20) / ColumnWidth) * ColumnWidth;
        if (x < width) return true;
        if (!Show()) return false;
        backdrop.Draw();
        x = 0;
        // The entry asking for this line is not yet counted, so the bar of the new screen starts
        // exactly where the last one ended.
        first = reached;
        return true;
    }
    void DrawBar() const {
        // With a room of 630 and 50 of 100 entries reached on the first screen, the filled part
        // runs from 5 to 320.
        const int room = Game().values.screenWidth - 10, height = Game().values.screenHeight,
                  all = std::max(1, total);
        ReRuv::DrawBoxPrimitive(5, height - 10, room + 5, height, FrameColour, false);
        DrawFilledBox(first * room / all + 5, height - 10, reached * room / all + 5, height, BarColour, 190);
    }

    Backdrop backdrop;
    int total, first = 0, reached = 0;
    int x = 0, y = 0;
};

// One kind of variable: the type of the system database that names them, and how one is written.
struct VariableSection {
    int type;
    // A plain function pointer, so the lambdas given for it cannot capture anything.
    std::string (*line)(int number, const std::string& name);
};

std::string ShownText(int address) {
    return std::string(Utf8Prefix(Game().variables.GetStringVariable(address), 32));
}
int ShownNumber(int address) { return Game().variables.GetIntVariable(address); }

// A negative count becomes 0, so it cannot lower the total that the bar is measured against.
int CountOf(int type) { return std::max(0, Game().systemDatabase.GetDatabaseDataCount(type)); }

bool DrawVariableBlocks(VariablePage& page) {
    if (!page.Heading(GetMessageText("■通常変数-----"))) return false;
    // Each block has its own name type, following on from VariableNamesType, and its own range of
    // 100000 addresses: variable 15 of block 2 is read at 2200015. The number of names decides how
    // many are listed.
    for (int block = 0; block < int(Game().variables.variableBlocks.size()); ++block)
        for (int i = 0; i < CountOf(VariableNamesType + block); ++i)
            if (!page.Entry(FormatText(
                    GetMessageText("■V%d-%.2i:%5d(%s)"), block, i, ShownNumber(2000000 + 100000 * block + i),
                    Game().systemDatabase.GetDatabaseDataName(VariableNamesType + block, i))))
                return false;
    return true;
}

bool DrawSection(VariablePage& page, std::string_view heading, const VariableSection& section) {
    if (!page.Heading(heading)) return false;
    for (int i = 0; i < CountOf(section.type); ++i)
        if (!page.Entry(section.line(i, Game().systemDatabase.GetDatabaseDataName(section.type, i))))
            return false;
    return true;
}

} // namespace

void DrawPictureListPage() {
    if (!Game().values.testPlayFlag) return;
    const GameValues& values = Game().values;
    // A reference into the game values, so turning pages here also decides where the list opens
    // next time.
    int& page = Game().values.pictureListPage;
    const InputState& input = Game().input;
    const auto listed = ListedPictures(input.shiftHeld || input.mouseHeld[MiddleButton]);
    const int count = int(listed.size()),
              lineHeight = values.chipSize == 16 && values.screenScale == 1 ? 9 : 10;
    // Takes off the heading lines and the footer, then allows four lines per entry: at height 480
    // and line height 10, 432 / 40 gives 10 entries.
    const int perPage = std::max(1, (values.screenHeight - 2 * lineHeight - FooterHeight) / (4 * lineHeight));
    // 25 pictures at 10 per page give 24 / 10 = 2, so pages 0 to 2. An empty list still has page
    // 0, which shows just the heading and the count.
    const int lastPage = std::max(0, count - 1) / perPage;
    const Backdrop backdrop;

    // The stored page may come from a longer list, for instance before the list was narrowed to
    // the pictures under the mouse.
    page = std::clamp(page, 0, lastPage);
    while (true) {
        const int first = page * perPage, end = std::min(first + perPage, count);
        backdrop.Draw();
        DrawLineOfText(
            0, 0,
            GetMessageText(
                "■ピクチャ詳細一覧 (上下キー・ホイールでページ切り替え / キャンセル･Ctrlで抜ける）"),
            TitleColour);
        for (int i = first; i < end; ++i)
            DrawPictureEntry((2 + 4 * (i - first)) * lineHeight, lineHeight,
                             Game().pictures.pictures[listed[size_t(i)]]);
        DrawLineOfText(0, (2 + 4 * (end - first)) * lineHeight,
                       FormatText(GetMessageText("■■■■  %d / %d ■■■■"), end, count), TitleColour);
        DrawVerticalBar(first, end, count);
        ReRuv::FlipScreen();

        switch (AskForPage(page == lastPage)) {
        // Needs no upper check, as Next is not returned for the last page.
        case PageAnswer::Next: ++page; break;
        case PageAnswer::Previous: page = std::max(0, page - 1); break;
        case PageAnswer::LeaveAtEnd: page = 0; return;
        case PageAnswer::Leave:
        case PageAnswer::Quit: return;
        }
    }
}

void DrawVariableListPage() {
    if (!Game().values.testPlayFlag) return;
    // Must add up the same types that the sections below print, or the bar would not end at the
    // right edge.
    int total = CountOf(StringNamesType) + CountOf(SystemVariableNamesType) + CountOf(SystemStringNamesType);
    for (size_t block = 0; block < Game().variables.variableBlocks.size(); ++block)
        total += CountOf(VariableNamesType + int(block));

    VariablePage page(total);
    const Game_Interpreter& script = Game().interpreter;
    // Drawn straight into row 0, past the page's own line counting, so it appears on the first
    // screen alone.
    DrawLineOfText(0, 0,
                   FormatText(GetMessageText("Ev%d CommonEv%d %d行"), script.mapEventId, script.commonEventId,
                              script.line),
                   White);
    const VariableSection strings = {StringNamesType, [](int i, const std::string& name) {
                                         return FormatText(GetMessageText("●S%.2i:%s(%s)"), i,
                                                           ShownText(3000000 + i), name);
                                     }};
    const VariableSection systemVariables = {SystemVariableNamesType, [](int i, const std::string& name) {
                                                 return FormatText(GetMessageText("★Sys%.2i:%5d(%s)"), i,
                                                                   ShownNumber(9000000 + i), name);
                                             }};
    const VariableSection systemStrings = {SystemStringNamesType, [](int i, const std::string& name) {
                                               return FormatText(GetMessageText("※SysS%.2i:%s(%s)"), i,
                                                                 ShownText(9900000 + i), name);
                                           }};
    // The chain stops at the first false, so nothing more is drawn after a quit. The final Show is
    // for the last, partly filled screen, which Place has not shown.
    if (DrawVariableBlocks(page) && DrawSection(page, GetMessageText("■文字列変数---"), strings) &&
        DrawSection(page, GetMessageText("■ｼｽﾃﾑ変数-----"), systemVariables) &&
        DrawSection(page, GetMessageText("■ｼｽﾃﾑ文字列(読み取り専用)---"), systemStrings))
        page.Show();
}

} // namespace Tarnel
