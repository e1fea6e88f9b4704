// Gives pictures their images out of the shared cache.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

constexpr int PictureCellLimit = 10000; // a picture has fewer cells

// The file or capture as a graph; -1 after a report when it can't be had. Captures belong to the screen.
int LoadPictureGraph(const std::string& source);

// Gives the picture an image cut into cells. False, after a report, when the image can't be loaded; the
// picture then keeps its old one.
bool LoadPictureImage(Picture& picture, CellGrid grid, const std::string& source);
bool ReloadPictureImage(Picture& picture); // the same source again, with its filters; a movie goes on

void StartMovie(Picture& picture); // from its beginning at the next update, if the picture shows one

// The cells that the picture's image is cut into; a window image has nine.
CellGrid CellsOf(const Picture& picture);

} // namespace Tarnel
