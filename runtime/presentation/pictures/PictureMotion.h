// What the shows and the moves of a picture share. Each goes on from what is shown at that moment.
#pragma once

#include "runtime/presentation/pictures/PictureList.h"

namespace Tarnel {

// A command with a delay is kept until then.
template <class Command>
bool WaitsForDelay(Picture& picture, WaitingPictureCommand::Kind kind, const Command& command) {
    if (command.delay < 1) return false;
    Command later = command;
    later.delay = 0;
    picture.delayed.push_back(
        {command.delay, kind, std::move(later), TracePictureCommand(picture.number, kind)});
    return true;
}

// One step on, and what is shown then becomes the start of the next transition. Opacity, while one is still
// running, only when it is asked for.
void StartFromShown(Picture& picture, bool alsoOpacity);

// The target of a place or of the corners. A relative one counts from the start.
void SetPlace(Picture& picture, int x, int y, bool relative);
void SetCorners(Picture& picture, const PictureCorners& corners, bool relative);

// The other targets of a command that isn't told to keep them.
template <class Command>
void SetLook(Picture& picture, const Command& command, int blendCode) {
    if (command.pattern != KeepValue) picture.pattern = command.pattern;
    if (command.opacity != KeepValue) picture.opacity = command.opacity;
    if (command.angle != KeepValue) picture.angle = command.angle;
    if (blendCode != KeepBlend) picture.blendMode = blendCode;
    picture.SetTone(command.colour);
}

bool PatternExists(const Picture& picture); // false after a report

// A picture without corners takes those of the rectangle that it covers. `rounding` goes to the right and the
// lower edge.
void TakeCorners(Picture& picture, double rounding);

} // namespace Tarnel
