#include "platform/desktop/InputDevices.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace Platform {
namespace {

struct KeyPair {
    SDL_Scancode scancode;
    uint8_t code;
};

constexpr KeyPair KeyCodes[] = {
    {SDL_SCANCODE_ESCAPE, 1},
    {SDL_SCANCODE_1, 2},
    {SDL_SCANCODE_2, 3},
    {SDL_SCANCODE_3, 4},
    {SDL_SCANCODE_4, 5},
    {SDL_SCANCODE_5, 6},
    {SDL_SCANCODE_6, 7},
    {SDL_SCANCODE_7, 8},
    {SDL_SCANCODE_8, 9},
    {SDL_SCANCODE_9, 10},
    {SDL_SCANCODE_0, 11},
    {SDL_SCANCODE_MINUS, 12},
    {SDL_SCANCODE_EQUALS, 13},
    {SDL_SCANCODE_BACKSPACE, 14},
    {SDL_SCANCODE_TAB, 15},
    {SDL_SCANCODE_Q, 16},
    {SDL_SCANCODE_W, 17},
    {SDL_SCANCODE_E, 18},
    {SDL_SCANCODE_R, 19},
    {SDL_SCANCODE_T, 20},
    {SDL_SCANCODE_Y, 21},
    {SDL_SCANCODE_U, 22},
    {SDL_SCANCODE_I, 23},
    {SDL_SCANCODE_O, 24},
    {SDL_SCANCODE_P, 25},
    {SDL_SCANCODE_LEFTBRACKET, 26},
    {SDL_SCANCODE_RIGHTBRACKET, 27},
    {SDL_SCANCODE_RETURN, 28},
    {SDL_SCANCODE_LCTRL, 29},
    {SDL_SCANCODE_A, 30},
    {SDL_SCANCODE_S, 31},
    {SDL_SCANCODE_D, 32},
    {SDL_SCANCODE_F, 33},
    {SDL_SCANCODE_G, 34},
    {SDL_SCANCODE_H, 35},
    {SDL_SCANCODE_J, 36},
    {SDL_SCANCODE_K, 37},
    {SDL_SCANCODE_L, 38},
    {SDL_SCANCODE_SEMICOLON, 39},
    {SDL_SCANCODE_APOSTROPHE, 40},
    {SDL_SCANCODE_GRAVE, 41},
    {SDL_SCANCODE_LSHIFT, 42},
    {SDL_SCANCODE_BACKSLASH, 43},
    {SDL_SCANCODE_NONUSHASH, 43},
    {SDL_SCANCODE_Z, 44},
    {SDL_SCANCODE_X, 45},
    {SDL_SCANCODE_C, 46},
    {SDL_SCANCODE_V, 47},
    {SDL_SCANCODE_B, 48},
    {SDL_SCANCODE_N, 49},
    {SDL_SCANCODE_M, 50},
    {SDL_SCANCODE_COMMA, 51},
    {SDL_SCANCODE_PERIOD, 52},
    {SDL_SCANCODE_SLASH, 53},
    {SDL_SCANCODE_RSHIFT, 54},
    {SDL_SCANCODE_KP_MULTIPLY, 55},
    {SDL_SCANCODE_LALT, 56},
    {SDL_SCANCODE_SPACE, 57},
    {SDL_SCANCODE_CAPSLOCK, 58},
    {SDL_SCANCODE_F1, 59},
    {SDL_SCANCODE_F2, 60},
    {SDL_SCANCODE_F3, 61},
    {SDL_SCANCODE_F4, 62},
    {SDL_SCANCODE_F5, 63},
    {SDL_SCANCODE_F6, 64},
    {SDL_SCANCODE_F7, 65},
    {SDL_SCANCODE_F8, 66},
    {SDL_SCANCODE_F9, 67},
    {SDL_SCANCODE_F10, 68},
    {SDL_SCANCODE_NUMLOCKCLEAR, 69},
    {SDL_SCANCODE_SCROLLLOCK, 70},
    {SDL_SCANCODE_KP_7, 71},
    {SDL_SCANCODE_KP_8, 72},
    {SDL_SCANCODE_KP_9, 73},
    {SDL_SCANCODE_KP_MINUS, 74},
    {SDL_SCANCODE_KP_4, 75},
    {SDL_SCANCODE_KP_5, 76},
    {SDL_SCANCODE_KP_6, 77},
    {SDL_SCANCODE_KP_PLUS, 78},
    {SDL_SCANCODE_KP_1, 79},
    {SDL_SCANCODE_KP_2, 80},
    {SDL_SCANCODE_KP_3, 81},
    {SDL_SCANCODE_KP_0, 82},
    {SDL_SCANCODE_KP_PERIOD, 83},
    {SDL_SCANCODE_NONUSBACKSLASH, 86},
    {SDL_SCANCODE_F11, 87},
    {SDL_SCANCODE_F12, 88},
    {SDL_SCANCODE_F13, 100},
    {SDL_SCANCODE_F14, 101},
    {SDL_SCANCODE_F15, 102},
    {SDL_SCANCODE_INTERNATIONAL2, 112},
    {SDL_SCANCODE_INTERNATIONAL1, 115},
    {SDL_SCANCODE_INTERNATIONAL4, 121},
    {SDL_SCANCODE_INTERNATIONAL5, 123},
    {SDL_SCANCODE_INTERNATIONAL3, 125},
    {SDL_SCANCODE_KP_EQUALS, 141},
    {SDL_SCANCODE_LANG5, 148},
    {SDL_SCANCODE_KP_ENTER, 156},
    {SDL_SCANCODE_RCTRL, 157},
    {SDL_SCANCODE_KP_COMMA, 179},
    {SDL_SCANCODE_KP_DIVIDE, 181},
    {SDL_SCANCODE_PRINTSCREEN, 183},
    {SDL_SCANCODE_SYSREQ, 183},
    {SDL_SCANCODE_RALT, 184},
    {SDL_SCANCODE_PAUSE, 197},
    {SDL_SCANCODE_HOME, 199},
    {SDL_SCANCODE_UP, 200},
    {SDL_SCANCODE_PAGEUP, 201},
    {SDL_SCANCODE_LEFT, 203},
    {SDL_SCANCODE_RIGHT, 205},
    {SDL_SCANCODE_END, 207},
    {SDL_SCANCODE_DOWN, 208},
    {SDL_SCANCODE_PAGEDOWN, 209},
    {SDL_SCANCODE_INSERT, 210},
    {SDL_SCANCODE_DELETE, 211},
    {SDL_SCANCODE_LGUI, 219},
    {SDL_SCANCODE_RGUI, 220},
    {SDL_SCANCODE_APPLICATION, 221},
};

// Japanese keyboards have other keys at these places, with codes of their own.
constexpr KeyPair JapaneseKeyCodes[] = {
    {SDL_SCANCODE_GRAVE, 148},      {SDL_SCANCODE_EQUALS, 144},      {SDL_SCANCODE_LEFTBRACKET, 145},
    {SDL_SCANCODE_APOSTROPHE, 146}, {SDL_SCANCODE_RIGHTBRACKET, 26}, {SDL_SCANCODE_BACKSLASH, 27},
    {SDL_SCANCODE_NONUSHASH, 27},
};

bool IsJapaneseKeyboard() {
    return SDL_GetKeyFromScancode(SDL_SCANCODE_EQUALS) == '^' &&
           SDL_GetKeyFromScancode(SDL_SCANCODE_LEFTBRACKET) == '@';
}

// Only X11 tells where the cursor is on the desktop.
bool KnowsDesktopPositions() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && SDL_strcmp(driver, "x11") == 0;
}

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

