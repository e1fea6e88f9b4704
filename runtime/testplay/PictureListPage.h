// A page over the stopped game on which the author looks at its pictures.
#pragma once

namespace Tarnel {

// Lists only those under the mouse while Shift or the middle button is held. Returns when the author leaves
// the page or the program quits.
void DrawPictureListPage();

} // namespace Tarnel
