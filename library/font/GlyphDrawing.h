// The two ways in which the glyphs of a layout reach the draw target.
#pragma once

#include "library/font/TextLayout.h"

namespace ReRuv {

// Draws all glyphs on a graphics card; in software, only characters that the game has replaced by graphs.
void DrawGlyphGraphs(FontRecord& font, const TextLayout& layout, const TextForm& form,
                     const TextColors& colors);

// Draws all other glyphs in software.
void DrawGlyphCells(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                    TextColors colors);

} // namespace ReRuv
