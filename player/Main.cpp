/*
 * Remembers the arguments before anything else, because a restart needs them.
 */
#include "platform/system/Process.h"
#include "runtime/shell/RunPlayer.h"

int main(int argumentCount, char** arguments) {
    Platform::RememberStart(argumentCount, arguments);
    Tarnel::KeepGameLibrariesOut();
    return Tarnel::RunPlayer();
}
