#include "runtime/presentation/screen/ScreenMask.h"

namespace Tarnel {

void ScreenMask::Fill(int) {}
void ScreenMask::DrawImage(int, int, int, bool, const std::string&) {}
void ScreenMask::Reset() {}
void ScreenMask::Rebuild() {}
void ScreenMask::SetScreenMaskActive(bool) {}

} // namespace Tarnel
