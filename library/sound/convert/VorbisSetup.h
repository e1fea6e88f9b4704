// A look at the setup of Vorbis streams before libvorbis unpacks it. That believes every size, and sorts each
// codebook on the stack: a file of a few bytes could end the program.
#pragma once

#include "library/files/FileStream.h"

namespace ReRuv {

// False when a stream of an Ogg file has larger codebooks than any encoder writes.
bool HasSaneVorbisSetups(FileStream& file);

} // namespace ReRuv
