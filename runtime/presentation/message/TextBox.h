// A piece of engine text on its way to the screen: its layout, and how far it has been typed. Windows own
// some, and every picture one. Plain data.
#pragma once

#include "library/image/ColorValue.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Tarnel {

struct TextBox {
    std::string sourceText;   // set by the owner; laid out anew when it changes
    float x = 0, y = 0;       // upper left corner, screen pixels
    double typingSpeed = 240; // units of progress in 30 frames
    bool instant = false;     // new text shows at once
    bool choiceMode = false;  // lines are choices
    bool keyResume = false;   // the confirm key ends a wait for a key
    int32_t nearestSampling = 0;
    int32_t imageOffsetY = 0; // of images in the text

    // Typing. A one-byte character costs one unit, a longer one two, control sequences nothing.
    std::string compiledText, lastText; // what is laid out; the source of it
    double progress = 0;
    int32_t freeBytes = 0; // of the text that cost no progress
    bool waitingForKey = false, autoClose = false;
    int32_t waitPosition = 0, waitCounter = 0, keyWaitPosition = 0;

    // Layout by lines, in game pixels; raw widths in pen units.
    std::vector<int32_t> lineWidths, lineTops, lineHeights, rawLineWidths;
    int32_t widestRawLine = 0;

    // The pen, from pass to pass.
    int32_t penX = 0, penY = 0, currentLine = 0, readPosition = 0;
    int32_t fontSize = 24, fontSlot = 0, edgeWidth = 0;
    int32_t colourIndex = 0, edgeColourIndex = -1, shadowColourIndex = -1;
    std::vector<ReRuv::ColorLevels> colours; // of "\c[n]"
    bool coloursStale = true;
    std::vector<std::string> missingImages; // of this text: reported once

    void InvalidateColors() { coloursStale = true; } // the next pass reads them from the database again
    uint32_t ColorAt(int index) const;               // a screen colour; black outside of the list
    static int FontThickness();

    void Restart();       // with the source text
    void AdvanceTyping(); // once a frame
    void ReadTyped();     // what the next drawing would find in the text: pauses and the like
    bool IsFullyShown() const;
    bool IsAlmostShown() const;                // the next frame shows the rest
    bool IsPausing() const;                    // before more text
    void MeasureText(int& width, int& height); // lays it out; game pixels
};

// Lays the text out, or draws as much of it as has been typed. The angle in radians.
void TextRenderer(TextBox& box, double scaleX, double scaleY, bool draw, double angle);

} // namespace Tarnel
