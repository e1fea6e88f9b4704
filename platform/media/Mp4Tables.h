// Private to this folder: a look at the tables of an MP4 file before FFmpeg reads them. A few bytes can tell
// of any number of samples, and it makes a record for each.
#pragma once

#include "platform/media/MediaBytes.h"

namespace Platform {

// False when a file tells of more samples than it could hold. True for all that is no MP4 file.
bool HasBelievableTables(const MediaBytes& file);

} // namespace Platform
