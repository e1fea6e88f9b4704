/*
 * Holds the one table that fixes in which order the parts of the library start, step and end.
 * `StartAreas` and `StepAreas` walk it forwards, `EndAreas` backwards, so an area can rely on
 * those above it from its start until its end. Small adapters give functions of other shapes the
 * signatures that the table needs.
 */
#include "library/start/LibraryAreas.h"

#include "library/core/Log.h"
#include "library/core/ScreenLog.h"
#include "library/core/WindowListeners.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/files/Archives.h"
#include "library/files/FileHandles.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/ImageDrawing.h"
#include "library/input/InputCalls.h"
#include "library/live2d/Live2D.h"
#include "library/mediagraph/Mp3Graph.h"
#include "library/model/ModelHandles.h"
#include "library/movie/MovieHandles.h"
#include "library/network/Network.h"
#include "library/sound/SoundSystem.h"
#include "library/sound/music/MusicHandles.h"
#include "library/textinput/KeyInput.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/SystemServices.h"
#include "platform/system/Files.h"
#include "platform/system/SystemInfo.h"

#include <array>
#include <ranges>

namespace ReRuv {
namespace {

// Written when its area starts and read when it ends, to put the process back into the folder it
// began in.
std::string folderAtStart;

// For an area whose failed start must not stop the others.
template <auto Start>
int Try() {
    // The answer is dropped and 0 returned, so the area counts as started. Its end function will
    // therefore run even if the start failed, and must cope with that.
    Start();
    return 0;
}

// For a function whose answer nobody needs.
template <auto Function>
void Run() {
    // Lets a function that returns something stand where the table wants a `void (*)()`.
    Function();
}

// One constant for adding and for removing, so that both name the same listener.
constexpr WindowListener SoundListener{.pause = [](bool paused) { PauseSoundSystem(paused); }};

void StepInput() {
    UpdateKeyboardStateGuarded(0);
    Input_Win_RefreshRumble();
    FullScreenCursorRefresh();
}

void StartSound() {
    // Set first, so that the sound system has its way to wait before it starts up.
    SetSoundActiveWait(WaitUntilActive);
    InitializeSoundSystem();
}

void EndMemory() {
    // Must come before `EndTrackedMemory`, while the records of what is still allocated exist. The
    // area ends next to last, so the areas below it have had their chance to free theirs.
    DumpTrackedAllocs();
    EndTrackedMemory();
}

void EndGraphics() {
    // The images go before the graphics shut down.
    DeleteAllSoftImages();
    Graphics_Shutdown();
}

// The order of the rows is the order of dependence. The log starts first and ends last, so every
// other area can write to it. The screen log asks for the front end's backend and so stands below
// graphics. Rows without a start, such as music and network, only end or step. Lambdas that end in
// `, 0` drop the answer of their call and report success.
constexpr std::array Areas = {
    LibraryArea{.name = "log", .start = Try<OpenLogFile>, .end = Run<CloseLogFile>},
    LibraryArea{.name = "memory",
                .start = InitTrackedMemory,
                .end = EndMemory,
                .step = Run<UpdateTrackedMemory>,
                .stepsWhileWaiting = true},
    LibraryArea{.name = "archives", .start = Try<InitArchiveLayer>, .end = Run<EndArchiveLayer>},
    LibraryArea{.name = "current folder",
                .start = [] { return folderAtStart = Platform::CurrentFolder(), 0; },
                .end = [] { Platform::SetCurrentFolder(folderAtStart); }},
    LibraryArea{.name = "loader", .start = Try<InitAsyncLoad>, .end = Run<EndAsyncLoad>},
    LibraryArea{.name = "system information", .start = Try<Window_LogSystemInfo>},
    LibraryArea{.name = "COM", .start = Try<InitializeCom>, .end = Run<TerminateCom>},
    LibraryArea{.name = "files", .start = Try<InitFileAccess>, .end = Run<EndFileAccess>},
    LibraryArea{.name = "window", .start = Window_Initialize, .end = Run<Window_Terminate>},
    LibraryArea{
        .name = "input", .start = InitializeInputSystem, .end = Run<TerminateInputSystem>, .step = StepInput},
    LibraryArea{.name = "sound",
                .start = Try<StartSound>,
                .end = Run<TerminateSoundSystem>,
                .step = ProcessSoundSystem,
                .stepsWhileWaiting = true},
    LibraryArea{.name = "media graph", .start = MediaGraph_Initialize, .end = MediaGraph_Terminate},
    LibraryArea{.name = "sound in the background",
                .start = [] { return AddWindowListener(SoundListener), 0; },
                .end = [] { RemoveWindowListener(SoundListener); }},
    LibraryArea{.name = "images", .start = Try<StartBaseImageManager>, .end = Run<EndBaseImageManager>},
    LibraryArea{.name = "soft images", .start = Try<InitializeSoftImages>, .end = Run<TerminateSoftImages>},
    LibraryArea{.name = "movies", .start = Try<Movie_Initialize>, .end = Run<Movie_Terminate>},
    LibraryArea{.name = "graphics",
                .start = Graphics_Initialize,
                .end = EndGraphics,
                .step = Graphics_ReleaseIdleCaches,
                .stepsWhileWaiting = true},
    LibraryArea{.name = "music", .end = Run<StopPlayingMusic>},
    LibraryArea{.name = "text input",
                .start = Try<TextInput_Initialize>,
                .end = Run<TextInput_Terminate>,
                .step = Run<TextInput_ProcessKeys>},
    LibraryArea{.name = "models", .start = Model_Start, .end = Run<Model_End>},
    LibraryArea{.name = "Live2D", .start = Try<Live2D_Start>, .end = Run<Live2D_End>},
    LibraryArea{.name = "network",
                .end = Run<EndNetworkSystem>,
                .step = [] { ProcessNetworkMessages(1); },
                .stepsWhileWaiting = true},
    LibraryArea{.name = "screen log",
                .start = [] { return InitScreenLog(Front().backend != nullptr), 0; },
                .end = Run<EndScreenLog>},
    // Last, so that no load runs while the areas above end.
    LibraryArea{.name = "loading threads",
                .start = [] { return StartAsyncLoadThreads(Platform::ProcessorCount()); },
                .end = Run<StopAsyncLoadThreads>,
                .step = Run<RunMainThreadRequests>,
                .stepsWhileWaiting = true},
};

} // namespace

// The table is a constant, so the span stays valid for as long as the program runs.
std::span<const LibraryArea> LibraryAreas() { return Areas; }

int StartAreas(std::span<const LibraryArea> areas) {
    for (size_t i = 0; i < areas.size(); ++i) {
        // Only a negative answer is a failure. An area without a start function counts as started.
        if (!areas[i].start || areas[i].start() >= 0) continue;
        // The failed area itself is not ended and must clean up after itself. If the window fails,
        // at index 8, the eight areas above it end: files first, then COM, and so on up to the
        // log.
        EndAreas(areas.first(i));
        return -1;
    }
    return 0;
}

void EndAreas(std::span<const LibraryArea> areas) {
    // Walks backwards through whatever part it gets, the whole table or the started beginning of
    // it.
    for (const LibraryArea& area : areas | std::views::reverse)
        if (area.end) area.end();
}

void StepAreas(std::span<const LibraryArea> areas, bool waiting) {
    // With `waiting`, memory, sound, graphics, network and loading threads still step, but input
    // and text input stand still.
    for (const LibraryArea& area : areas)
        if (area.step && (!waiting || area.stepsWhileWaiting)) area.step();
}

} // namespace ReRuv
