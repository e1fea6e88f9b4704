// Pictures in tests, compared with the ones that are stored beside the tests.
#pragma once

#include "authoring/PictureFiles.h"

#include <string>
#include <string_view>

namespace TestSupport {

using namespace Authoring;

// Compares with tests/pictures/NAME.png. A pixel differs when a channel is off by more than the tolerance; up
// to the given share of all pixels may differ. On a difference both pictures and their difference are saved
// in the temporary folder and the answer says where; it is empty when they match. With RENEW_PICTURES=1 in
// the environment the stored picture is replaced. Look at it before you keep it.
std::string CompareWithStored(const Picture& picture, std::string_view name, int tolerance = 2,
                              double share = 0);

} // namespace TestSupport
