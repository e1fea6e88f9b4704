/*
 * Gives access to the input devices through one object: the replacement if one is set, otherwise a
 * NoDevices, whose reads fail or come back empty.
 */
#include "platform/InputDevices.h"

namespace Platform {
namespace {

class NoDevices : public InputDevices {
    // Stays empty; it exists because ListPads returns a reference.
    std::vector<PadInfo> pads;

    HeldKeys Keys() override { return {}; }
    MouseState Mouse() override { return {}; }
    void MoveMouse(int, int) override {}
    void ShowCursor(bool) override {}
    void ConfineCursor(int, int) override {}
    const std::vector<PadInfo>& ListPads() override { return pads; }
    bool ReadGamepad(int, GamepadState&) override { return false; }
    bool ReadStick(int, StickState&) override { return false; }
    void StopRumble(int) override {}
    void Close() override {}
};

// Not owned, so it must live as long as it is set. Null brings NoDevices back.
InputDevices* replacement = nullptr;

} // namespace

InputDevices& Devices() {
    static NoDevices devices;
    return replacement ? *replacement : devices;
}

void SetDevices(InputDevices* devices) { replacement = devices; }

} // namespace Platform
