/*
 * Runs a virtual X server and a window manager as child processes and points this process's
 * environment at them. Start records the children and SetVariable the earlier values of the
 * variables, and End uses both records to undo the setup. The server has to come first, because it
 * supplies the DISPLAY that the window manager, the shell commands and the Xlib connection use.
 * Other programs act in their own time, so results are polled with Eventually.
 */
#include "tests/support/VirtualDesktop.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ranges>
#include <stdexcept>
#include <thread>

namespace TestSupport {
namespace {

std::string ReadLine(int file) {
    std::string line;
    // Reads single bytes so that nothing after the line end is consumed. End of file or an error
    // also ends the loop, so a writer that quits silently gives an empty string.
    for (char letter = 0; read(file, &letter, 1) == 1 && letter != '\n';) line += letter;
    return line;
}

void PutVariable(const std::string& name, const std::optional<std::string>& value) {
    if (value)
        setenv(name.c_str(), value->c_str(), 1);
    else
        unsetenv(name.c_str());
}

} // namespace

bool Eventually(const std::function<bool()>& condition) {
    using namespace std::chrono;
    // The condition is tested before the clock, so one that already holds returns without
    // sleeping, and one that turns true during the last sleep still counts.
    for (const auto end = steady_clock::now() + 60s; !condition(); std::this_thread::sleep_for(5ms))
        if (steady_clock::now() > end) return false;
    return true;
}

VirtualDesktop::VirtualDesktop(int width, int height, int bits) {
    SetVariable("SDL_VIDEODRIVER", "x11");
    SetVariable("WAYLAND_DISPLAY", std::nullopt);
    SetVariable("XMODIFIERS", "@im=none");
    StartServer(width, height, bits);
    Start("env XDG_CONFIG_HOME=/nonexistent XDG_CACHE_HOME=/nonexistent openbox --sm-disable");
    // The window manager is ready once it obeys a request.
    if (Eventually([&] { return Run("wmctrl -n 1 && wmctrl -d | wc -l") == "1"; })) return;
    // A constructor that throws gets no destructor call, so the processes and variables have to be
    // undone here.
    End();
    throw std::runtime_error("no window manager: the tests need openbox and wmctrl");
}

VirtualDesktop::~VirtualDesktop() { End(); }

// Xvfb picks a free display number and prints it when it is ready.
void VirtualDesktop::StartServer(int width, int height, int bits) {
    int ends[2] = {-1, -1};
    // Start first sends all output to /dev/null; the redirection at the end of this command then
    // puts the pipe on descriptor 1, where -displayfd writes.
    if (pipe(ends) == 0)
        Start("Xvfb -displayfd 1 -nolisten tcp -noreset -screen 0 " + std::to_string(width) + "x" +
              std::to_string(height) + "x" + std::to_string(bits) + " >/dev/fd/" + std::to_string(ends[1]));
    // While this process holds the write end, ReadLine would never see end of file if the server
    // quit without printing.
    close(ends[1]);
    const std::string number = ReadLine(ends[0]);
    close(ends[0]);
    if (!number.empty()) return SetVariable("DISPLAY", ":" + number);
    End();
    throw std::runtime_error("no virtual display: the tests need Xvfb");
}

void VirtualDesktop::End() {
    // Goes before the server is stopped, because Xlib ends the whole process when it finds its
    // connection lost.
    if (connection) XCloseDisplay(static_cast<Display*>(connection));
    for (const int process : processes | std::views::reverse) {
        const bool isServer = process == processes.front(); // SIGTERM lets the server remove its files
        kill(process, isServer ? SIGTERM : SIGKILL);
        waitpid(process, nullptr, 0);
    }
    for (const auto& [name, value] : variablesBefore) PutVariable(name, value);
}

void VirtualDesktop::SetVariable(const std::string& name, const std::optional<std::string>& value) {
    const char* before = std::getenv(name.c_str());
    // emplace keeps the first entry, so setting a variable twice still restores the value from
    // before the desktop.
    variablesBefore.emplace(name, before ? std::optional<std::string>(before) : std::nullopt);
    PutVariable(name, value);
}

std::string VirtualDesktop::Run(const std::string& command) const {
    std::string output;
    if (FILE* program = popen(("exec 2>/dev/null; " + command).c_str(), "r")) {
        for (int letter = 0; (letter = std::fgetc(program)) != EOF;) output += char(letter);
        pclose(program);
    }
    if (output.ends_with('\n')) output.pop_back();
    return output;
}

void VirtualDesktop::Start(const std::string& command) {
    // The second exec replaces the shell, so the recorded process number is the program's own and
    // signals from End reach it.
    const std::string line = "exec >/dev/null 2>&1; exec " + command;
    const int process = fork();
    if (process > 0) processes.push_back(process);
    if (process != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGTERM); // ends this process even when the test crashes
    execl("/bin/sh", "sh", "-c", line.c_str(), nullptr);
    _exit(1);
}

std::string VirtualDesktop::FindWindow(const std::string& title) const {
    std::string window;
    Eventually([&] {
        window = Run("wmctrl -l | grep -F -m 1 -- '" + title + "' | cut -d ' ' -f 1");
        return !window.empty();
    });
    // wmctrl prints hexadecimal and xdotool decimal: 0x00a00003 becomes 10485763.
    return window.empty() ? "" : std::to_string(std::stoul(window, nullptr, 16));
}

void* VirtualDesktop::Connection() {
    if (!connection) connection = XOpenDisplay(nullptr);
    if (!connection) throw std::runtime_error("the virtual display is gone");
    return connection;
}

uint32_t VirtualDesktop::PixelAt(int x, int y) {
    auto* display = static_cast<Display*>(Connection());
    XImage* image = XGetImage(display, DefaultRootWindow(display), x, y, 1, 1, AllPlanes, ZPixmap);
    const uint32_t color = XGetPixel(image, 0, 0) & 0xFFFFFF;
    XDestroyImage(image);
    return color;
}

std::string VirtualDesktop::OpenOtherWindow() {
    auto* display = static_cast<Display*>(Connection());
    const Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 60, 40, 0, 0, 0);
    const std::string title = "other " + std::to_string(window);
    XStoreName(display, window, title.c_str());
    XMapWindow(display, window);
    // Pushes the buffered requests to the server; otherwise FindWindow could poll for a window
    // that was never sent.
    XSync(display, False);
    const std::string number = FindWindow(title);
    Activate(number);
    return number;
}

void VirtualDesktop::Activate(const std::string& window) const {
    // Asks again on each round until the focused window's number, in decimal, equals the requested
    // one.
    Eventually([&] { return Run("xdotool windowactivate " + window + " getwindowfocus") == window; });
}

} // namespace TestSupport
