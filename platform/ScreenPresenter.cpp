#include "platform/ScreenPresenter.h"

namespace Platform {

bool PresentPicture(const PresentedPicture&, const PresentedArea&, bool, bool) { return false; }

} // namespace Platform
