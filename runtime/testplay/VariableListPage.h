// A page over the stopped game on which the author looks at its variables.
#pragma once

namespace Tarnel {

void DrawVariableListPage(); // returns after the last screen of them, or when the program quits

} // namespace Tarnel
