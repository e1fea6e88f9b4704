// Unpacks a downloaded zip archive.
#pragma once

#include "runtime/base/ScriptPath.h"

#include <atomic>

namespace Tarnel {

struct ZipResult {
    enum Kind { Unpacked, Failed, Refused, TooLarge } kind;
    std::string entry; // name of the refused entry
};

// Checks the whole archive before it writes the first file. Can be called from any thread. `codePage` applies
// to entry names that are not UTF-8.
ZipResult ExtractZipToFolder(const Platform::File& file, const WritablePath& folder, const PathGate& gate,
                             int codePage, const std::atomic<bool>& cancelled);

} // namespace Tarnel
