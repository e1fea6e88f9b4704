// One draw into a software image, as all of them begin: whether anything is drawn, where, and by which rule.
// Then it paints rows, with source pixels taken in turn, by a table of columns or along a slanted line.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/DrawState.h"

#include <array>
#include <cstdint>

namespace ReRuv {

enum class DrawKind { // they differ a little in how they take pixels with alpha
    Plain,            // without transparency and blending it copies alpha like colour
    Scaled,           // stretched and turned: multiplying leaves clear pixels out
    Triangle,
};

constexpr int FractionBits = 18; // of places between pixels
constexpr int64_t One = int64_t(1) << FractionBits;

// Source columns and rows with fractions, and their steps from one target pixel to the next.
struct SourceLine {
    int64_t u = 0, v = 0, stepU = 0, stepV = 0;
};

struct FetchedRow { // source pixels that are painted more than once
    static constexpr int Length = 1024;
    std::array<uint32_t, Length> pixels;
    std::array<uint8_t, Length> weights;
};

class RowPainter { // uses the images that it is made with
public:
    RowPainter(SoftwareTarget to, const SoftwareImage& from, bool transparent,
               const SoftwareImage* blendGraph, DrawKind kind);
    RowPainter(SoftwareTarget to, uint32_t color);

    bool DrawsNothing() const { return !blendRow; }
    const IntRect& Area() const { return area; } // the draw area inside the target; rows must stay in it

    void PaintRow(int x, int y, int count, int column, int row) const;
    void FetchMapped(FetchedRow& fetched, int count, const int* columns, int row) const;
    void PaintFetched(int x, int y, int count, const FetchedRow& fetched) const;
    void PaintLine(int x, int y, int count, SourceLine line) const; // leaves out what lies beyond the source
    void PaintWrappedLine(int x, int y, int count, SourceLine line) const; // the source repeats without end
    void PaintSolid(int x, int y, int count) const;

private:
    bool Prepare(bool fromPalette);
    void ChooseRow();
    template <class Place>
    void FetchPixels(uint32_t* pixels, int first, int count, Place place) const;
    template <class Place>
    void FetchWeights(uint8_t* weights, int first, int count, Place place) const;
    template <class Place>
    void PaintPlaces(int x, int y, int count, const Place& place) const;

    SoftwareImage& target;
    const SoftwareDrawState& state;
    const SoftwareImage* source = nullptr;
    const SoftwareImage* graph = nullptr;
    IntRect area;
    BlendRule rule;
    BlendRow blendRow = nullptr;
    uint32_t color = 0;
    bool onlyCopies = false;
};

// A colour of the target's format after the bright colour, whose channels count as parts of the divisor: 256
// for boxes, lines and ovals, 255 for triangles.
uint32_t BrightenColor(SoftwareTarget to, uint32_t color, uint32_t divisor);

} // namespace ReRuv
