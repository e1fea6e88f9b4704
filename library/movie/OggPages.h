// Reads the pages of an Ogg file. Damaged data is skipped.
#pragma once

#include "library/files/FileStream.h"

#include <ogg/ogg.h>

namespace ReRuv {

class OggPages {
public:
    explicit OggPages(FileStream& stream) : file(stream) {
        ogg_sync_init(&sync);
        Restart(0);
    }
    ~OggPages() { ogg_sync_clear(&sync); }
    OggPages(const OggPages&) = delete;

    bool Next(ogg_page& page);                    // valid until the next call; false at the end
    int64_t Offset() const { return nextOffset; } // file position after the last page
    void Restart(int64_t offset);

private:
    FileStream& file;
    ogg_sync_state sync;
    int64_t nextOffset = 0;
};

} // namespace ReRuv
