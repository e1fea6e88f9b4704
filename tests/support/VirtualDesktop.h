// A private X11 desktop with a window manager, for tests that need a real window and real events. While it
// lives, this process and those that it starts open their windows there; make it before the library starts,
// and let it end after the library. Each has a display number of its own, so many can run at once.
//
//     VirtualDesktop desktop;
//     InitLibrary();
//     desktop.Run("xdotool key z");
//     ASSERT_TRUE(Eventually([] { return CheckKeyDown(Platform::Key::Z); }));
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace TestSupport {

// Waits until the condition is true. False when that takes longer than a minute.
bool Eventually(const std::function<bool()>& condition);

class VirtualDesktop {
public:
    explicit VirtualDesktop(int width = 1280, int height = 800,
                            int bits = 24); // throws when it does not come up
    VirtualDesktop(const VirtualDesktop&) = delete;
    ~VirtualDesktop(); // ends everything that it started

    // Shell commands, such as xdotool, wmctrl and xrandr.
    std::string
    Run(const std::string& command) const;  // waits, and gives the output without its last line end
    void Start(const std::string& command); // in the background; one program with its arguments

    std::string
    FindWindow(const std::string& title) const; // its number for xdotool, once it is managed; or empty
    std::string OpenOtherWindow(); // an empty window that belongs to another program and takes the focus
    void Activate(const std::string& window) const;
    uint32_t PixelAt(int x, int y); // 0xRRGGBB

private:
    void StartServer(int width, int height, int bits);
    void SetVariable(const std::string& name, const std::optional<std::string>& value);
    void* Connection();
    void End();

    std::vector<int> processes;
    std::map<std::string, std::optional<std::string>> variablesBefore;
    void* connection = nullptr; // to the X server
};

} // namespace TestSupport
