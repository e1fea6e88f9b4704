// The device and the thread that keeps streams fed.
#pragma once

namespace ReRuv {

bool HasSoundDevice();
void ProcessStreamSounds(); // feeds every playing stream; the thread does it all the time

} // namespace ReRuv