class SdlDevices : public InputDevices {
public:
    HeldKeys Keys() override {
        HeldKeys held{};
        if (!SDL_WasInit(SDL_INIT_VIDEO)) return held;
        int count = 0;
        const Uint8* state = SDL_GetKeyboardState(&count);
        for (int scancode = 0; scancode < count; ++scancode)
            if (state[scancode]) held[size_t(KeyCodeOfScancode(scancode))] = 1;
        held[0] = 0; // where keys without a code went
        return held;
    }

    MouseState Mouse() override {
        MouseState mouse;
        if (!SDL_WasInit(SDL_INIT_VIDEO)) return mouse;
        Uint32 buttons = 0;
        if (KnowsDesktopPositions())
            buttons = SDL_GetGlobalMouseState(&mouse.x, &mouse.y);
        else {
            buttons = SDL_GetMouseState(&mouse.x, &mouse.y);
            const WindowPlace place = GetWindowPlace();
            mouse.x += place.left;
            mouse.y += place.top;
        }
        constexpr int Buttons[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE, SDL_BUTTON_X1,
                                   SDL_BUTTON_X2};
        for (int i = 0; i < 5; ++i)
            if (buttons & Uint32(SDL_BUTTON(Buttons[i]))) mouse.buttons |= 1 << i;
        return mouse;
    }

