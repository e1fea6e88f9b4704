// What the files of the front end share. Everybody else uses the calls of the other headers.
#pragma once

#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"

#include <memory>

namespace ReRuv {

struct FrontEnd {
    GraphicsState state;
    DrawSettings settings;
    MaskPlaneState mask;
    Surface target;                           // what `settings.target` stands for
    std::unique_ptr<GraphicsBackend> backend; // null unless the graphics run; outlives every graph
    HandleTable<GraphRecord> graphs;

    int ChangeSettings(unsigned groups) {
        if (backend) backend->SettingsChanged(groups);
        return 0;
    }
};

FrontEnd& Front();

// The image behind the draw target; null for the screen.
inline GraphOriginalImage* TargetImage() { return Front().target.image; }

// An image with pixels of 0, or null; and a graph that shows a whole image, -1 without one.
std::shared_ptr<GraphOriginalImage> MakeImage(const GraphSetupParams& setup, IntSize size, std::string name);
int AddGraph(std::shared_ptr<GraphOriginalImage> image);

// Ends a masked draw that is still open; called before what it saved goes out of date.
void FinishMaskedDraw();

} // namespace ReRuv
