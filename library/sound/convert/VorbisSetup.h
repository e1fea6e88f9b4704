// Checks the setup headers of Vorbis streams before libvorbis reads them. libvorbis trusts every size in them
// and sorts codebooks on the stack, so a file of a few bytes could crash the program.
#pragma once

#include "library/files/FileStream.h"

namespace ReRuv {

// False when a stream of an Ogg file has larger codebooks than any encoder writes.
bool HasSaneVorbisSetups(FileStream& file);

} // namespace ReRuv
