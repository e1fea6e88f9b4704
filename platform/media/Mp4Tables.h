// Private to this folder: checks the tables of an MP4 file before FFmpeg reads them. A few bytes can claim
// any number of samples, and FFmpeg allocates a record for each.
#pragma once

#include "platform/media/MediaBytes.h"

namespace Platform {

// False when a file claims more samples than it could hold. True for other formats.
bool HasBelievableTables(const MediaBytes& file);

} // namespace Platform
