/*
 * Runs the author's page that lists the pictures with their present values, and returns when the
 * author leaves it. The indices to list are collected once on entry; after that a loop draws one
 * page, flips the screen and waits for a key that turns the page or ends the loop. The number of
 * the page lives in the game's values, so the page opens again where it was left. Positions, zoom
 * and opacity of moving pictures are worked out from their start, target and remaining frames.
 */
#include "runtime/testplay/PictureListPage.h"

#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/testplay/PageBackdrop.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

using namespace Page;
using ReRuv::DrawTextDefaultFont;
using ReRuv::FormatText;
using ReRuv::GetScreenColorValue;

// What a picture shows at this moment, in the middle of a movement if need be. Width and height
// include the zoom, and the angle is in whole degrees. The corners are in the order upper left,
// upper right, lower left, lower right.
struct CurrentValues {
    double x, y, width, height, zoomX, zoomY;
    int opacity, angle;
    std::array<double, 4> cornerX, cornerY;
};

CurrentValues ValuesNow(const Picture& picture) {
    // At least 1, so that a picture without a movement does not divide by zero; with no frames
    // left it gets a share of 1 and thus its target values.
    const int total = std::max(1, picture.framesTotal);
    // The part of the movement already done. With 10 of 40 frames left the share is 0.75, and a
    // value going from 100 to 200 stands at 175. Clamping holds the result between start and
    // target even if framesLeft is negative or above the total.
    const double share = std::clamp(total - picture.framesLeft, 0, total) / double(total);
    const auto between = [share](double start, double target) { return start + (target - start) * share; };
    CurrentValues now{};
    now.x = between(picture.startX, picture.x);
    now.y = between(picture.startY, picture.y);
    // Pictures tied to the scrolling map are listed where they stand on the screen, so a quarter
    // of the map's view value is taken off.
    if (picture.scrollLinked) {
        now.x -= Game().map.viewX / 4;
        now.y -= Game().map.viewY / 4;
    }
    now.zoomX = between(picture.startZoomX, picture.zoomX);
    now.zoomY = between(picture.startZoomY, picture.zoomY);
    // The base size is columns and rows for a sized picture and one cell of the image for others.
    // A cell 200 wide at a zoom of 150 gives 300.
    now.width = (picture.isSized ? picture.columns : picture.cellWidth) * now.zoomX / 100;
    now.height = (picture.isSized ? picture.rows : picture.cellHeight) * now.zoomY / 100;
    now.opacity = int(between(picture.startOpacity, picture.opacity));
    // The picture keeps its angle in tenths of a degree, so 455 is shown as 45.
    now.angle = int(between(picture.startAngle, picture.angle)) / 10;
    for (size_t i = 0; i < 4; ++i) {
        now.cornerX[i] = between(picture.startCornerX[i], picture.cornerX[i]);
        now.cornerY[i] = between(picture.startCornerY[i], picture.cornerY[i]);
    }
    return now;
}

std::string_view AnchorName(int anchor) {
    switch (anchor) {
    case AnchorUpperLeft: return GetMessageText("左上");
    case AnchorCentre: return GetMessageText("中心");
    case AnchorLowerLeft: return GetMessageText("左下");
    case AnchorUpperRight: return GetMessageText("右上");
    case AnchorLowerRight: return GetMessageText("右下");
    case AnchorUpperCentre: return GetMessageText("中央上");
    case AnchorLowerCentre: return GetMessageText("中央下");
    // An anchor without a name here leaves the brackets in the entry empty.
    default: return {};
    }
}

