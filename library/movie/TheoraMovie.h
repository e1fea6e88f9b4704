// Ogg Theora movies with their Vorbis sound, decoded by the library itself.
#pragma once

#include "library/movie/MoviePath.h"

#include <memory>
#include <span>
#include <string_view>

namespace ReRuv {

// Null for anything but an Ogg file with at least one Theora picture.
std::unique_ptr<MoviePath> OpenTheoraMovie(std::string_view path);
std::unique_ptr<MoviePath> OpenTheoraMovie(std::span<const uint8_t> image); // the caller keeps the bytes

} // namespace ReRuv
