#include "platform/desktop/Dialogs.h"

#include <SDL.h>
#include <cstdio>
#include <cstdlib>

namespace Platform {
namespace {

DialogHandler testHandler;

struct Button {
    DialogAnswer answer;
    const char* text;
};
constexpr Button Buttons[][2] = {{{DialogAnswer::Ok, "OK"}, {}},
                                 {{DialogAnswer::Ok, "OK"}, {DialogAnswer::Cancel, "Cancel"}},
                                 {{DialogAnswer::Yes, "Yes"}, {DialogAnswer::No, "No"}}};

} // namespace

bool HasDisplay() {
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    if (driver && (std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy"))
        return false;
    const char *x11 = std::getenv("DISPLAY"), *wayland = std::getenv("WAYLAND_DISPLAY");
    return (x11 && *x11) || (wayland && *wayland);
}

DialogAnswer ShowMessage(DialogKind kind, std::string_view caption, std::string_view text) {
    const std::string title(caption), message(text);
    if (testHandler) return testHandler(kind, title, message);
    const auto& buttons = Buttons[int(kind)];
    if (HasDisplay()) {
        SDL_MessageBoxButtonData shown[2];
        int count = 0;
        for (const Button& button : buttons)
            if (button.text) shown[count++] = {0, int(button.answer), button.text};
        shown[0].flags = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
        shown[count - 1].flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
        const SDL_MessageBoxData data{SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT,
                                      nullptr,
                                      title.c_str(),
                                      message.c_str(),
                                      count,
                                      shown,
                                      nullptr};
        int answer = -1;
        if (SDL_ShowMessageBox(&data, &answer) == 0)
            return answer >= 0 ? DialogAnswer(answer) : buttons[count - 1].answer;
    }
    std::fprintf(stderr, "[%s] %s\n", title.c_str(), message.c_str());
    return buttons[0].answer;
}

void SetDialogHandler(DialogHandler handler) { testHandler = std::move(handler); }

} // namespace Platform
