/*
 * Reads keyboard, mouse, gamepads and joysticks through SDL, and the keys held without focus from
 * the kernel's key numbers. Pads are opened by `ListPads` alone, so it has to run before they can
 * be read; a pad's number is its place in that list and holds until the next `ListPads` or
 * `Close`. `Devices` hands out the replacement when one is set, but button events and `ForgetPads`
 * go to the real devices regardless.
 */
#include "platform/desktop/InputDevices.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/X11Desktop.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace Platform {
namespace {

// Order of the buttons in `GamepadState`; places 10 and 11 are unused.
constexpr SDL_GameControllerButton GamepadButtons[16] = {
    SDL_CONTROLLER_BUTTON_DPAD_UP,
    SDL_CONTROLLER_BUTTON_DPAD_DOWN,
    SDL_CONTROLLER_BUTTON_DPAD_LEFT,
    SDL_CONTROLLER_BUTTON_DPAD_RIGHT,
    SDL_CONTROLLER_BUTTON_START,
    SDL_CONTROLLER_BUTTON_BACK,
    SDL_CONTROLLER_BUTTON_LEFTSTICK,
    SDL_CONTROLLER_BUTTON_RIGHTSTICK,
    SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
    SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
    SDL_CONTROLLER_BUTTON_INVALID,
    SDL_CONTROLLER_BUTTON_INVALID,
    SDL_CONTROLLER_BUTTON_A,
    SDL_CONTROLLER_BUTTON_B,
    SDL_CONTROLLER_BUTTON_X,
    SDL_CONTROLLER_BUTTON_Y,
};

// Hundredths of a degree, clockwise from up, so right is 9000. A centred hat gives -1, because 0
// already means up.
int HatAngle(Uint8 hat) {
    switch (hat) {
    case SDL_HAT_UP: return 0;
    case SDL_HAT_RIGHTUP: return 4500;
    case SDL_HAT_RIGHT: return 9000;
    case SDL_HAT_RIGHTDOWN: return 13500;
    case SDL_HAT_DOWN: return 18000;
    case SDL_HAT_LEFTDOWN: return 22500;
    case SDL_HAT_LEFT: return 27000;
    case SDL_HAT_LEFTUP: return 31500;
    }
    return -1;
}

// The end at which an axis lies, with some room for one that trembles there.
enum AxisEnd { NoEnd, LowEnd, HighEnd, SomeEnd };
AxisEnd EndOf(int axis) {
    constexpr int Near = 24576; // three quarters of the way
    // Exactly 24576 is still no end; 24577 is the high one and -30000 the low one.
    return axis < -Near ? LowEnd : axis > Near ? HighEnd : NoEnd;
}

class SdlDevices : public InputDevices {
public:
    HeldKeys Keys() override {
        HeldKeys held{};
        if (!SDL_WasInit(SDL_INIT_VIDEO)) return held;
        int count = 0;
        const Uint8* state = SDL_GetKeyboardState(&count);
        for (int scancode = 0; scancode < count; ++scancode)
            if (state[scancode]) held[size_t(KeyCodeOfScancode(scancode))] = 1;
        held[Key::None] = 0; // all keys without a code set this one
        return held;
    }

    HeldKeys KeysWithoutFocus() override {
        HeldKeys held{};
        for (const int key : HeldKernelKeys()) held[size_t(KeyCodeOfKernelKey(key))] = 1;
        held[Key::None] = 0;
        return held;
    }

    MouseState Mouse() override {
        MouseState mouse;
        if (!SDL_WasInit(SDL_INIT_VIDEO)) return mouse;
        Uint32 buttons = 0;
        if (IsX11()) // no other desktop tells where the cursor is
            buttons = SDL_GetGlobalMouseState(&mouse.x, &mouse.y);
        else {
            // Here SDL counts from the window's corner, so the window's place is added to get
            // desktop coordinates, as on X11.
            buttons = SDL_GetMouseState(&mouse.x, &mouse.y);
            const WindowPlace place = GetWindowPlace();
            mouse.x += place.left;
            mouse.y += place.top;
        }
        for (int button = SDL_BUTTON_LEFT; button <= SDL_BUTTON_X2; ++button)
            if (buttons & Uint32(SDL_BUTTON(button))) mouse.buttons |= 1 << PlaceOfMouseButton(button);
        return mouse;
    }

    void MoveMouse(int x, int y) override {
        if (!SharedSdlWindow()) return;
        const WindowPlace place = GetWindowPlace();
        // The reverse of `Mouse`: desktop coordinates come in, and SDL wants them relative to the
        // window.
        SDL_WarpMouseInWindow(SharedSdlWindow(), x - place.left, y - place.top);
    }

    void ShowCursor(bool shown) override {
        if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
    }

