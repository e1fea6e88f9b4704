// Image filters of pictures. A picture that has some draws a copy of its image that nobody shares.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

// A record is the kind of filter (hue turned, hue set, blur, invert, none, levels) and its values.
void ApplyEffectRecord(Picture& picture, const std::array<int32_t, 5>& record);
void ApplyImageFilters(Picture& picture); // all that it has, on a fresh copy
void ClearEffectImage(Picture& picture);

void DropFilteredImage(Picture& picture);   // shows the shared image again and keeps the filters
void ForgetFilteredImage(Picture& picture); // the same where the copy is another picture's

} // namespace Tarnel
