// Records everything that is heard into a WAVE file: 16-bit stereo at the rate of the output, 4 GiB at most.
#pragma once

#include <string_view>

namespace ReRuv {

int StartSoundCaptureFile(std::string_view path); // -1 also while another capture runs
int FinishSoundCaptureFile();                     // -1 when there is none, or when it could not be written

void WriteSoundCapture(); // writes the samples collected so far; the device's thread never waits for the disk

} // namespace ReRuv
