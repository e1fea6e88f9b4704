// Takes the place of the person in front of the screen: tests and tools watch and steer a game through it.
// The player program has none. It lives as long as the game: `Game().standIn`.
#pragma once

#include <functional>
#include <string>

namespace Tarnel {

struct StandIn {
    // Before each poll of the input, when the screen shows the last frame.
    std::function<void()> beforePoll;

    // Takes the lines of every report in place of log and screen, whatever the game is doing.
    std::function<void(const std::string&, const std::string&, const std::string&)> takeReport;

    bool answersScreens = false; // it has input devices of its own for screens that wait for a key
};

} // namespace Tarnel