    void ConfineCursor(int left, int top, int width, int height) override {
        if (!SharedSdlWindow()) return;
        const SDL_Rect area{left, top, width, height};
        // The area is relative to the window. An empty one sets the cursor free again.
        SDL_SetWindowMouseRect(SharedSdlWindow(), width > 0 && height > 0 ? &area : nullptr);
    }

    // Closes and reopens all pads, so the numbers may change, and the list that an earlier call
    // returned changes with them.
    const std::vector<PadInfo>& ListPads() override {
        if (!SDL_WasInit(SDL_INIT_GAMECONTROLLER)) SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        // Closing empties `pads`, so a copy must be made first. Its handles are dead afterwards;
        // only the ids and resting ends may still be used.
        const std::vector<Pad> before = pads;
        ClosePads();
        // The new list already includes these changes.
        SDL_FlushEvents(SDL_JOYDEVICEADDED, SDL_JOYDEVICEREMOVED);
        // Gamepads come before all other sticks, so one that is plugged in later can move the
        // sticks to higher numbers.
        for (const bool gamepads : {true, false})
            for (int device = 0; device < SDL_NumJoysticks(); ++device)
                if ((SDL_IsGameController(device) != 0) == gamepads) OpenPad(device, gamepads);
        // A pad that stayed connected keeps its id. Without its old resting ends, a stick held at
        // an end during this call would be taken for an axis that rests there, and would read as
        // centred.
        for (Pad& pad : pads)
            if (const auto known = std::ranges::find(before, pad.id, &Pad::id); known != before.end())
                pad.restingEnds = known->restingEnds;
        return infos;
    }

    bool ReadGamepad(int pad, GamepadState& state) override {
        // A number out of range finds an empty pad, so the null check covers that as well as a
        // stick without gamepad controls.
        SDL_GameController* controller = Find(pad).controller;
        if (!controller || !SDL_GameControllerGetAttached(controller)) return false;
        SDL_GameControllerUpdate();
        const auto axis = [&](SDL_GameControllerAxis which) {
            return SDL_GameControllerGetAxis(controller, which);
        };
        state = {};
        // The place in the table is the bit: A at place 12 sets 0x1000.
        for (int i = 0; i < 16; ++i)
            if (GamepadButtons[i] != SDL_CONTROLLER_BUTTON_INVALID &&
                SDL_GameControllerGetButton(controller, GamepadButtons[i]))
                state.buttons = uint16_t(state.buttons | 1 << i);
        // SDL's triggers go from 0 to 32767, and 32767 / 128 gives 255, the most that the byte
        // holds.
        state.leftTrigger = uint8_t(std::max(0, axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) / 128));
        state.rightTrigger = uint8_t(std::max(0, axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) / 128));
        state.leftX = axis(SDL_CONTROLLER_AXIS_LEFTX);
        // SDL's vertical axes grow downwards, these upwards. Subtracting from -1 keeps both ends
        // in range: -32768 becomes 32767, where a plain minus would overflow to 32768. The centre
        // becomes -1.
        state.leftY = int16_t(-1 - axis(SDL_CONTROLLER_AXIS_LEFTY));
        state.rightX = axis(SDL_CONTROLLER_AXIS_RIGHTX);
        state.rightY = int16_t(-1 - axis(SDL_CONTROLLER_AXIS_RIGHTY));
        return true;
    }

    bool ReadStick(int pad, StickState& state) override {
        SDL_Joystick* stick = Find(pad).stick;
        if (!stick || !SDL_JoystickGetAttached(stick)) return false;
        SDL_JoystickUpdate();
        state = {};
        // The usual order of a stick's axes: the stick, a second one or a throttle, a rudder, sliders.
        for (int i = 0; i < std::min(SDL_JoystickNumAxes(stick), int(state.axes.size())); ++i) {
            // Moves the range to 0 to 65535. `ReadAxis` needs the pad itself, not the copy from
            // `Find`, since it updates the resting ends; the check above has already shown that
            // the number is valid.
            state.axes[size_t(i)] = ReadAxis(pads[size_t(pad)], i) + 32768;
            // A centred axis gives 32768 at first and is reported as 32767.
            if (state.axes[size_t(i)] == 32768) state.axes[size_t(i)] = 32767;
            state.hasAxis[size_t(i)] = true;
        }
        for (int i = 0; i < std::min(SDL_JoystickNumHats(stick), 4); ++i)
            state.hats[size_t(i)] = HatAngle(SDL_JoystickGetHat(stick, i));
        for (int i = 0; i < std::min(SDL_JoystickNumButtons(stick), 32); ++i)
            if (SDL_JoystickGetButton(stick, i)) state.buttons |= 1u << i;
        return true;
    }

    void StopRumble(int pad) override {
        const Pad& found = Find(pad);
        // A new rumble takes the place of the running one, so one without strength ends it.
        if (found.controller)
            SDL_GameControllerRumble(found.controller, 0, 0, 0);
        else if (found.stick)
            SDL_JoystickRumble(found.stick, 0, 0, 0);
    }

    void Close() override {
        // The handles have to be closed while SDL's subsystem still runs. `ListPads` starts it
        // again when needed.
        ClosePads();
        if (SDL_WasInit(SDL_INIT_GAMECONTROLLER)) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }

    std::optional<PadButton> ButtonOf(const SDL_Event& event) const {
        for (int index = 0; index < int(pads.size()); ++index) {
            const Pad& pad = pads[size_t(index)];
            // SDL also sends joystick events for gamepads, under the same id. These are passed
            // over because a gamepad has no `stick` here, so one press isn't reported with two
            // different numbers.
            if (event.type == SDL_JOYBUTTONDOWN && pad.stick && event.jbutton.which == pad.id)
                return PadButton{index, event.jbutton.button};
            if (event.type != SDL_CONTROLLERBUTTONDOWN || event.cbutton.which != pad.id) continue;
            const auto place = std::ranges::find(GamepadButtons, event.cbutton.button);
            // Buttons that aren't in the table, such as the guide button, give nothing.
            if (place != std::end(GamepadButtons)) return PadButton{index, int(place - GamepadButtons)};
        }
        return std::nullopt;
    }

