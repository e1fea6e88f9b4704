/*
 * Private anonymous mappings are made and returned; munmap needs the whole rounded span, not the
 * size asked for.
 */
#include "platform/system/Pages.h"

#include <sys/mman.h>
#include <unistd.h>

namespace Platform {

std::span<uint8_t> TakePages(size_t size) {
    const size_t page = size_t(sysconf(_SC_PAGESIZE));
    // With pages of 4096 bytes, 5000 becomes 8192.
    size = (size + page - 1) / page * page;
    void* address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (address == MAP_FAILED) return {};
    return {static_cast<uint8_t*>(address), size};
}

void GiveBackPages(std::span<uint8_t> pages) {
    if (!pages.empty()) munmap(pages.data(), pages.size());
}

} // namespace Platform
