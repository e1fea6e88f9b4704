// What the commands that show and move pictures share. Each transition starts from what is shown just then.
#pragma once

#include "runtime/presentation/pictures/PictureList.h"

namespace Tarnel {

// Keeps a command with a delay for later. False when it has none and runs now.
template <class Command>
bool WaitsForDelay(Picture& picture, WaitingPictureCommand::Kind kind, const Command& command) {
    if (command.delay < 1) return false;
    Command later = command;
    later.delay = 0;
    picture.delayed.push_back(
        {command.delay, kind, std::move(later), TracePictureCommand(picture.number, kind)});
    return true;
}

// Goes one step on and makes what is shown then the start of the next transition. While a transition runs,
// this leaves out the opacity, unless `alsoOpacity`.
void StartFromShown(Picture& picture, bool alsoOpacity);

// Set the target of the position or the corners. Relative values count from the start.
void SetPlace(Picture& picture, int x, int y, bool relative);
void SetCorners(Picture& picture, const PictureCorners& corners, bool relative);

// Sets the other targets, except for those that the command keeps.
template <class Command>
void SetLook(Picture& picture, const Command& command, int blendCode) {
    if (command.pattern != KeepValue) picture.pattern = command.pattern;
    if (command.opacity != KeepValue) picture.opacity = command.opacity;
    if (command.angle != KeepValue) picture.angle = command.angle;
    if (blendCode != KeepBlend) picture.blendMode = blendCode;
    picture.SetTone(command.colour);
}

bool PatternExists(const Picture& picture); // false after a report

// Gives a picture without corners those of the rectangle that it covers. `rounding` is added to the right and
// the lower edge.
void TakeCorners(Picture& picture, double rounding);

} // namespace Tarnel
