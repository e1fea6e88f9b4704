// How the areas of the library hear of the main window, which knows none of them. All calls of a listener
// come on the main thread, inside a message step.
#pragma once

#include <cstdint>

namespace Platform {
struct WindowEvent;
}

namespace ReRuv {

// The numbers of notices, which tell what they are about.
enum WindowNotice { ExtraKeyNotice = 0x46F, SocketNotice = 0x505 };

struct WindowListener {
    void (*pause)(bool paused) = nullptr;      // the program pauses in the background, or resumes
    void (*activation)(bool active) = nullptr; // every change of the focus, also if the program keeps running
    void (*notice)(int number, int64_t first, int64_t second) = nullptr; // every call of `PostWindowNotice`
    void (*event)(const Platform::WindowEvent& event) = nullptr;         // after the window has handled it
};

// A listener is known by its address and must outlive its place in the list. Adding it twice adds it once.
void AddWindowListener(const WindowListener& listener);
void RemoveWindowListener(const WindowListener& listener);

// From any thread; the listeners get it in the next message step.
void PostWindowNotice(int number, int64_t first = 0, int64_t second = 0);

// Only the window calls these.
void AnnouncePause(bool paused);
void AnnounceActivation(bool active);
void AnnounceEvent(const Platform::WindowEvent& event); // a posted event also goes out as a notice

} // namespace ReRuv
