// A graphics card can be lost with all that is on it: its driver is reset, or replaced. The graphics then
// open it anew, and go on in software when that fails. Handles stay; their graphs are empty until the
// callback of `SetGraphicsRestoreCallback` has filled them, or without one get back the pictures that they
// were made from.
#pragma once

namespace ReRuv {

int Graphics_Hardware_CheckDeviceLost(); // every flip asks; restores a lost device, and then gives 1
int Graphics_RestoreDevice();            // lost or not

// The graph is deleted by a loss. The flag becomes 0 now, and 1 when the graph is deleted for any reason.
int SetGraphLostFlag(int graph, int* flag);

// For the areas above, which keep things of their own on the card.
struct DeviceListener {
    void (*lost)() = nullptr;     // before the device goes
    void (*restored)() = nullptr; // when graphs are filled again; another back end may draw now
    void (*ending)() = nullptr;   // the graphics end; every graph is still there
};
// A listener is known by its address, and is heard until the graphics end.
void AddDeviceListener(const DeviceListener& listener);

} // namespace ReRuv
