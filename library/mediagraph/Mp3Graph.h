// Decodes MPEG audio whose format changes within the file, which the sound engine's own decoder refuses. A
// graph decodes the whole file: memory reader, decoder, sample grabber, null renderer.
#pragma once

#include "library/sound/convert/SoundDecoder.h"

namespace ReRuv {

// Runs message steps while it waits. Null when the file isn't MPEG audio or can't be decoded; the log then
// has the graph's reason.
std::unique_ptr<SoundDecoder> SoundConvert_Mp3Graph_Open(FileStream& stream);

// Give this decoder to the sound engine, and take it away again.
int MediaGraph_Initialize();
void MediaGraph_Terminate();

} // namespace ReRuv
