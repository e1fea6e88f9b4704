// A graphics card can be lost with all its contents, for example when its driver is reset or replaced. The
// graphics then open it again, or go on in software when that fails. Handles stay valid. The callback of
// `SetGraphicsRestoreCallback` fills their graphs again; without a callback, graphs get back the pictures
// that they were made from.
#pragma once

namespace ReRuv {

int Graphics_Hardware_CheckDeviceLost(); // called by every flip; gives 1 after restoring a lost device
int Graphics_RestoreDevice();            // opens the device again, whether it is lost or not

// Has the graph deleted when the device is lost. The flag becomes 0 now, and 1 when the graph is deleted for
// any reason.
int SetGraphLostFlag(int graph, int* flag);

// Callbacks for areas above the graphics that keep graphs or other objects on the card.
struct DeviceListener {
    void (*lost)() = nullptr;     // before the device is closed
    void (*restored)() = nullptr; // after the graphs were filled again, perhaps on another back end
    void (*ending)() = nullptr;   // before the graphics end, while all graphs still exist
};
// A listener is identified by its address, and is called until the graphics end.
void AddDeviceListener(const DeviceListener& listener);

} // namespace ReRuv
