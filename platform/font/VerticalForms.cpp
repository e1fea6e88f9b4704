#include "platform/font/VerticalForms.h"

#include <algorithm>

namespace Platform {
namespace {

constexpr size_t MostSubtables = 16, MostLookups = 16; // real fonts have one or two
constexpr size_t SingleSubstitution = 1, Extension = 7;

} // namespace

// Every part of the table is found by its distance from the part that names it.
VerticalForms::VerticalForms(std::vector<uint8_t> substitutions) : table(std::move(substitutions)) {
    const size_t features = Word(6), lookups = Word(8);
    for (size_t i = 0; i < Word(features); ++i) {
        const size_t entry = features + 2 + 6 * i;
        if (Word(entry) != ('v' << 8 | 'e') || Word(entry + 2) != ('r' << 8 | 't')) continue;
        const size_t feature = features + Word(entry + 4);
        for (size_t k = 0; k < std::min(Word(feature + 2), MostLookups); ++k)
            AddLookup(lookups + Word(lookups + 2 + 2 * Word(feature + 4 + 2 * k)));
    }
}

size_t VerticalForms::Word(size_t at) const {
    return at + 2 <= table.size() ? size_t(table[at] << 8 | table[at + 1]) : 0;
}

void VerticalForms::AddLookup(size_t lookup) {
    for (size_t i = 0; i < std::min(Word(lookup + 4), MostSubtables); ++i) {
        size_t type = Word(lookup), subtable = lookup + Word(lookup + 6 + 2 * i);
        if (type == Extension) {
            type = Word(subtable + 2);
            subtable += Word(subtable + 4) << 16 | Word(subtable + 6);
        }
        const bool isNew =
            std::ranges::count(subtables, subtable) == 0; // each script names the feature again
        if (type == SingleSubstitution && isNew && subtables.size() < MostSubtables)
            subtables.push_back(subtable);
    }
}

// A coverage lists glyphs one by one, or in ranges.
std::optional<size_t> VerticalForms::PlaceInCoverage(size_t coverage, size_t glyph) const {
    const bool ranges = Word(coverage) == 2;
    for (size_t i = 0; i < Word(coverage + 2); ++i) {
        const size_t range = coverage + 4 + 6 * i;
        if (!ranges && Word(coverage + 4 + 2 * i) == glyph) return i;
        if (ranges && glyph >= Word(range) && glyph <= Word(range + 2))
            return Word(range + 4) + glyph - Word(range);
    }
    return std::nullopt;
}

int VerticalForms::Of(int glyph) const {
    for (const size_t subtable : subtables) {
        const auto place = PlaceInCoverage(subtable + Word(subtable + 2), size_t(glyph));
        if (!place) continue;
        if (Word(subtable) == 1)
            return uint16_t(size_t(glyph) + Word(subtable + 4)); // adds the same number to every glyph
        if (*place < Word(subtable + 4)) return int(Word(subtable + 6 + 2 * *place));
    }
    return glyph;
}

} // namespace Platform
