/*
 * Owns the state of the whole runtime and makes it reachable through `Game()`. All records live in
 * one `Records` block, and `GameGlobals` hands them out under its own member names, some under
 * two. The constructor builds the block first and then publishes itself in `current`; the
 * destructor resets the sound, destroys the block and only then withdraws `current`. Code that
 * calls `Game()` relies on this order.
 */
#include "runtime/base/GameGlobals.h"

#include "runtime/base/DebugText.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/base/StandIn.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/data/TileSets.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/ReportScreen.h"
#include "runtime/testplay/DebugWindow.h"
#include "runtime/variables/LiveValues.h"

#include <cstdlib>

namespace Tarnel {
namespace {

// Set exactly while a `GameGlobals` is usable, from the end of its constructor to the end of its
// destructor.
GameGlobals* current = nullptr;

// Lets code that knows only the `ShellHost` interface reach the report screen, the debug window
// and the save cache, without depending on them.
class Shell final : public ShellHost {
    void ShowReport(const ReportLines& lines) override { ShowReportScreen(lines); }
    void ServeOtherWindows() override { AnswerDebugWindow(); }
    void FlushSaves() override { FlushSaveSlotCache(); }
    void FlushSavesAtExit() override { FlushSaveSlotCacheAtExit(); }
};

} // namespace

// Built from top to bottom and destroyed from bottom to top. No constructor looks at another record.
struct GameGlobals::Records {
    // The order of these members matters: a record may use those above it in its destructor, but
    // those below are already gone by then.
    GameValues values;
    MessageLanguage language;
    GameIniSettings settings;
    Session session;
    Shell shell;
    StandIn standIn;
    InputState input;
    MouseConfinement mouseConfinement;
    ReplayRecorder replay;
    DebugText debugText;
    ExecutionPoint executionPoint;

    BasicInfoData basicData;
    CommonEventList commonEvents;
    TileSetList tileSets;
    // The three databases share one class; only the kind given here tells them apart.
    Database systemDatabase{DatabaseKind::System};
    Database userDatabase{DatabaseKind::User};
    Database changeableDatabase{DatabaseKind::Changeable};
    DatabaseNames databaseNames;
    VariableStore variables;
    // Handed out as `valueHost`.
    LiveValues liveValues;

    // Handed out twice, as `state` and as `interface`, so a change through one is seen through the
    // other. Loading a save moves new contents into this record and several others in place, which
    // leaves their addresses as they were.
    SystemState state;
    WindowHandover windows;
    ScreenTransition transition;
    ScreenImages screenImages;
    GraphicCache graphics;
    PictureImageCache pictureImages;
    ScreenMask screenMask;
    MessageFontTable messageFonts;
    SoundManager sound;
    MidiPlayer midi;
    PictureList pictures;

    // The map too has two names, `map` and `mapFrame`.
    Game_Map map;
    Game_Player player;
    ScriptState scripts;
    Game_Interpreter interpreter;
    Download download;
    // Last, so destroyed first: a prepared load that it still holds goes while all the records
    // above exist.
    SaveSlotCache saveSlots;
};

// `records` has to be initialised before the other members, because each of them is taken from the
// block. A new record needs an entry in `Records` and one here.
GameGlobals::GameGlobals()
    : records(std::make_unique<Records>()), values(records->values), language(records->language),
      settings(records->settings), session(records->session), shell(records->shell),
      standIn(records->standIn), interface(records->state), input(records->input),
      mouseConfinement(records->mouseConfinement), replay(records->replay), debugText(records->debugText),
      executionPoint(records->executionPoint), basicData(records->basicData),
      commonEvents(records->commonEvents), tileSets(records->tileSets),
      systemDatabase(records->systemDatabase), userDatabase(records->userDatabase),
      changeableDatabase(records->changeableDatabase), databaseNames(records->databaseNames),
      variables(records->variables), valueHost(records->liveValues), saveSlots(records->saveSlots),
      map(records->map), mapFrame(records->map), player(records->player), scripts(records->scripts),
      interpreter(records->interpreter), download(records->download), state(records->state),
      windows(records->windows), transition(records->transition), screenImages(records->screenImages),
      pictures(records->pictures), graphics(records->graphics), pictureImages(records->pictureImages),
      screenMask(records->screenMask), messageFonts(records->messageFonts), sound(records->sound),
      midi(records->midi) {
    // A second instance would redirect `Game()` while the first is still in use, so the program
    // ends at once.
    if (current) std::abort();
    current = this;
}

GameGlobals::~GameGlobals() {
    // Done while every record still exists, ahead of the destruction from bottom to top.
    sound.Reset();
    records.reset(); // destructors may still ask for the other records
    current = nullptr;
}

// Without a living `GameGlobals` this dereferences null. That includes the time while the records
// are being built, so their constructors can't call it.
GameGlobals& Game() { return *current; }

} // namespace Tarnel
