/*
 * Pumps the window messages, lets the pump step the areas, and sets the end flag when it answers
 * anything but 0.
 */
#include "library/start/MessageStep.h"

#include "library/core/LibraryState.h"
#include "library/start/LibraryAreas.h"
#include "library/window/MessagePump.h"

namespace ReRuv {

int RunMessageStep() {
    const int result = PumpMessages([](bool waiting) { StepAreas(LibraryAreas(), waiting); });
    if (result != 0) SetLibraryEndFlag();
    return result;
}

} // namespace ReRuv
