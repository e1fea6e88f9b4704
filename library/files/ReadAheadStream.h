// Gives a stream a thread of its own, which reads for it in the background.
#pragma once

#include "library/files/FileStream.h"

namespace ReRuv {

// Gives the stream itself when neither option is set. Null, with a line in the log, when there is no memory
// or no thread.
std::unique_ptr<FileStream> WithReadAhead(std::unique_ptr<FileStream> source, const StreamOptions& options);

} // namespace ReRuv
