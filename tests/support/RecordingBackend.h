// A graphics back end that draws nothing and writes one line for every call, with image names in place of
// handles:
//     DrawStretched chara.png[32,0,64,48] 100,50 132,98 transparent blend=1,128 bright=ff8080
// Settings are only named when they differ from the usual ones. Pixels read as black.
#pragma once

#include "library/graphics/GraphicsBackend.h"

#include <string>
#include <vector>

namespace TestSupport {

class RecordingBackend; // in the .cpp; RecordedGraphics is all that tests need

// Runs the graphics with such a back end from its construction to its end.
class RecordedGraphics {
public:
    explicit RecordedGraphics(ReRuv::IntSize screen = {320, 240});
    ~RecordedGraphics();
    RecordedGraphics(const RecordedGraphics&) = delete;

    int MakeImage(const std::string& name, int width, int height); // a graph without a file
    std::vector<std::string> TakeLines();                          // what was drawn since the last call
    std::string TakeText();                                        // the same, every line ended by "\n"

private:
    RecordingBackend* backend = nullptr;
};

} // namespace TestSupport
