/*
 * Reads lists of event commands with the move routes inside them, and writes and reads move routes
 * on their own. A finished list is shared and ends with an end command. A failed read is noted in
 * the reader and checked once after the loop, where the shared empty list replaces whatever was
 * read.
 */
#include "runtime/data/EventCommand.h"

#include "runtime/data/SaveStream.h"

namespace Tarnel {

namespace {

// Counts of a command are signed bytes; those below 0 mean none.
EventCommand ReadEventCommand(DataReader& reader) {
    EventCommand command{.args = {}};
    command.args.resize(reader.CheckCount(std::max<int>(reader.I8(), 0), 4));
    reader.Ints(command.args);
    command.indent = reader.U8();
    reader.Texts(reader.CheckCount(std::max<int>(reader.I8(), 0), 4), command.texts);
    if (reader.I8() > 0) {
        auto route = std::make_shared<MoveRoute>();
        // The result isn't needed here: a failure stays visible in the reader, which
        // ReadCommandList checks.
        ReadMoveRoute(reader, *route);
        command.route = std::move(route);
    }
    return command;
}

void WriteMoveRouteCommand(SaveWriter& writer, const MoveRouteCommand& command) {
    // The count is stored in one byte, so arguments past 255 are cut. Count and numbers must
    // agree, or the reader would lose its place.
    const size_t argCount = std::min<size_t>(command.args.size(), UINT8_MAX);
    writer.U8(command.code);
    writer.U8(static_cast<uint8_t>(argCount));
    writer.Ints({command.args.data(), argCount});
    writer.Text8(command.text);
}

void ReadMoveRouteCommand(DataReader& reader, MoveRouteCommand& command) {
    command.code = reader.U8();
    command.args.resize(reader.Count8(4));
    reader.Ints(command.args);
    command.text = reader.StoredText(reader.U8());
}

} // namespace

// A missing text gives a lasting empty one, so the reference stays valid.
const std::string& EventCommand::text(size_t n) const {
    static const std::string none;
    return n < texts.size() ? texts[n] : none;
}

const SharedCommands& EmptyCommandList() {
    static const SharedCommands list =
        std::make_shared<const CommandList>(1, EventCommand{.args = {EndOfCommands}});
    return list;
}

SharedCommands ReadCommandList(DataReader& reader) {
    auto commands = std::make_shared<CommandList>();
    const int32_t count = reader.Count(4);
    commands->reserve(count);
    while (std::ssize(*commands) < count && reader.ok()) commands->push_back(ReadEventCommand(reader));
    if (commands->empty() || !reader.ok()) return EmptyCommandList();
    // The last command becomes the end whatever it was, so a run through the list always meets
    // one. It may have had no arguments, hence the room for one.
    commands->back().args.resize(std::max<size_t>(commands->back().args.size(), 1));
    commands->back().args[0] = EndOfCommands;
    return commands;
}

void WriteMoveRoute(SaveWriter& writer, const MoveRoute& route) {
    // ReadMoveRoute takes these six bytes in the same order.
    for (uint8_t setting : {route.animationSpeed, route.moveSpeed, route.moveFrequency, route.moveKind,
                            route.optionFlags, route.runFlags})
        writer.U8(setting);
    writer.I32(static_cast<int32_t>(route.commands.size()));
    for (const MoveRouteCommand& command : route.commands) WriteMoveRouteCommand(writer, command);
}

bool ReadMoveRoute(DataReader& reader, MoveRoute& route) {
    for (uint8_t* setting : {&route.animationSpeed, &route.moveSpeed, &route.moveFrequency, &route.moveKind,
                             &route.optionFlags, &route.runFlags})
        *setting = reader.U8();
    // A step takes at least 3 bytes: its code, its argument count and its text length.
    route.commands.assign(reader.Count(3, MaximumRouteSteps), {});
    for (MoveRouteCommand& command : route.commands) ReadMoveRouteCommand(reader, command);
    // After a failure the route has no steps, but its settings are already overwritten.
    if (!reader.ok()) route.commands.clear();
    return reader.ok();
}

} // namespace Tarnel
