// An OpenGL 3.3 core context with the window that it draws into.
#pragma once

#include "platform/gpu/RenderDevice.h"

struct SDL_Window;

namespace Platform::Gl {

class Context {
public:
    static std::shared_ptr<Context> Open(const DeviceWish& wish); // null after a report to `wish`
    explicit Context(const DeviceWish& wish) : wish(wish) {}
    ~Context();
    Context(const Context&) = delete;

    void MakeCurrent() const; // the debug window may have had a context of its own in between
    bool IsLost();

    bool IsSeen() const;          // in the main window, on a desktop with a display
    PixelRect WindowArea() const; // shows the window when it is still hidden
    void Swap(bool waitForBlank);

    void Report(std::string_view text) const;

    const DeviceWish wish;

private:
    bool Create();
    void AwaitEndOfReset() const;

    SDL_Window* window = nullptr;
    bool ownsWindow = false; // no main window was there: a hidden one of our own
    void* context = nullptr;
    bool tellsOfLoss = false, lost = false;
    int swapInterval = -1;
};

} // namespace Platform::Gl
