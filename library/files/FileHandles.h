// Files that stay open, by handle. `DeleteHandle` closes them, and so does the end of the library.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

int InitFileAccess(); // -1 when it runs; the first open calls it too
int EndFileAccess();

// 0 when there is no such file. In the asynchronous-load mode the handle comes first, and is gone again if
// the file turns out to be missing. With `asynchronousRead` the file gets a thread of its own: reads give
// their length at once, and their bytes are there after `FinishFileHandleRead`.
int OpenFileHandle(std::string_view path, bool asynchronousRead = false);

// Bytes read from the current place on, -1 for no file. In the asynchronous-load mode it queues the read and
// gives 0: `out` must then live until `WaitHandleAsyncLoad`, which gives -1 for a failed or short read.
int64_t ReadFileHandle(std::span<uint8_t> out, int handle);
int FinishFileHandleRead(int handle); // -1 when the read failed

} // namespace ReRuv
