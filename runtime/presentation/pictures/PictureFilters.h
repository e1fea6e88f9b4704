// Image filters of pictures. A picture with filters draws its own copy of the image.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

// A record is the kind of filter (hue turned, hue set, blur, invert, none, levels) and its values.
void ApplyEffectRecord(Picture& picture, const std::array<int32_t, 5>& record);
void ApplyImageFilters(Picture& picture); // runs all filters of the picture on a fresh copy
void ClearEffectImage(Picture& picture);

void DropFilteredImage(Picture& picture);   // shows the shared image again and keeps the filters
void ForgetFilteredImage(Picture& picture); // the same for a copy, which doesn't own the filtered graph

} // namespace Tarnel
