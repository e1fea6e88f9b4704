// Events that can't be caused on a virtual desktop.
#include "platform/desktop/WindowEvents.h"
#include "platform/desktop/Window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace Platform {
namespace {

struct WindowEvents : testing::Test {
    void SetUp() override {
        ASSERT_TRUE(OpenWindow("", {.width = 400, .height = 200}));
        // Opening a window brings events of its own. They are taken out here so that Translated
        // gets the event it pushes.
        while (TakeWindowEvent()) {
        }
    }
    void TearDown() override { CloseWindow(); }

    // Works only with an empty queue, as the next event is taken for the answer. If the pushed
    // event leads to none, value() throws and the test fails.
    static WindowEvent Translated(SDL_Event event) {
        SDL_PushEvent(&event);
        return TakeWindowEvent().value();
    }
};

TEST_F(WindowEvents, NameEveryFingerThatIsDown) {
    const auto fingersAfter = [](Uint32 type, int finger, float x) {
        std::string fingers;
        const WindowEvent event =
            Translated({.tfinger = {.type = type, .fingerId = finger, .x = x, .y = 0.5}});
        for (const TouchPoint& touch : event.touches)
            fingers += std::to_string(touch.x) + "," + std::to_string(touch.y) + " ";
        return fingers;
    };
    // SDL gives places as parts of the window: 0.25 * 400 = 100 and 0.5 * 200 = 100. A finger that
    // moves keeps its place in the list, and one that is lifted is gone from the list of its own
    // event.
    EXPECT_EQ(fingersAfter(SDL_FINGERDOWN, 7, 0.25), "100,100 ");
    EXPECT_EQ(fingersAfter(SDL_FINGERDOWN, 8, 0.5), "100,100 200,100 ");
    EXPECT_EQ(fingersAfter(SDL_FINGERMOTION, 7, 0.75), "300,100 200,100 ");
    EXPECT_EQ(fingersAfter(SDL_FINGERUP, 7, 0.75), "200,100 ");
}

TEST_F(WindowEvents, CarryALongCompositionWhole) {
    constexpr int FirstPatchOnSdl3 = 50;
    SDL_version version{};
    SDL_GetVersion(&version);
    if (version.patch >= FirstPatchOnSdl3) GTEST_SKIP() << "an SDL2 on SDL3 drops such an event from a test";
    // These 15 characters take 45 bytes in UTF-8, more than the 32 that the text of an ordinary
    // SDL editing event can hold, so SDL sends them in the extended event.
    const std::string text = "きょうはとてもいいてんきですね";
    // The text is made by SDL_strdup because whoever takes such an event has to release it with
    // SDL_free.
    const WindowEvent event = Translated(
        {.editExt = {
             .type = SDL_TEXTEDITING_EXT, .text = SDL_strdup(text.c_str()), .start = 4, .length = 3}});
    EXPECT_EQ(event.kind, WindowEvent::Kind::Composition);
    EXPECT_EQ(std::tuple(event.text, event.cursor, event.selected), std::tuple(text, 4, 3));
}

} // namespace
} // namespace Platform
