/*
 * Feeds the file to libogg piece by piece until a whole page comes out, and counts the bytes
 * passed so that the file position after each page is known.
 */
#include "library/movie/OggPages.h"

#include <cstdlib>

namespace ReRuv {

bool OggPages::Next(ogg_page& page) {
    constexpr size_t PieceSize = 16384;
    while (true) {
        const long used = ogg_sync_pageseek(&sync, &page); // below 0: skipped bytes outside of pages
        // Skipped bytes come as a negative count but move the position too: 100 skipped and a page
        // of 4000 add 4100.
        nextOffset += std::labs(used);
        if (used > 0) return true;
        if (used < 0) continue;
        auto* room = reinterpret_cast<uint8_t*>(ogg_sync_buffer(&sync, PieceSize));
        const size_t count = room ? file.Read({room, PieceSize}) : 0;
        if (count == 0) return false;
        ogg_sync_wrote(&sync, long(count));
    }
}

void OggPages::Restart(int64_t offset) {
    ogg_sync_reset(&sync);
    file.Seek(offset);
    nextOffset = offset;
}

} // namespace ReRuv
