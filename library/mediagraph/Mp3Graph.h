// MPEG audio that the sound engine's own decoder refuses, because its format changes on the way, is decoded
// whole by a graph: memory reader, decoder, sample grabber, null renderer.
#pragma once

#include "library/sound/convert/SoundDecoder.h"

namespace ReRuv {

// Runs message steps while it waits. Null, with the reason in the log, for all that is not MPEG audio.
std::unique_ptr<SoundDecoder> SoundConvert_Mp3Graph_Open(FileStream& stream);

// Hand it to the sound engine, and take it back.
int MediaGraph_Initialize();
void MediaGraph_Terminate();

} // namespace ReRuv
