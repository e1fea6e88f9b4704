// The two ways in which the glyphs of a layout reach the draw target.
#pragma once

#include "library/font/TextLayout.h"

namespace ReRuv {

// On a graphics card all glyphs; in software those that are images.
void DrawGlyphGraphs(FontRecord& font, const TextLayout& layout, const TextForm& form,
                     const TextColors& colors);

// The cells of the text cache, by the software renderer.
void DrawGlyphCells(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                    TextColors colors);

} // namespace ReRuv