private:
    // Copies share the handles, and only `ClosePads` closes them. An opened pad has either a
    // controller or a stick, not both.
    struct Pad {
        SDL_GameController* controller = nullptr;
        SDL_Joystick* stick = nullptr;
        SDL_JoystickID id = -1;
        std::array<AxisEnd, 8> restingEnds{}; // where an axis has been since the pad was found
    };
    std::vector<Pad> pads;
    std::vector<PadInfo> infos; // in the order of `pads`

    void OpenPad(int device, bool gamepad) {
        Pad pad{.id = SDL_JoystickGetDeviceInstanceID(device)};
        if (gamepad)
            pad.controller = SDL_GameControllerOpen(device);
        else
            pad.stick = SDL_JoystickOpen(device);
        // A device that can't be opened enters neither list, which keeps the places in `pads` and
        // `infos` equal.
        if (!pad.controller && !pad.stick) return;
        // The first look tells which end it is: until a device reports, the kernel has 0 for each of its
        // axes.
        for (int i = 0; pad.stick && i < std::min(SDL_JoystickNumAxes(pad.stick), 8); ++i)
            if (EndOf(SDL_JoystickGetAxis(pad.stick, i)) != NoEnd) pad.restingEnds[size_t(i)] = SomeEnd;
        const char* name = SDL_JoystickNameForIndex(device);
        const int buttons = gamepad ? int(std::size(GamepadButtons)) : SDL_JoystickNumButtons(pad.stick);
        const SDL_JoystickGUID guid = SDL_JoystickGetDeviceGUID(device);
        pads.push_back(pad);
        infos.push_back({name ? name : "", gamepad, buttons, std::to_array(guid.data), pad.id});
    }

    // Pedals rest at an end, and so do the axes of keyboards that Linux takes for pads.
    static int ReadAxis(Pad& pad, int axis) {
        const int value = SDL_JoystickGetAxis(pad.stick, axis);
        AxisEnd& resting = pad.restingEnds[size_t(axis)];
        // An axis marked `SomeEnd` that first reads 32767 gets `HighEnd` and gives 0 for as long
        // as it stays there. Once it reads 10000, it becomes `NoEnd` for good, and from then on
        // its true value counts, even back at the end.
        if (resting != EndOf(value)) resting = resting == SomeEnd ? EndOf(value) : NoEnd;
        return resting == NoEnd ? value : 0;
    }

    void ClosePads() {
        for (const Pad& pad : pads) {
            if (pad.controller) SDL_GameControllerClose(pad.controller);
            if (pad.stick) SDL_JoystickClose(pad.stick);
        }
        pads.clear();
        infos.clear();
    }

    Pad Find(int pad) const { return pad >= 0 && size_t(pad) < pads.size() ? pads[size_t(pad)] : Pad(); }
};

// Not owned: it must live until another one or null is set.
InputDevices* replacement = nullptr;

SdlDevices& RealDevices() {
    static SdlDevices devices;
    return devices;
}

} // namespace

int PlaceOfMouseButton(int button) {
    // SDL counts left, middle, right from 1, but here right comes before middle: 1, 3, 2 become 0,
    // 1, 2. The extra buttons 4 and 5 become 3 and 4.
    return button == SDL_BUTTON_RIGHT ? 1 : button == SDL_BUTTON_MIDDLE ? 2 : button - 1;
}

std::optional<PadButton> PressedPadButton(const SDL_Event& event) { return RealDevices().ButtonOf(event); }

void ForgetPads() { RealDevices().Close(); }

InputDevices& Devices() { return replacement ? *replacement : RealDevices(); }

void SetDevices(InputDevices* devices) { replacement = devices; }

} // namespace Platform
