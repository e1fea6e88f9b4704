// Loop points in a text file beside a sound: "music.ogg" has "music_loop.txt" with a line LOOPSTART=1000 and
// one LOOPEND=5000 or LOOPLENGTH=4000, in samples.
#pragma once

#include "library/sound/WaveFormat.h"

#include <span>
#include <string>
#include <string_view>

namespace ReRuv {

std::string LoopFilePath(std::string_view soundPath);
LoopArea ParseLoopFile(std::string_view text);        // not set when the text has another form
LoopArea ReadLoopFile(std::span<const uint8_t> file); // in UTF-16, UTF-8 or Shift-JIS

} // namespace ReRuv
