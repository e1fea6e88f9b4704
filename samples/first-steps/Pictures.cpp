/*
 * Paints the window frame, cursors, key sign and screen overlays, then writes them as PNG files
 * together with the figures, sprites and scenes that other functions paint. The local painters
 * each return a new canvas and share nothing, so their order does not matter. SavePictures calls
 * them all: pictures for the map pass through ForTiles to fit the wanted tile size, while faces
 * and screen pictures keep their size in pixels. A failed save does not end the work, it only
 * turns the result to false.
 */
#include "samples/first-steps/Game.h"
#include "samples/first-steps/Scenes.h"
#include "samples/first-steps/Sprites.h"

#include <algorithm>
#include <cmath>

namespace FirstSteps {

namespace {

// The window frame, which is cut into 3 x 3 pieces and stretched.
Canvas WindowFrame() {
    Canvas frame(48, 48);
    const Shape outer = Box(0, 0, 48, 48, 9);
    frame.Fill(outer, Rgb(0x2B2A4A, 0.93f));
    frame.Fill(Box(0, 0, 48, 48, 9), Down(0, Rgb(0x4A5A8C, 0.5f), 48, Rgb(0x2B2A4A, 0)));
    frame.Outline(outer, Ink, 1.2f);
    frame.Outline(Box(1.4f, 1.4f, 46.6f, 46.6f, 8), Rgb(0xF6E7C2), 2);
    frame.Outline(Box(4, 4, 44, 44, 6), Rgb(0xC79A5A, 0.55f), 0.8f);
    return frame;
}
Canvas ChoiceCursor() {
    Canvas cursor(24, 24);
    cursor.Fill(Box(1, 1, 23, 23, 6), Rgb(0xFFD98A, 0.42f));
    cursor.Outline(Box(1, 1, 23, 23, 6), Rgb(0xFFE9B8), 1.4f);
    return cursor;
}
Canvas SlotCursor() {
    Canvas cursor(24, 24);
    cursor.Outline(Box(0, 0, 24, 24, 7), Rgb(0xFFD166), 3);
    return cursor;
}
Canvas KeySign() {
    constexpr int Frames = 4;
    Canvas sign(20, 16 * Frames);
    for (int frame = 0; frame < Frames; ++frame) {
        // The arrow stands 2, 3, 4 and 3 units below the top of its frame, so it sinks and rises
        // again when the frames run in a circle. Its tip is at most 4 + 9 = 13 units down, which
        // keeps it inside the 16 of a frame.
        const float y = 16 * float(frame) + (frame % 2 ? 3.0f : frame ? 4.0f : 2.0f);
        const Shape arrow = Blob({{3, y}, {10, y + 1}, {17, y}, {14, y + 6}, {10, y + 9}, {6, y + 6}});
        sign.Fill(arrow, Rgb(0xFFD166));
        sign.Shade(arrow, Rgb(0xE08A3C), 2);
        sign.Outline(arrow, Ink, 1);
    }
    return sign;
}

// The image of a transition. The new scene appears in the dark parts first: from the middle outwards.
Canvas IrisPicture() {
    Canvas iris(640, 480);
    iris.Fill(Box(-2, -2, 642, 482), [](Point p) {
        // 400 is the distance from the middle to a corner, since 320 and 240 are the short sides
        // of that triangle. The grey thus runs from 0 in the middle over 0.8 at the left edge to 1
        // in the corners.
        const float reach = std::min(1.0f, std::hypot(p.x - 320, p.y - 240) / 400);
        return Colour{reach, reach, reach};
    });
    return iris;
}

// The darkness around a lantern that the player carries in the middle of the screen.
Canvas LanternLight() {
    Canvas dark(640, 480);
    dark.Fill(Box(-2, -2, 642, 482), [](Point p) {
        const float reach = std::hypot(p.x - 320, (p.y - 240) * 1.1f);
        // Nothing is darkened up to 110 pixels from the middle, and the full 0.6 is reached at
        // 340. The curve is flat at both ends, so no ring shows: at 225 the share is 0.5 and the
        // opacity 0.3.
        const float share = std::clamp((reach - 110) / 230, 0.0f, 1.0f);
        return Rgb(0x0B0E2E, 0.6f * share * share * (3 - 2 * share));
    });
    return dark;
}

Canvas Black() {
    Canvas black(640, 480);
    black.Fill(Box(-2, -2, 642, 482), Rgb(0));
    return black;
}

} // namespace

bool SavePictures(const std::string& folder, int tileSize) {
    bool saved = true;
    const auto saveOnMap = [&](const Canvas& picture, const std::string& name) {
        // The operator &= does not skip its right side as && would, so the remaining pictures are
        // still written after one has failed.
        saved &= ForTiles(tileSize, picture).Save(folder + name + ".png");
    };
    for (const Person& person : People) {
        saveOnMap(WalkingSheet(person), std::string("People/") + person.file);
        saved &= Face(person).Save(folder + "Faces/" + person.file + ".png");
    }
    saveOnMap(CatSheet(), "People/Cat");
    saved &= WindowFrame().Save(folder + "Pictures/Window.png");
    saved &= ChoiceCursor().Save(folder + "Pictures/Cursor.png");
    saved &= SlotCursor().Save(folder + "Pictures/SlotCursor.png");
    saved &= KeySign().Save(folder + "Pictures/KeySign.png");
    Person hatted = People[Hero];
    hatted.hat = Hat::Straw;
    saveOnMap(WalkingSheet(hatted), "People/HeroHat");
    for (const auto& [name, sprite] : Sprites()) saveOnMap(sprite, "Sprites/" + name);
    saved &= LargeStar().Save(folder + "Pictures/LargeStar.png");
    saved &= TitleScene().Save(folder + "Pictures/Title.png");
    saved &= NightScene().Save(folder + "Pictures/Night.png");
    saved &= Beam().Save(folder + "Pictures/Beam.png");
    saved &= StarrySky().Save(folder + "Pictures/Stars.png");
    saved &= Mist().Save(folder + "Pictures/Mist.png");
    saved &= CloudShadows().Save(folder + "Pictures/Shadows.png");
    saved &= IrisPicture().Save(folder + "Pictures/Iris.png");
    saved &= LanternLight().Save(folder + "Pictures/Lantern.png");
    saved &= Black().Save(folder + "Pictures/Black.png");
    return saved;
}

} // namespace FirstSteps
