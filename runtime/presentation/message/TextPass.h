// One walk of the pen over the text of a box: it measures the lines, or draws what has been typed. The pen
// moves in pen units; `unit` of them are two game pixels. Only the text renderer uses it.
#pragma once

#include "library/core/Math.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/presentation/message/TextBox.h"

#include <array>
#include <optional>

namespace Tarnel {

int ClampFontSize(int size); // a similar size that looks good at the screen's scale
std::string_view FirstCharacter(std::string_view text); // an invalid byte counts as a character

class TextPass {
public:
    TextPass(TextBox& box, double scaleX, double scaleY, bool draw, double angle);
    void Run();
    void Read() { // takes effect as a drawing does, but shows nothing
        silent = true;
        Run();
    }

private:
    static int Pixel(double place) { return ReRuv::TruncateToInt(place); } // zooms may be huge

    // The text.
    std::string_view Rest() const { return std::string_view(box.compiledText).substr(box.readPosition); }
    std::string_view TakeCharacter();
    std::string_view TakeUntilBracket(); // skips the bracket, too, but doesn't return it
    bool RunControl();                   // false when the sequence is cut off
    void Apply(ControlOp op, std::string_view parameters);
    void BreakLine();
    void CountShownText(); // text that shows at once counts as typed

    // Glyphs.
    int Font(int fontSize);
    int Width(std::string_view character, int font) const;
    void PutGlyph(std::string_view character);
    int GlyphTop() const;
    void DrawGlyphs(std::string_view glyphs, int x, int y, int font, int colour); // x and y in pen units
    void Ruby();
    void PutRubyBase(std::string_view character);
    void DrawRuby(std::string_view ruby, int startX);

    // Pictures in the text.
    void PutIcon(int number, bool plain);
    void PutImage(std::string_view name, bool plain);
    void PutPicture(int graph, int width, int height, bool plain);
    void DrawPicture(int graph, int fullWidth, int width, int height);

    void MovePen(int& coordinate, int to);
    void RecordLineMetrics(int height); // does nothing in a drawing
    double Indent() const;              // from the left, by the current line's alignment
    bool IsOnScreen(int top, int width, int height) const;
    void Report(std::string line1, std::string line2 = {}, std::string line3 = {});

    TextBox& box;
    const bool draw;
    bool silent = false;
    double scaleX, scaleY;
    const double angle;

    const int dataVersion, screenScale;
    int renderPercent, unit, baselineUnit;

    int lineHeight = 0, itemCount = 0;
    int letterSpacing = 0;
    std::optional<int> lineSpacing;
    int glyphKind, shadow;
    int alignment = 0; // 0 left, 1 centre, 2 right
    bool showAtOnce = false;
    int imagePercent = 100;
    int lineStart = 0;

    std::array<int, 4> fontKey{-1, 0, 0, 0};
    int font = -1;
    std::vector<std::array<std::string, 3>> reports; // shown at the end: a report may reload the game
};

} // namespace Tarnel
