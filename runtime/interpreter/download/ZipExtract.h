// Unpacks a zip archive from the net.
#pragma once

#include "runtime/base/ScriptPath.h"

#include <atomic>

namespace Tarnel {

struct ZipResult {
    enum Kind { Unpacked, Failed, Refused, TooLarge } kind;
    std::string entry; // that was refused
};

// Checks the whole archive before it writes the first file. Any thread may call it. `codePage`: of names that
// are not UTF-8.
ZipResult ExtractZipToFolder(const Platform::File& file, const WritablePath& folder, const PathGate& gate,
                             int codePage, const std::atomic<bool>& cancelled);

} // namespace Tarnel
