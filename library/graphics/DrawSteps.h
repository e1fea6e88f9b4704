// The steps that every draw begins and ends with.
#pragma once

#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphMovies.h"
#include "library/window/ActiveWait.h"

namespace ReRuv {

// Calls `draw`(back end) inside the mask. The box is what it may touch.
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

// Gives `draw` the record of a graph that may be drawn now. Nothing is drawn into itself.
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
