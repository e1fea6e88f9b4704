/*
 * Opens no font: every request gets null, which callers must check.
 */
#include "platform/FontFace.h"

namespace Platform {

std::unique_ptr<FontFace> FontFace::Open(const FontRequest&) { return nullptr; }

} // namespace Platform
