// The binding to the Live2D core library, which is loaded when the library starts where it is installed.
// Without it, or in software, the Live2D part stays off and nothing else changes. Main thread only.
#pragma once

#include "library/core/HandleTable.h"
#include "library/live2d/Framework.h"

namespace ReRuv {

// 0 also when it runs already. After -1 nothing of it is left.
int Live2D_Start();
int Live2D_End(); // safe without a start

// Each one goes with a change of the screen mode.
struct Live2DModelHandleData : HandleRecord {
    struct { // for a renderer; nothing reads them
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
