// The images of pictures: out of the shared cache, and copies of their own for pictures with filters.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

// Gives the picture an image cut into cells. False, after a report, when it can't be had; the picture then
// keeps its old one.
bool LoadPictureImage(Picture& picture, int columns, int rows, const std::string& source);
bool ReloadPictureImage(Picture& picture); // the same source again, with its filters

// Filters: the picture draws a copy that is its own until `RemoveImageFilters`.
void AddImageFilter(Picture& picture, const std::array<int32_t, 5>& record);
void ApplyImageFilters(Picture& picture); // all that it has, on a fresh copy
void RemoveImageFilters(Picture& picture);
void ShowUnfilteredImage(Picture& picture); // keeps the filters and the copy, which is another picture's

int MovieVolume(int percent); // of a movie, for the library: with the game's music volume

} // namespace Tarnel
