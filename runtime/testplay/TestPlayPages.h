// Pages over the stopped game on which the author looks at pictures and variables. They return when the
// author leaves them or the program quits.
#pragma once

namespace Tarnel {

void DrawPictureListPage(); // only the pictures under the mouse while Shift or the middle button is held
void DrawVariableListPage();

} // namespace Tarnel
