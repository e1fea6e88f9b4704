/*
 * Collects every line of the variable list first and then shows it screen by screen over the
 * stopped game. ListVariables reads names and values into text, the position of the main script
 * goes in front, and DrawVariableListPage cuts the result into columns. Values are therefore those
 * at opening and do not change while paging. The list ends after its last screen is confirmed, or
 * at once when the program quits.
 */
#include "runtime/testplay/VariableListPage.h"

#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/testplay/PageBackdrop.h"

#include <algorithm>

namespace Tarnel {
namespace {

using namespace Page;
using ReRuv::FormatText;

constexpr int ColumnWidth = 320, LineHeight = 10;
constexpr int LongestHold = 30;   // polls after which a held button turns the page
constexpr size_t ShownBytes = 32; // of a string variable

// Addresses.
constexpr int FirstVariable = 2'000'000, BlockSize = 100'000, FirstString = 3'000'000;
constexpr int FirstSystemVariable = 9'000'000, FirstSystemString = 9'900'000;

struct Line {
    std::string text;
    bool isHeading = false;
};

int NumberAt(int address) { return Game().variables.GetIntVariable(address); }
std::string TextAt(int address) {
    return std::string(Utf8Prefix(Game().variables.GetStringVariable(address), ShownBytes));
}

// A line for each variable that the system database names.
std::vector<Line> ListVariables() {
    const Database& names = Game().systemDatabase;
    std::vector<Line> lines;
    const auto addHeading = [&](MessageKey text) {
        lines.push_back({std::string(GetMessageText(text)), true});
    };
    // The prefix values go before the number in the format, which lets numbered blocks pass their
    // block while other sections pass nothing. The order must match the placeholders.
    const auto addEntries = [&](int type, MessageKey format, auto valueAt, int firstAddress, auto... prefix) {
        for (int i = 0; i < names.GetDatabaseDataCount(type); ++i)
            lines.push_back({FormatText(GetMessageText(format), prefix..., i, valueAt(firstAddress + i),
                                        names.GetDatabaseDataName(type, i))});
    };
    addHeading("■通常変数-----");
    for (int block = 0; block < int(Game().variables.variableBlocks.size()); ++block)
        addEntries(VariableNamesType + block, "■V%d-%.2i:%5d(%s)", NumberAt,
                   FirstVariable + block * BlockSize, block);
    addHeading("■文字列変数---");
    addEntries(StringNamesType, "●S%.2i:%s(%s)", TextAt, FirstString);
    addHeading("■ｼｽﾃﾑ変数-----");
    addEntries(SystemVariableNamesType, "★Sys%.2i:%5d(%s)", NumberAt, FirstSystemVariable);
    addHeading("■ｼｽﾃﾑ文字列(読み取り専用)---");
    addEntries(SystemStringNamesType, "※SysS%.2i:%s(%s)", TextAt, FirstSystemString);
    return lines;
}

Line PlaceOfMainScript() {
    const Game_Interpreter& script = Game().interpreter;
    return {FormatText(GetMessageText("Ev%d CommonEv%d %d行"), script.mapEventId, script.commonEventId,
                       script.line)};
}

// A scroll bar along the lower edge.
void DrawListScrollBar(int first, int end, int total) {
    // Held in 64 bits so that the products below cannot overflow int in a long list. The total
    // must not be 0; the script line in front guarantees that.
    const int64_t room = Game().values.screenWidth - 10;
    const int bottom = Game().values.screenHeight, top = bottom - 10;
    ReRuv::DrawBoxPrimitive(5, top, int(room) + 5, bottom, BarFrameColour(), false);
    DrawFilledBox(int(first * room / total) + 5, top, int(end * room / total) + 5, bottom, BarColour(), 190);
}

// False when the program must quit.
bool WaitForConfirm() {
    // Made anew for each screen, so no state of the watch carries over from the one before.
    ConfirmWatch answer(LongestHold);
    while (WaitForNextPoll())
        if (answer.IsConfirmed()) return true;
    return false;
}

} // namespace

void DrawVariableListPage() {
    const GameValues& values = Game().values;
    if (!values.testPlayFlag) return;
    std::vector<Line> lines = ListVariables();
    lines.insert(lines.begin(), PlaceOfMainScript());
    const int total = int(lines.size());
    // Rounds up to count each row that starts above the footer: at height 480, 461 / 10 gives 46
    // rows, the last at y = 450.
    const int rows = std::max(1, (values.screenHeight - FooterHeight + LineHeight - 1) / LineHeight);
    const int perScreen = rows * std::max(1, (values.screenWidth + 20) / ColumnWidth);

    const PageBackdrop backdrop;
    for (int first = 0; first < total; first += perScreen) {
        const int count = std::min(perScreen, total - first);
        backdrop.Draw();
        for (int i = 0; i < count; ++i) {
            const Line& line = lines[size_t(first + i)];
            ReRuv::DrawTextDefaultFont(i / rows * ColumnWidth, i % rows * LineHeight, line.text,
                                       line.isHeading ? TitleColour() : EntryColour());
        }
        // Measured in lines, headings and script position included, just like the total.
        DrawListScrollBar(first, first + count, total);
        ReRuv::FlipScreen();
        if (!WaitForConfirm()) return;
    }
}

} // namespace Tarnel
