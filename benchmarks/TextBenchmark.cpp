// A screen full of message text with changes of colour, but no icons, next to copying the screen once.
#include "benchmarks/Comparison.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/TextBox.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/TestGame.h"

#include <cstring>

using namespace Tarnel;

// Compiles sixteen lines of mixed Japanese and English text into one page and measures laying it
// out, drawing it, and drawing it under a mask. The fifth step down from setup matters less than
// the order: the basic data and databases come before the fonts, and the page is laid out once
// before any drawing.
int main(int argc, char** argv) {
    constexpr int Width = 640, Height = 480, Lines = 16;
    const TestSupport::DrawnScreen screen(Width, Height);
    TestSupport::TestGame run;
    const Authoring::GameWriter writer;
    run.Write(writer);
    run.game.basicData = writer.basicData;
    LoadDatabases();
    run.game.messageFonts.SetupDefaultFonts();

    std::string written;
    for (int line = 0; line < Lines; ++line)
        written +=
            "勇者は\\c[2]魔法の剣\\c[0]を手に入れた。 But the road to the castle \\E\\cE[3]is long\\N.\n";
    TextBox page;
    page.sourceText = MessageTextCompiler(written, {});
    // The whole text counts as shown at once, so each pass handles the full page.
    page.instant = true;
    TextRenderer(page, 1, 1, false, 0);

    std::vector<uint32_t> from(Width * Height), to(from.size());
    const Contender copy{"copy of the screen",
                         [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); }};
    Compare("lay out a page", [&] { TextRenderer(page, 1, 1, false, 0); }, {copy});
    Compare("draw a page", [&] { TextRenderer(page, 1, 1, true, 0); }, {copy});
    ReRuv::CreateMaskPlane();
    // Both contenders make the same calls and differ only in the flag. It is switched off at the
    // end so that no later drawing is masked.
    const auto drawPage = [&](bool masked) {
        ReRuv::SetUseMaskPlane(masked);
        TextRenderer(page, 1, 1, true, 0);
        ReRuv::SetUseMaskPlane(false);
    };
    ReRuv::FillMaskPlane(1); // the costliest mask: every pixel must be restored
    ReRuv::SetUseMaskPlane(false);
    Compare("draw a page under the mask", [&] { drawPage(true); },
            {{"without it", [&] { drawPage(false); }}});
    return RunComparisons(argc, argv);
}
