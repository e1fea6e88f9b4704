// The binding to the Live2D core library, which is loaded at the start if it is installed. Without it, or
// with the software renderer, the Live2D part stays off and everything else works as usual. Main thread only.
#pragma once

#include "library/core/HandleTable.h"
#include "library/live2d/Framework.h"

namespace ReRuv {

// Returns 0 also when the part already runs. After a failure (-1), nothing is left open.
int Live2D_Start();
int Live2D_End(); // safe without a start

// A change of the screen mode deletes all of these.
struct Live2DModelHandleData : HandleRecord {
    struct { // for a renderer; unused so far
        int first = 0, second = 0;
        float firstRate = 1, secondRate = 1;
        int third = 0, index = -1;
    } reserved;
    std::unique_ptr<Live2DObject> model;
};
HandleTable<Live2DModelHandleData>& Live2DModels(); // registered while the part runs
int DeleteAllLive2DModelHandles();

Live2DIdTable* Live2DIds(); // null while the part is off

} // namespace ReRuv
