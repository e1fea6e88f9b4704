// The fonts of texts on the game screen, made when a text needs them, and the icons that texts can show.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

struct MessageIcon {
    int graph = 0; // 0 none
    int width = 0, height = 0;
};

class MessageFontTable {
public:
    std::string defaultFamily; // chosen by the game's language
    int renderPercent = 100;   // 200: glyphs at half size, drawn doubled
    int antiAliasDefault = 0;  // 0 plain glyphs, 1 smooth ones

    void SetupDefaultFonts();                            // from "Game.dat"
    bool SetFontSlot(int slot, std::string_view family); // 0 to 4; a missing font gives the slot its default
    void ResetGlyphCache();                              // deletes every font

    // Handle of the font, valid until the next call. Slot 0 to 3, size in screen pixels, kind 0 plain, 1
    // smooth, -1 the default.
    int CreateMessageFont(int slot, int size, int thickness, int edgeWidth, int kind);

    void BeginFrame() { ++frame; } // for each drawn frame; fonts that the last one used are kept

    void LoadIconList();
    const MessageIcon* FindIcon(int number) const; // null without one

private:
    struct Font {
        int handle;
        int64_t usedInFrame;
    };

    std::string FamilyOfGame(int slot) const;
    void DropIdleFonts();

    std::array<std::string, 4> slotFamilies;
    std::map<std::array<int, 4>, Font> fonts; // by slot, edge width, kind, size
    int64_t frame = 0;
    std::vector<MessageIcon> icons;
};

} // namespace Tarnel
