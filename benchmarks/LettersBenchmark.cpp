// A frame full of text with 1,000 different letters of one font next to one with 160, in software and on
// OpenGL.
#include "benchmarks/Comparison.h"
#include "library/core/Log.h"
#include "library/font/TextCalls.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Screen.h"
#include "platform/gpu/RenderDevice.h"
#include "platform/system/CodePages.h"

#include <cstdlib>

using namespace ReRuv;

namespace {

// Draws the same 2,000 letters' worth of text in each frame, 50 lines of 40, so that the two
// contenders differ only in how many distinct letters they use. The font cache is set to 170
// letters: 160 stay below that, 1,000 go far beyond it. main goes through the whole cycle of
// start, measurement and shutdown once for each renderer.
constexpr int Letters = 2000, PerLine = 40, Size = 16, Spacing = 9;
constexpr uint32_t White = 0xFFFFFFFF;

std::vector<std::string> Page(int different) {
    std::vector<std::string> lines;
    for (int i = 0; i < Letters; ++i) {
        if (i % PerLine == 0) lines.emplace_back();
        // With 160 different ones, letter 160 is the same as letter 0 again.
        const char16_t letter = char16_t(0x4E00 + i % different);
        lines.back() += Platform::Utf16ToUtf8({&letter, 1});
    }
    return lines;
}

void Start(bool card) {
    SetUseHardwareRendering(card);
    SetScreenMode(PerLine * Size, Letters / PerLine * Spacing, 32, 60);
    // The second check keeps a run from being measured under the name of the wrong renderer.
    if (Graphics_Initialize() != 0 || IsHardwareRendering() != card) std::abort();
    SetDefaultFontCacheCharCount(170); // as the message fonts of the player start
    SetDefaultFontSize(Size - 2);
    SetDefaultFontType(34);
}

std::function<void()> Frame(int different) {
    // The page is built once and kept, so a frame contains drawing only.
    return [page = Page(different)] {
        ClearDrawTarget();
        for (size_t line = 0; line < page.size(); ++line)
            DrawTextDefaultFont(0, int(line) * Spacing, page[line], White);
        FlipScreen();
    };
}

} // namespace

int main(int argc, char** argv) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 0);
    SetLogEnabled(false);
    Platform::SetDeviceOpener(Platform::OpenGlDevice); // not opened by default on an offscreen display
    for (const bool card : {false, true}) {
        Start(card);
        Compare(card ? "1,000 different letters, OpenGL" : "1,000 different letters, software", Frame(1000),
                {{"160 different ones", Frame(160)}});
        RunComparisons(argc, argv);
        // Otherwise the second round would measure the software entries again, on the other
        // renderer.
        Comparisons().clear();
        benchmark::ClearRegisteredBenchmarks();
        Graphics_Shutdown();
    }
    return 0;
}
