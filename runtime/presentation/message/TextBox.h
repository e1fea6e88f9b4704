// A piece of engine text on its way to the screen: its layout, and how far it has been typed. The message
// window, the choice window and every picture have one. Plain data.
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
    int32_t imageOffsetY = 0; // moves images in the text down

    // Typing. A one-byte character costs one unit, a longer one two, control sequences nothing.
    std::string compiledText, lastText; // the text that is laid out, and the source text it came from
    double progress = 0;
    int32_t freeBytes = 0; // bytes read so far that cost no progress
    bool waitingForKey = false, autoClose = false;
    int32_t waitPosition = 0, waitCounter = 0, keyWaitPosition = 0;

    // Layout by lines, in game pixels; raw widths in pen units.
    std::vector<int32_t> lineWidths, lineTops, lineHeights, rawLineWidths;
    int32_t widestRawLine = 0;

    // The pen. Each pass sets it anew.
    int32_t penX = 0, penY = 0, currentLine = 0, readPosition = 0;
    int32_t fontSize = 24, fontSlot = 0, edgeWidth = 0;
    int32_t colourIndex = 0, edgeColourIndex = -1, shadowColourIndex = -1;
    std::vector<ReRuv::ColorLevels> colours; // "\c[n]" picks one
    bool coloursStale = true;
    std::vector<std::string> missingImages; // images of this text that are reported already

    void InvalidateColors() { coloursStale = true; } // the next pass reads them from the database again
    uint32_t ColorAt(int index) const;               // a screen colour; black outside of the list
    static int FontThickness();

    void Restart();       // begins the source text anew
    void AdvanceTyping(); // once a frame
    void ReadTyped();     // finds pauses and the like in what has been typed, as a drawing does
    bool IsFullyShown() const;
    bool IsAlmostShown() const;                // the next frame shows the rest
    bool IsPausing() const;                    // typing waits for a key or for time
    void MeasureText(int& width, int& height); // size of the whole text in game pixels
};

// Lays the text out, or draws as much of it as has been typed. The angle in radians.
void TextRenderer(TextBox& box, double scaleX, double scaleY, bool draw, double angle);

} // namespace Tarnel
