// The areas of the library in the order in which they start, with what each does in a message step. They end
// in reverse order. If one fails to start, the areas started before it are ended. To add an area, add its row
// to the table in the .cpp.
#pragma once

#include <span>

namespace ReRuv {

struct LibraryArea {
    const char* name;
    int (*start)() = nullptr; // -1 fails the start of the library
    void (*end)() = nullptr;
    void (*step)() = nullptr;       // once in each message step, in the order of the table
    bool stepsWhileWaiting = false; // also while an inactive window holds the program back
};

std::span<const LibraryArea> LibraryAreas();

int StartAreas(std::span<const LibraryArea> areas); // 0, or -1 with everything ended again
void EndAreas(std::span<const LibraryArea> areas);
void StepAreas(std::span<const LibraryArea> areas, bool waiting = false);

} // namespace ReRuv
