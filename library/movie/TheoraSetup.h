// Whether libtheora may see a packet. Some of its versions crash when the setup header of a film ends in a
// damaged Huffman tree: they free the trees before it twice.
#pragma once

#include <ogg/ogg.h>

namespace ReRuv {

// True for every packet but such a header.
bool IsSaneTheoraHeader(const ogg_packet& packet);

} // namespace ReRuv
