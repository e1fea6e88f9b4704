// What events consist of: command lists and move routes. A list never changes once it is loaded, so running
// scripts share it and keep the one that they started with when the game reads its data again.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Tarnel {

class DataReader;
class SaveWriter;

struct MoveRouteCommand {
    uint8_t code = 0;
    std::vector<int32_t> args;
    std::string text; // as stored, in the game's code page

    int32_t arg(size_t n) const { return n < args.size() ? args[n] : 0; }

    bool operator==(const MoveRouteCommand&) const = default;
};

struct MoveRoute {
    uint8_t moveKind = 0;
    uint8_t animationSpeed = 3;
    uint8_t moveSpeed = 3;
    uint8_t moveFrequency = 3;
    uint8_t optionFlags = 3; // see `Option`
    uint8_t runFlags = 2;
    std::vector<MoveRouteCommand> commands;

    // Bits: 0 walking animation, 1 standing animation, 2 fixed direction, 3 others pass through, 4 above all,
    // 5 touched with its full height.
    bool Option(int bit) const { return optionFlags >> bit & 1; }
    bool StandsHalfATileUp() const { return Option(6); }
    bool StandsHalfATileLeft() const { return Option(7); }
    bool IsWaitedFor() const { return runFlags >> 2 & 1; } // the script waits for the route's end

    bool operator==(const MoveRoute&) const = default;
};

struct EventCommand {
    std::vector<int32_t> args = {0}; // 0 is the command's code
    uint8_t indent = 0;
    std::vector<std::string> texts;
    std::shared_ptr<const MoveRoute> route; // null unless the command carries one

    // What a command lacks reads as 0 and as the empty text.
    int32_t arg(size_t n) const { return n < args.size() ? args[n] : 0; }
    const std::string& text(size_t n) const;
    int32_t code() const { return arg(0); }
    int argCount() const { return static_cast<int>(args.size()); }
};

// Every list that was loaded ends with a command of this code.
constexpr int32_t EndOfCommands = -1;

using CommandList = std::vector<EventCommand>;
using SharedCommands = std::shared_ptr<const CommandList>; // never null in loaded data

const SharedCommands& EmptyCommandList(); // only the end command

// A list as data files hold it; its last command becomes the end command.
SharedCommands ReadCommandList(DataReader& reader);

// The stored form of a route, the same in data files and in saves. False, with an empty route, when it is
// damaged.
constexpr int32_t MaximumRouteSteps = 65536;
void WriteMoveRoute(SaveWriter& writer, const MoveRoute& route);
bool ReadMoveRoute(DataReader& reader, MoveRoute& route);

} // namespace Tarnel
