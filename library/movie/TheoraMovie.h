// Ogg Theora movies with their Vorbis sound, decoded by the library itself.
#pragma once

#include "library/movie/MoviePath.h"
#include "library/movie/TheoraStream.h"

#include <memory>

namespace ReRuv {

// Reads through the whole file, on any thread. Null for anything but an Ogg file with a Theora picture.
std::unique_ptr<TheoraStream> IndexTheoraFile(std::unique_ptr<FileStream> file);

// Starts the decoder, and takes over the sound handle, which may be -1. Null after a failure.
std::unique_ptr<MoviePath> TheoraMovie_Open(std::unique_ptr<TheoraStream> stream, int soundHandle);

} // namespace ReRuv
