// The shapes that a sized picture can be in place of an image: their names and their looks.
#pragma once

#include "runtime/presentation/pictures/PicturePlace.h"

#include <string_view>

namespace Tarnel {

bool ReadShape(Picture& picture, std::string_view name); // false after a report: there is no such shape

// Draws the shape in white: the draw settings' bright colour gives it its colour.
void DrawShape(const Picture& picture, const PictureRectangle& rectangle, int scale);

} // namespace Tarnel