    void MoveMouse(int x, int y) override {
        if (!SharedSdlWindow()) return;
        const WindowPlace place = GetWindowPlace();
        SDL_WarpMouseInWindow(SharedSdlWindow(), x - place.left, y - place.top);
    }

    void ShowCursor(bool shown) override {
        if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
    }

    void ConfineCursor(int width, int height) override {
        if (!SharedSdlWindow()) return;
        const SDL_Rect area{0, 0, width, height};
        SDL_SetWindowMouseRect(SharedSdlWindow(), width > 0 && height > 0 ? &area : nullptr);
    }

    const std::vector<PadInfo>& ListPads() override {
        if (!SDL_WasInit(SDL_INIT_GAMECONTROLLER)) SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        ClosePads();
        for (const bool gamepads : {true, false})
            for (int device = 0; device < SDL_NumJoysticks(); ++device)
                if ((SDL_IsGameController(device) != 0) == gamepads) OpenPad(device, gamepads);
        return infos;
    }

    bool ReadGamepad(int pad, GamepadState& state) override {
        SDL_GameController* controller = Find(pad).controller;
        if (!controller || !SDL_GameControllerGetAttached(controller)) return false;
        SDL_GameControllerUpdate();
        const auto axis = [&](SDL_GameControllerAxis which) {
            return SDL_GameControllerGetAxis(controller, which);
        };
        state = {};
        for (int i = 0; i < 16; ++i)
            if (GamepadButtons[i] != SDL_CONTROLLER_BUTTON_INVALID &&
                SDL_GameControllerGetButton(controller, GamepadButtons[i]))
                state.buttons = uint16_t(state.buttons | 1 << i);
        state.leftTrigger = uint8_t(std::max(0, axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) / 128));
        state.rightTrigger = uint8_t(std::max(0, axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) / 128));
        state.leftX = axis(SDL_CONTROLLER_AXIS_LEFTX);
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
        // The usual order of a stick's axes: the stick, a second one or a throttle, a rudder.
        for (int i = 0; i < std::min(SDL_JoystickNumAxes(stick), 6); ++i) {
            state.axes[size_t(i)] = SDL_JoystickGetAxis(stick, i) + 32768;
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
        if (found.controller)
            SDL_GameControllerRumble(found.controller, 0, 0, 0);
        else if (found.stick)
            SDL_JoystickRumble(found.stick, 0, 0, 0);
    }

    void Close() override {
        ClosePads();
        if (SDL_WasInit(SDL_INIT_GAMECONTROLLER)) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }

private:
    struct Pad {
        SDL_GameController* controller = nullptr;
        SDL_Joystick* stick = nullptr;
    };
    std::vector<Pad> pads;
    std::vector<PadInfo> infos; // beside `pads`

    void OpenPad(int device, bool gamepad) {
        Pad pad;
        if (gamepad)
            pad.controller = SDL_GameControllerOpen(device);
        else
            pad.stick = SDL_JoystickOpen(device);
        if (!pad.controller && !pad.stick) return;
        const char* name = SDL_JoystickNameForIndex(device);
        pads.push_back(pad);
        infos.push_back({name ? name : "", gamepad, gamepad ? 16 : SDL_JoystickNumButtons(pad.stick)});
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

InputDevices* replacement = nullptr;

SdlDevices& RealDevices() {
    static SdlDevices devices;
    return devices;
}

} // namespace

int KeyCodeOfScancode(int scancode) {
    static const auto usual = [] {
        std::array<uint8_t, SDL_NUM_SCANCODES> codes{};
        for (const KeyPair& key : KeyCodes) codes[key.scancode] = key.code;
        return codes;
    }();
    if (scancode < 0 || scancode >= SDL_NUM_SCANCODES) return 0;
    for (const KeyPair& key : JapaneseKeyCodes)
        if (key.scancode == scancode && IsJapaneseKeyboard()) return key.code;
    return usual[size_t(scancode)];
}

void ForgetPads() { RealDevices().Close(); }

InputDevices& Devices() { return replacement ? *replacement : RealDevices(); }

void SetDevices(InputDevices* devices) { replacement = devices; }

} // namespace Platform
