// Files that stay open, by handle. `DeleteHandle` closes them, and so does the end of the library.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

int InitFileAccess(); // -1 when it was started already; the first open calls it too
int EndFileAccess();

// 0 when there is no such file. In the asynchronous-load mode a handle comes back at once, and is deleted if
// the file turns out to be missing. With `asynchronousRead` the file gets a thread of its own: reads return
// their length at once, and `FinishFileHandleRead` waits for the bytes.
int OpenFileHandle(std::string_view path, bool asynchronousRead = false);

// Reads from the current position on and gives the number of bytes, -1 when there is no such handle. In the
// asynchronous-load mode it queues the read and gives 0: `out` must then live until `WaitHandleAsyncLoad`,
// which gives -1 for a failed or short read.
int64_t ReadFileHandle(std::span<uint8_t> out, int handle);
int FinishFileHandleRead(int handle); // -1 when the read failed

} // namespace ReRuv
