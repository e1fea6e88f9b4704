#include "library/movie/OggPackets.h"

#include <cstdlib>

namespace ReRuv {

OggPackets::OggPackets(std::unique_ptr<FileStream> given) : file(std::move(given)) {
    ogg_sync_init(&sync);
    file->Seek(0);
}

OggPackets::~OggPackets() {
    ogg_stream_clear(&stream);
    ogg_sync_clear(&sync);
}

bool OggPackets::NextPage(ogg_page& page) {
    constexpr size_t PieceSize = 16384;
    while (true) {
        const long used = ogg_sync_pageseek(&sync, &page); // below 0: bytes that are no page
        nextOffset += std::labs(used);
        if (used > 0) return true;
        if (used < 0) continue;
        auto* room = reinterpret_cast<uint8_t*>(ogg_sync_buffer(&sync, PieceSize));
        const size_t count = room ? file->Read({room, PieceSize}) : 0;
        if (count == 0) return false;
        ogg_sync_wrote(&sync, long(count));
    }
}

bool OggPackets::ChooseStream(const std::function<bool(ogg_packet&)>& accepts) {
    ogg_page page;
    while (NextPage(page) && ogg_page_bos(&page)) {
        ogg_stream_clear(&stream);
        ogg_stream_init(&stream, ogg_page_serialno(&page));
        ogg_stream_pagein(&stream, &page);
        ogg_packet packet;
        if (ogg_stream_packetout(&stream, &packet) == 1 && accepts(packet)) return true;
    }
    return false;
}

bool OggPackets::Next(ogg_packet& packet) {
    restartOffset.reset();
    while (true) {
        const int result = ogg_stream_packetout(&stream, &packet); // below 0: a page is missing
        if (result > 0) return true;
        if (result < 0) continue;
        ogg_page page;
        if (!NextPage(page)) return false;
        const bool isOurs = ogg_stream_pagein(&stream, &page) == 0;
        if (isOurs && !ogg_page_continued(&page))
            restartOffset = nextOffset - page.header_len - page.body_len;
    }
}

void OggPackets::Restart(int64_t offset) {
    ogg_sync_reset(&sync);
    ogg_stream_reset(&stream);
    file->Seek(offset);
    nextOffset = offset;
}

} // namespace ReRuv
