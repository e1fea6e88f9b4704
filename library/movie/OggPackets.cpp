/*
 * Turns the pages of an Ogg file into the packets of one chosen stream: pages go into libogg's
 * stream state, which refuses those with another serial number.
 */
#include "library/movie/OggPackets.h"

namespace ReRuv {

OggPackets::OggPackets(std::unique_ptr<FileStream> given) : file(std::move(given)), pages(*file) {}

OggPackets::~OggPackets() { ogg_stream_clear(&stream); }

bool OggPackets::ChooseStream(const std::function<bool(ogg_packet&)>& accepts) {
    ogg_page page;
    // Ogg puts the first pages of all streams ahead of other pages, so the first page of another
    // kind ends the search.
    while (pages.Next(page) && ogg_page_bos(&page)) {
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
        if (!pages.Next(page)) return false;
        const bool isOurs = ogg_stream_pagein(&stream, &page) == 0;
        // The offset is the page's end less its header and body. A page that continues a packet
        // leaves it alone, so a packet that opens one page and runs into the next keeps its
        // offset.
        if (isOurs && !ogg_page_continued(&page))
            restartOffset = pages.Offset() - page.header_len - page.body_len;
    }
}

void OggPackets::Restart(int64_t offset) {
    ogg_stream_reset(&stream);
    pages.Restart(offset);
}

} // namespace ReRuv
