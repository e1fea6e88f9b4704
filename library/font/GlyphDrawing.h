// The two ways in which the glyphs of a layout reach the draw target.
#pragma once

#include "library/font/TextLayout.h"

namespace ReRuv {

// Each as a graph: all glyphs of a font with a texture cache, and of the others those that are images.
void DrawGlyphGraphs(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                     const TextColors& colors);

// The cells of the text cache, by the software renderer.
void DrawGlyphCells(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                    TextColors colors);

// Rows of whole groups of pixels are drawn faster; the columns added on the right are clear.
inline int PaddedWidth(const GlyphCoverage& coverage) { return (coverage.width + 7) / 8 * 8; }

} // namespace ReRuv
