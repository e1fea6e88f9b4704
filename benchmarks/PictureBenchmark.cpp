// One frame of 500 moving pictures on the software renderer, as against copying the screen once.
#include "benchmarks/Comparison.h"

#include "library/graphics/Screen.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/Pictures.h"
#include "tests/support/TestGame.h"

#include <cstring>

using namespace Tarnel;

// Shows 500 pictures from one small image file, sets them all moving, and then measures one update
// plus one draw of their layer. The folder has to exist before the image is written, and the image
// before the pictures name it.
int main(int argc, char** argv) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    constexpr int Width = 640, Height = 480, Count = 500, Size = 32, Forever = 1000000;

    TestSupport::TestGame test;
    Platform::CreateFolder(test.game.values.dataFolderPath);
    const Authoring::Picture star{Size, Size, std::vector<uint32_t>(size_t(Size) * Size, 0x80FFE040)};
    Authoring::WritePicture(test.game.values.dataFolderPath + "star.png", star);

    const TestSupport::DrawnScreen screen(Width, Height);
    PictureList& list = test.game.pictures;
    for (int i = 0; i < Count; ++i) {
        // Spreads them over the screen: picture 20 starts at 740 % 640 = 100 and 1060 % 480 = 100,
        // and heads for 540, 380.
        const int x = i * 37 % Width, y = i * 53 % Height;
        list.ShowShapePictures(i, i, {.source = "star.png", .x = x, .y = y}, false);
        // The move takes a million frames, so that the pictures are still under way while they are
        // measured.
        list.MovePictures(i, i, {.x = Width - x, .y = Height - y, .opacity = 200, .frames = Forever});
    }

    std::vector<uint32_t> from(size_t(Width) * Height), to(from.size());
    Compare(
        "500 moving pictures, a frame",
        [&] {
            list.UpdatePictures();
            list.DrawPictureLayer(UnderWindows);
        },
        {{"copy of the screen", [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); }}});
    return RunComparisons(argc, argv);
}
