/*
 * Owns the records of the running game and makes them reachable through Game(). LiveGame builds
 * the records in one heap block, binds the references of its GameGlobals base to them and
 * registers itself with SetGame. On destruction it resets the sound, destroys the records while
 * the registration still stands, and withdraws it last. Shell hands requests from the runtime on
 * to the report screen, the debug window and the save cache.
 */
#include "runtime/shell/LiveGame.h"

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
#include "runtime/shell/ShellState.h"
#include "runtime/testplay/DebugWindow.h"
#include "runtime/variables/LiveValues.h"
#include "runtime/variables/ScriptClipboard.h"

namespace Tarnel {
namespace {

// The overrides are private here but can be called through ShellHost, so its callers needn't know
// the functions behind them.
class Shell final : public ShellHost {
    void ShowReport(const ReportLines& lines) override { ShowReportScreen(lines); }
    void ServeOtherWindows() override { AnswerDebugWindow(); }
    void FlushSaves() override { FlushSaveSlotCache(); }
    void FlushSavesAtExit() override { FlushSaveSlotCacheAtExit(); }
};

} // namespace

// Built from top to bottom and destroyed from bottom to top. No constructor looks at another record.
struct LiveGame::Records {
    // First in the list, so destroyed last: the destructors of the records below can still read
    // these values.
    GameValues values;
    MessageLanguage language;
    GameIniSettings settings;
    Session session;
    Shell shell;
    ShellState shellState;
    StandIn standIn;
    InputState input;
    MouseConfinement mouseConfinement;
    ReplayRecorder replay;
    DebugText debugText;
    ExecutionPoint executionPoint;

    BasicInfoData basicData;
    CommonEventList commonEvents;
    TileSetList tileSets;
    // Three records of one type; the kind given here tells them apart.
    Database systemDatabase{DatabaseKind::System};
    Database userDatabase{DatabaseKind::User};
    Database changeableDatabase{DatabaseKind::Changeable};
    DatabaseNames databaseNames;
    VariableStore variables;
    LiveValues valueHost;
    ScriptClipboard clipboard;

    // The records for screen and sound stand above map, player and scripts, so those are destroyed
    // first and still find these.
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
    // Stands below the graphics and picture caches, so the pictures go before the caches they may
    // use.
    PictureList pictures;

    Game_Map map;
    Game_Player player;
    ScriptState scripts;
    Game_Interpreter interpreter;
    Download download;
    // Built last and destroyed first, while the other records are still whole.
    SaveSlotCache saveSlots;
};

// Base classes are initialized before members, so built still owns the records while the
// references are bound, and the move into records comes afterwards. Moving the pointer doesn't
// move the records, so the references stay valid. Two records have two names: state is also
// interface, and map is also mapFrame.
LiveGame::LiveGame(std::unique_ptr<Records> built)
    : GameGlobals{.values = built->values,
                  .language = built->language,
                  .settings = built->settings,
                  .session = built->session,
                  .shell = built->shell,
                  .shellState = built->shellState,
                  .standIn = built->standIn,
                  .interface = built->state,
                  .input = built->input,
                  .mouseConfinement = built->mouseConfinement,
                  .replay = built->replay,
                  .debugText = built->debugText,
                  .executionPoint = built->executionPoint,
                  .basicData = built->basicData,
                  .commonEvents = built->commonEvents,
                  .tileSets = built->tileSets,
                  .systemDatabase = built->systemDatabase,
                  .userDatabase = built->userDatabase,
                  .changeableDatabase = built->changeableDatabase,
                  .databaseNames = built->databaseNames,
                  .variables = built->variables,
                  .valueHost = built->valueHost,
                  .clipboard = built->clipboard,
                  .saveSlots = built->saveSlots,
                  .map = built->map,
                  .mapFrame = built->map,
                  .player = built->player,
                  .scripts = built->scripts,
                  .interpreter = built->interpreter,
                  .download = built->download,
                  .state = built->state,
                  .windows = built->windows,
                  .transition = built->transition,
                  .screenImages = built->screenImages,
                  .pictures = built->pictures,
                  .graphics = built->graphics,
                  .pictureImages = built->pictureImages,
                  .screenMask = built->screenMask,
                  .messageFonts = built->messageFonts,
                  .sound = built->sound,
                  .midi = built->midi},
      records(std::move(built)) {
    // Game() leads to these records from here on; their constructors have already run without it.
    SetGame(this);
}

// The records are complete before the delegated constructor binds a single reference.
LiveGame::LiveGame() : LiveGame(std::make_unique<Records>()) {}

LiveGame::~LiveGame() {
    // Done first, while all the other records still exist.
    sound.Reset();
    records.reset(); // destructors may still ask for the other records
    SetGame(nullptr);
}

} // namespace Tarnel
