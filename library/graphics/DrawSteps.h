// The steps that every draw begins and ends with.
#pragma once

#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphMovies.h"
#include "library/window/ActiveWait.h"

namespace ReRuv {

// Calls `draw`(back end) with the mask applied. `box` must hold every pixel that the draw can touch.
template <class Draw>
int DrawInside(const IntRect& box, const Draw& draw) {
    FrontEnd& front = Front();
    front.state.drawnSincePresent = true;
    const bool masked = front.mask.on;
    if (masked) BeginMaskedDraw(box.left, box.top, box.right, box.bottom);
    draw(*front.backend);
    if (masked) EndMaskedDraw();
    return 0;
}

// Calls `draw` with the record of a graph. -1 when the graph is gone or is itself the draw target.
template <class Draw>
int WithDrawableGraph(int handle, const Draw& draw) {
    WaitUntilActive();
    if (!Front().backend) return 0;
    const GraphRecord* graph = FindGraph(handle);
    if (!graph || graph->image.get() == TargetImage()) return -1;
    if (graph->image->movie) UpdateGraphMovie(handle);
    return draw(*graph);
}

} // namespace ReRuv
