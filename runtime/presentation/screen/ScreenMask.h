// A mask as large as the screen that hides what is drawn through it. Scripts fill it and stamp images into
// it. What they did is remembered, so that the mask can be built again when the graphics device lost it.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace Tarnel {

class ScreenMask {
public:
    void Fill(int value); // 0 shows everything, 1 hides everything
    // Stamps an image at a place in game pixels; `centred`: its middle comes there. Combine type 0 replaces
    // the mask, 1 only adds to it.
    void DrawImage(int x, int y, int combineType, bool centred, const std::string& name);
    void Reset();   // forgets the images and shows everything
    void Rebuild(); // after the graphics device lost it

    // Following draws go through the mask, or not. Without a mask this changes nothing.
    void SetScreenMaskActive(bool active);

private:
    struct Command {
        std::string name; // empty: a fill
        int x = 0, y = 0; // screen pixels
        int value = 0;    // combine type of an image, or value of a fill
    };
    void Create();
    int Load(const std::string& name);
    void Stamp(const Command& command);

    bool created = false;
    std::map<std::string, int> maskImages; // -1: could not be loaded
    std::vector<Command> recorded;         // since the last fill
};

} // namespace Tarnel