std::string Identity(const Picture& picture, const CurrentValues& now) {
    const auto& x = now.cornerX;
    const auto& y = now.cornerY;
    // A freely deformed picture has no single position or size that would describe it, so its four
    // corners are listed instead.
    if (picture.fourCorner)
        return FormatText(GetMessageText("■ID: %d / 左上[%d,%d] 右上[%d,%d] 左下[%d,%d] 右下[%d,%d] / %s%s"),
                          picture.number, int(x[0]), int(y[0]), int(x[1]), int(y[1]), int(x[2]), int(y[2]),
                          int(x[3]), int(y[3]), GetMessageText("自由変形:"), picture.sourceName);

    constexpr size_t longestText = 150;
    std::string_view kind = GetMessageText("ファイル:");
    std::string source = picture.sourceName;
    if (picture.isText) {
        kind = GetMessageText("文字列:");
        // The compiled message is turned back into the form the author wrote, after the engine's
        // own additions are stripped. Cutting comes last, so that the limit applies to the
        // readable text, and Utf8Prefix does it so that no character is split.
        source = Utf8Prefix(DecompileMessageText(StripEngineText(picture.textBox.sourceText)), longestText);
    } else if (picture.isSized && picture.shapeKind == NoShape) {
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
    const GameValues& values = Game().values;
    // The divisor shrinks the screen to a height of about 30: with 480 lines and a screenScale of
    // 1 it is 16, so an edge at 320 lands 20 to the right of the frame's left side. The lower
    // limit of 1 prevents a division by zero on very low screens.
    const int left = values.screenWidth > 800 ? 630 : 500,
              d = std::max(1, values.screenHeight / 30 / values.screenScale);
    const uint32_t frame = GetScreenColorValue(155, 155, 155), outline = GetScreenColorValue(255, 105, 105);
    if (!picture.fourCorner) {
        // The frame has the proportions of the screen: 640 by 480 makes it 640 * 30 / 480 = 40
        // wide inside.
        ReRuv::DrawBoxPrimitive(left - 1, y - 1, left + 1 + values.screenWidth * 30 / values.screenHeight,
                                y + 31, frame, false);
        // These edges come from the picture's own drawn area and not from the interpolated values,
        // which serve the four-cornered case below.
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
    // Corners 1 and 2 lie on the diagonal that both triangles share, so together they fill the
    // whole shape.
    for (const auto& [a, b, c] : {std::array{0, 1, 2}, std::array{1, 2, 3}})
        ReRuv::DrawTrianglePrimitive(cornerX[a], cornerY[a], cornerX[b], cornerY[b], cornerX[c], cornerY[c],
                                     GetScreenColorValue(105, 55, 55), true);
    // The outline has to go 0, 1, 3, 2, because the corners are stored row by row; in plain order
    // it would cross itself.
    for (const auto& [a, b] : {std::pair{0, 1}, {1, 3}, {3, 2}, {2, 0}})
        ReRuv::DrawLinePrimitive(cornerX[a], cornerY[a], cornerX[b], cornerY[b], outline);
}

// An entry takes up four line heights: three lines of text and the separator. DrawPictureListPage
// counts on this height for its places and for the number of entries on a page.
void DrawPictureEntry(int y, int lineHeight, const Picture& picture) {
    const CurrentValues now = ValuesNow(picture);
    DrawTextDefaultFont(0, y, Identity(picture, now), EntryColour());
    DrawThumbnail(y, picture, now);
    DrawTextDefaultFont(
        0, y + lineHeight,
        FormatText(
            GetMessageText("　不透明度:%d / 角度:%d / 拡大率 横%d％ 縦%d％ /動作フレーム:残%d(ディレイ:%d)"),
            now.opacity, now.angle, int(now.zoomX), int(now.zoomY), std::max(0, picture.framesLeft),
            picture.delayed.empty() ? 0 : picture.delayed.front().wait),
        DetailColour());
    DrawTextDefaultFont(0, y + 2 * lineHeight,
                        FormatText(GetMessageText("　最後に[表示]したEv 【%s】 /  最後に[移動]したEv 【%s】"),
                                   Origin(picture.shownBy, " Ev"), Origin(picture.movedBy, " MapEv")),
                        DetailColour());
    // At a line height of 10 this is 34 below the top of the entry, inside its 40.
    const int separator = y + 3 * lineHeight + 4;
    ReRuv::DrawLinePrimitive(0, separator, std::min(Game().values.screenWidth - 30, 770), separator,
                             GetScreenColorValue(127, 127, 255));
}

// A scroll bar on the right edge.
void DrawVerticalBar(int first, int end, int total) {
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    // Widths between 640 and 800 get no bar at all.
    if (width > 640 && width < 800) return;
    const int left = width <= 640 ? 620 : 780, room = width <= 640 ? 470 : height - 10;
    ReRuv::DrawBoxPrimitive(left, 5, left + 16, room + 5, BarFrameColour(), false);
    // The filled part covers the share of the list on view. Entries 10 to 20 of 50, with a room of
    // 470, reach from 94 + 5 = 99 to 188 + 5 = 193. An empty list is divided by 1 instead of 0.
    ReRuv::DrawBoxPrimitive(left, first * room / std::max(1, total) + 5, left + 16,
                            end * room / std::max(1, total) + 5, BarColour(), true);
}

// The indices of the pictures to list.
std::vector<size_t> ListedPictures(bool onlyUnderMouse) {
    // Indices are returned, so the list of pictures must keep its order and size as long as the
    // page is open.
    auto& pictures = Game().pictures.pictures;
    std::vector<size_t> listed;
    for (size_t i = 0; i < pictures.size(); ++i)
        if (!onlyUnderMouse || pictures[i].IsMouseOver()) listed.push_back(i);
    return listed;
}

// Leave keeps the number of the page for the next visit, while LeaveAtEnd sets it back to the
// first.
enum class PageAnswer { Next, Previous, Leave, LeaveAtEnd, Quit };

// Waits for the key that turns a page. A key that is held goes on turning after a moment.
PageAnswer AskForPage(bool isLast) {
    constexpr int longHold = 12;
    const InputState& input = Game().input;
    // Both counters count polls and begin at 0 for each page. A held key therefore turns the page
    // at the 13th poll, and needs another 13 for the one after.
    int forward = 0, back = 0;
    while (WaitForNextPoll()) {
        const bool down = input.dir4Pressed == 2 || input.wheel < 0;
        const bool press = input.buttonPressed[Confirm] || input.mousePressed[LeftButton];
        const bool hold = input.buttonHeld[Confirm] || input.mouseHeld[LeftButton];
        forward = hold || input.dir4 == 2 ? forward + 1 : 0;
        back = input.dir4 == 8 ? back + 1 : 0;
        if (press || down || forward > longHold) {
            // On the last page a confirming key or click ends the list, but the down key and the
            // wheel do not. They fall through to the tests below, so that leaving and going back
            // still work.
            if (!isLast) return PageAnswer::Next;
            if (!down && input.dir4 != 2) return PageAnswer::LeaveAtEnd; // down keys stop on the last page
        }
        if (input.dir4Pressed == 8 || input.wheel > 0 || back > longHold) return PageAnswer::Previous;
        if (input.ctrlPressed || input.buttonHeld[Cancel] || input.mouseHeld[RightButton])
            return PageAnswer::Leave;
    }
    return PageAnswer::Quit;
}

} // namespace

void DrawPictureListPage() {
    if (!Game().values.testPlayFlag) return;
    const GameValues& values = Game().values;
    int& page = Game().values.pictureListPage;
    const InputState& input = Game().input;
    // Shift or the middle button is read only here, on entry, and narrows the list to the pictures
    // under the mouse.
    const auto listed = ListedPictures(input.shiftHeld || input.mouseHeld[MiddleButton]);
    const int count = int(listed.size()),
              lineHeight = values.chipSize == 16 && values.screenScale == 1 ? 9 : 10;
    // Two lines go to the heading and FooterHeight to the foot. At a height of 480 and a line
    // height of 10, (480 - 20 - 28) / 40 gives 10 entries. A very low screen still gets one.
    const int perPage = std::max(1, (values.screenHeight - 2 * lineHeight - FooterHeight) / (4 * lineHeight));
    // Pages count from 0: 25 pictures at 10 a page end on page 24 / 10 = 2, and 20 end on page 1.
    // An empty list still has page 0.
    const int lastPage = std::max(0, count - 1) / perPage;
    // Created before the first drawing, since it copies the screen, and kept until the function
    // returns.
    const PageBackdrop backdrop;

    // The remembered page may lie beyond the end if there are fewer pictures than last time or the
    // list is narrowed.
    page = std::clamp(page, 0, lastPage);
    while (true) {
        const int first = page * perPage, end = std::min(first + perPage, count);
        backdrop.Draw();
        DrawTextDefaultFont(
            0, 0,
            GetMessageText(
                "■ピクチャ詳細一覧 (上下キー・ホイールでページ切り替え / キャンセル･Ctrlで抜ける）"),
            TitleColour());
        for (int i = first; i < end; ++i)
            DrawPictureEntry((2 + 4 * (i - first)) * lineHeight, lineHeight,
                             Game().pictures.pictures[listed[size_t(i)]]);
        DrawTextDefaultFont(0, (2 + 4 * (end - first)) * lineHeight,
                            FormatText(GetMessageText("■■■■  %d / %d ■■■■"), end, count), TitleColour());
        DrawVerticalBar(first, end, count);
        ReRuv::FlipScreen();

        switch (AskForPage(page == lastPage)) {
        // Needs no upper limit, as AskForPage gives Next only when the page is not the last.
        case PageAnswer::Next: ++page; break;
        case PageAnswer::Previous: page = std::max(0, page - 1); break;
        case PageAnswer::LeaveAtEnd: page = 0; return;
        case PageAnswer::Leave:
        case PageAnswer::Quit: return;
        }
    }
}

} // namespace Tarnel
