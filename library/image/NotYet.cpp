// Neutral answers until the real bodies lie beside this file.
#include "library/image/GraphFilter.h"
#include "library/image/ImageDrawing.h"

namespace ReRuv {

int StartBaseImageManager() { return 0; }
int EndBaseImageManager() { return 0; }
int GraphFilterDispatch(const GraphFilterRun&) { return -1; }
int ApplyGraphFilterList(int, int, GraphFilterType, std::span<const double>) { return -1; }

} // namespace ReRuv
