// Lets one thread at a time start, end or step the library. Threads enter in the order in which they came;
// the owner may enter again and leaves as often.
#pragma once

namespace ReRuv {

void EnterLibraryLock();
void LeaveLibraryLock();
int CountLibraryLockWaiters();

struct LibraryLock {
    LibraryLock() { EnterLibraryLock(); }
    ~LibraryLock() { LeaveLibraryLock(); }
    LibraryLock(const LibraryLock&) = delete;
};

} // namespace ReRuv
