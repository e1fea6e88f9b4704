// The glyphs that a font has for vertical text in place of the usual ones: a long vowel mark that stands
// upright, turned brackets, a full stop in the upper corner.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace Platform {

class VerticalForms {
public:
    explicit VerticalForms(std::vector<uint8_t> substitutions); // the font's table "GSUB"; may be damaged

    int Of(int glyph) const; // the glyph itself when it has no other form

private:
    size_t Word(size_t at) const; // 0 outside the table
    void AddLookup(size_t lookup);
    std::optional<size_t> PlaceInCoverage(size_t coverage, size_t glyph) const;

    std::vector<uint8_t> table;
    std::vector<size_t> subtables; // where the single substitutions of the feature "vert" begin
};

} // namespace Platform
