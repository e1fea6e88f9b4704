// Drawing text whose glyphs are cached already, next to drawing images of the same size.
#include "benchmarks/Comparison.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "library/image/ColorValue.h"
#include "library/image/SaveImage.h"

#include <cstring>
#include <filesystem>

using namespace ReRuv;

namespace {

constexpr int Count = 10'000, Side = 16;
constexpr uint32_t White = 0xFFFFFFFF, Black = 0xFF000000; // on a screen of 32 bits

int MakeSmoothImage(int side) {
    BaseImage image;
    MakeBaseImageARGB8(side, side, image);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            // White throughout, with an alpha that changes from pixel to pixel: at x = 3, y = 5 it
            // is 555 & 255 = 43. The first row and column are fully clear.
            const uint32_t pixel = uint32_t((x * y * 37) & 255) << 24 | 0xFFFFFF;
            std::memcpy(image.At(x, y), &pixel, sizeof pixel);
        }
    return CreateGraphFromBaseImage(image);
}

// Takes a detour through a temporary file, because the mask is loaded by path. The file can go as
// soon as LoadMaskFile has returned.
int HalfMask() {
    const std::string path = std::filesystem::temp_directory_path() / "font-benchmark-mask.png";
    BaseImage image;
    MakeBaseImageXRGB8(640, 240, image);
    std::memset(image.pixels, 255, size_t(image.pitch * image.height));
    SaveBaseImagePngFile(path, image, 1);
    const int mask = LoadMaskFile(path);
    std::filesystem::remove(path);
    return mask;
}

void DrawImages(int graph) {
    // Walks a grid of 39 by 29 cells, which fits into 640 x 480. Image 40 lands at (16, 16), and
    // after 1131 images the grid starts again at the top left.
    for (int i = 0; i < Count; ++i) DrawGraphAt(i % 39 * Side, i / 39 % 29 * Side, graph, true);
}

void DrawCharacters(int font, int perCall) {
    static const std::string line =
        "勇者は魔法の剣を手に入れた。しかし城への道は遠く、夜の森には影が満ちていた";
    // Each character of the line takes three bytes in UTF-8, so perCall characters are perCall * 3
    // bytes. The line has 37 characters, so 37 takes all of it.
    const std::string_view text = std::string_view(line).substr(0, size_t(perCall) * 3);
    // The comparison acts as a factor of 1 or 0: single characters move along the row, whole lines
    // start at the left edge. Lines of 37 take 271 calls, which draw 10,027 characters.
    for (int i = 0; i < Count; i += perCall)
        DrawTextWithFont(i % 39 * Side * (perCall == 1), i / 39 % 29 * Side, text, White, font, Black);
}

} // namespace

int main(int argc, char** argv) {
    SetScreenMode(640, 480, 32, 60);
    if (Graphics_Initialize() != 0) return 1;
    const int smooth = CreateFontFromName("", Side, 5, 34), edged = CreateFontFromName("", Side - 2, 5, 35);
    const int image = MakeSmoothImage(Side);
    const Contender images{"images", [=] { DrawImages(image); }};
    Compare("10,000 characters, one a call", [=] { DrawCharacters(smooth, 1); }, {images});
    Compare("10,000 characters in lines", [=] { DrawCharacters(smooth, 37); }, {images});
    Compare("10,000 characters with edges", [=] { DrawCharacters(edged, 37); }, {images});
    CreateMaskPlane(); // the mask hides the upper half of the screen
    const int mask = HalfMask();
    DrawMaskToPlane(0, 0, mask, 0);
    // Compare only registers its work, and everything runs at the end of main, when the mask plane
    // exists already. Switching it off here keeps the other comparisons unmasked.
    SetUseMaskPlane(false);
    // Switches the mask on and off again within each call, since the peer and any later
    // measurement draw to the same screen without it.
    const auto masked = [=] {
        SetUseMaskPlane(true);
        DrawCharacters(smooth, 1);
        SetUseMaskPlane(false);
    };
    Compare("10,000 characters under the screen mask", masked,
            {{"without it", [=] { DrawCharacters(smooth, 1); }}});
    return RunComparisons(argc, argv);
}
