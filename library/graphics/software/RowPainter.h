// The common part of all draws into a software image. The constructor works out the draw area and the blend
// rule, or that nothing is drawn. The other functions paint rows, with source pixels taken one after the
// other, by a table of columns, or along a slanted line.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/DrawState.h"

#include <array>
#include <cstdint>

namespace ReRuv {

enum class DrawKind { // the kinds treat pixels with alpha slightly differently
    Plain,            // without transparency and blending, the alpha byte is copied too
    Scaled,           // stretched or rotated; multiply blending leaves out transparent pixels
    Triangle,
};

constexpr int FractionBits = 18; // fixed-point positions in pixels
constexpr int64_t One = int64_t(1) << FractionBits;

// A fixed-point position in the source, and its steps from one target pixel to the next.
struct SourceLine {
    int64_t u = 0, v = 0, stepU = 0, stepV = 0;
};

struct FetchedRow { // source pixels that are painted more than once
    static constexpr int Length = 1024;
    std::array<uint32_t, Length> pixels;
    std::array<uint8_t, Length> weights;
};

class RowPainter { // refers to the images and the draw state, which must outlive it
public:
    RowPainter(SoftwareTarget to, const SoftwareImage& from, bool transparent,
               const SoftwareImage* blendGraph, DrawKind kind);
    RowPainter(SoftwareTarget to, uint32_t color);

    bool DrawsNothing() const { return !blendRow; }
    const IntRect& Area() const { return area; } // the draw area inside the target; rows must stay in it

    void PaintRow(int x, int y, int count, int column, int row) const;
    void FetchMapped(FetchedRow& fetched, int count, const int* columns, int row) const;
    void PaintFetched(int x, int y, int count, const FetchedRow& fetched) const;
    void PaintLine(int x, int y, int count, SourceLine line) const; // leaves out pixels outside of the source
    void PaintWrappedLine(int x, int y, int count, SourceLine line) const; // repeats the source endlessly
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

// Multiplies a colour of the target's format by the bright colour, and divides it by `divisor`: 256 for
// boxes, lines and ovals, 255 for triangles.
uint32_t BrightenColor(SoftwareTarget to, uint32_t color, uint32_t divisor);

} // namespace ReRuv
