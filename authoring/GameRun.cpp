#include "authoring/GameRun.h"

#include "authoring/FakeAudio.h"
#include "authoring/GameWriter.h"
#include "library/core/LibraryState.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "library/window/WindowState.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/Clock.h"
#include "platform/system/CodePages.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/shell/RunPlayer.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

namespace Authoring {
namespace {

namespace fs = std::filesystem;

// Links stay links: it is for the player to judge what a game may reach through them. Each leads where it led
// before; one to a part of the game leads to the copy of that part.
void CopyLink(const fs::path& link, const fs::path& game, const fs::path& copy) {
    std::error_code nowhere; // as for a link to itself
    fs::path target = fs::weakly_canonical(link.parent_path() / fs::read_symlink(link), nowhere);
    const fs::path part = target.lexically_relative(game);
    if (nowhere)
        target = fs::read_symlink(link);
    else if (*part.begin() != "..")
        target = copy / part;
    fs::create_symlink(target, copy / link.lexically_relative(game));
}

void CopyGame(const fs::path& game, const fs::path& copy) {
    for (fs::recursive_directory_iterator entry(game), end; entry != end; ++entry) {
        const fs::path place = copy / entry->path().lexically_relative(game);
        if (entry->path() == copy) // the game holds the folder for temporary files
            entry.disable_recursion_pending();
        else if (entry->is_symlink())
            CopyLink(*entry, game, copy);
        else if (entry->is_directory())
            fs::create_directory(place); // without its rights: it may be read-only
        else
            fs::copy(*entry, place);
    }
}

// From the copy, a data folder outside the game has another path than the one that "-f" gives.
std::vector<std::string> WordsForCopy(std::vector<std::string> words, const fs::path& game,
                                      const fs::path& copy) {
    for (size_t i = 1; i < words.size(); ++i) {
        const fs::path data = Platform::JoinPath(game.string(), "./" + words[i]);
        if (words[i - 1] == "-f" && *data.lexically_relative(game).begin() == "..")
            words[i] = data.lexically_relative(copy);
    }
    return words;
}

// Time moves only when the game's thread sleeps, and by a microsecond whenever it reads the clock.
class ScriptedClock : public Platform::ClockSource {
public:
    ScriptedClock() { Platform::SetClockSource(this); }
    ~ScriptedClock() override { Platform::SetClockSource(nullptr); }

    int64_t Nanoseconds() override { return IsGame() ? now += 1000 : now.load(); }
    void Sleep(int64_t nanoseconds) override {
        if (IsGame())
            now += nanoseconds;
        else
            std::this_thread::sleep_for(std::chrono::nanoseconds(std::min<int64_t>(nanoseconds, 1'000'000)));
    }
    int64_t SecondsSince1970() override { return 1'700'000'000 + now / 1'000'000'000; }

private:
    bool IsGame() const { return std::this_thread::get_id() == game; }
    std::thread::id game = std::this_thread::get_id();
    std::atomic<int64_t> now = 1'000'000'000;
};

// When "Game.ini" holds a key twice, the first line counts. So the lines for a hardware renderer go in front
// of the game's own, and the line for software goes behind them, where the game's setting still wins.
void ChooseRenderer(const std::string& iniPath, int renderer) {
    if (fs::is_symlink(iniPath)) fs::remove(iniPath); // what it leads to may not belong to the game
    if (renderer == ReRuv::SoftwareApi) {
        std::ofstream(iniPath, std::ios::app) << "\nSoftModeFlag=1\n";
        return;
    }
    std::stringstream before;
    before << std::ifstream(iniPath).rdbuf();
    std::ofstream(iniPath) << "SoftModeFlag=0\nOld_DirectX_Use=" << (renderer == ReRuv::Direct3D9Api) << "\n"
                           << before.str();
}

} // namespace

// Takes the place of the person who plays: gives the scripted input and records what is seen and heard.
class GameRun::Player : public Platform::InputDevices {
public:
    Player(GameRun& run, int lastFrame) : run(run), lastFrame(lastFrame) {
        Platform::SetDevices(this);
        Platform::SetDialogHandler(
            [this](Platform::DialogKind kind, const std::string&, const std::string& text) {
                record.dialogs.push_back(text);
                return kind == Platform::DialogKind::YesNo ? Platform::DialogAnswer::Yes
                                                           : Platform::DialogAnswer::Ok;
            });
        Platform::SetRestartHandler([this] { restarts = true; });
        // A game could open hundreds of addresses within a real second, since its clock runs ahead.
        Platform::SetOpenHandler([this](std::string_view opened) { record.opened.emplace_back(opened); });
        pads = {{"Test pad", true, 12}};
    }
    ~Player() override {
        ReRuv::SetLibraryServices({}); // scripts that run later would find the window closed
        Platform::SetOpenHandler({});
        Platform::SetRestartHandler({});
        Platform::SetDialogHandler({});
        Platform::SetDevices(nullptr);
    }

    Platform::HeldKeys Keys() override {
        Platform::HeldKeys keys{};
        for (const Held& held : run.script)
            if (IsNow(held) && held.keyCode >= 0) keys[size_t(held.keyCode)] = 1;
        return keys;
    }
    Platform::MouseState Mouse() override {
        for (const Held& held : run.script)
            if (IsNow(held) && held.mouse) {
                const Platform::WindowPlace window = Platform::GetWindowPlace();
                return {window.left + held.mouseState.x, window.top + held.mouseState.y,
                        held.mouseState.buttons};
            }
        return {};
    }
    bool ReadGamepad(int, Platform::GamepadState& state) override {
        state = {};
        for (const Held& held : run.script)
            if (IsNow(held)) state.buttons = uint16_t(state.buttons | held.padButtons);
        return true;
    }
    const std::vector<Platform::PadInfo>& ListPads() override { return pads; }
    bool ReadStick(int, Platform::StickState&) override { return false; }
    void MoveMouse(int, int) override {}
    void ShowCursor(bool) override {}
    void ConfineCursor(int, int, int, int) override {}
    void StopRumble(int) override {}
    void Close() override {}

    void Play() {
        do {
            restarts = false;
            record.exitStatus = Tarnel::RunPlayer(AsStandIn());
        } while (restarts && record.frames < lastFrame);
    }

    GameRecord record;

private:
    Tarnel::StandIn AsStandIn() {
        Tarnel::StandIn standIn{.beforePoll = [this] { Watch(); }, .answersScreens = true};
        if (run.answerReports)
            standIn.takeReport = [this](const std::string& a, const std::string& b, const std::string& c) {
                record.errors.push_back(a + "\n" + b + "\n" + c);
            };
        return standIn;
    }

    bool IsNow(const Held& held) const { return record.frames >= held.first && record.frames < held.end; }

    // Runs before the input of each frame is read, while the screen still shows the previous frame.
    void Watch() {
        const int shown = record.frames;
        if (std::count(run.markedFrames.begin(), run.markedFrames.end(), shown))
            record.pictures[shown] = ScreenPicture();
        NoteTexts();
        const std::string caption = Platform::Utf16ToUtf8(ReRuv::windowState.windowText);
        if (record.captions.empty() || record.captions.back() != caption) record.captions.push_back(caption);
        TakeSound();
        record.variables = Tarnel::Game().variables;
        if (shown < lastFrame)
            ++record.frames; // before the actions: one may open a screen that polls the input itself
        else
            Platform::PostWindowEvent({.kind = Platform::WindowEvent::Kind::CloseAsked});
        const auto [first, last] = run.actions.equal_range(shown);
        for (auto action = shown < record.frames ? first : last; action != last; ++action) action->second();
    }

    void NoteTexts() {
        const Tarnel::WindowHandover& windows = Tarnel::Game().windows;
        for (const auto& [text, last] : {std::pair{&windows.pendingMessageText, &lastMessage},
                                         std::pair{&windows.pendingChoicesText, &lastChoices}}) {
            if (*text != *last && !text->empty()) record.texts.push_back(Tarnel::StripEngineText(*text));
            *last = *text;
        }
    }

    void TakeSound() {
        const std::vector<float> heard = audio.PumpUntil(Platform::Nanoseconds());
        if (run.recordSound) record.sound.insert(record.sound.end(), heard.begin(), heard.end());
    }

    GameRun& run;
    int lastFrame;
    bool restarts = false;
    FakeAudio audio;
    std::vector<Platform::PadInfo> pads;
    std::string lastMessage, lastChoices;
};

GameRun::GameRun(const std::string& gameFolder) : original(fs::canonical(gameFolder)) {
    CopyGame(original, folder.path);
}

GameRun::GameRun(const GameWriter& game) : original(folder.path) { game.Write(folder.path + "/Data"); }

void GameRun::Hold(int key, int frame, int frames) {
    script.push_back({frame, frame + frames, key, 0, false, {}});
}
void GameRun::HoldPad(int buttons, int frame, int frames) {
    script.push_back({frame, frame + frames, -1, buttons, false, {}});
}
void GameRun::MoveMouse(int x, int y, int buttons, int frame, int frames) {
    script.push_back({frame, frame + frames, -1, 0, true, {x, y, buttons}});
}
void GameRun::MarkPicture(int frame) { markedFrames.push_back(frame); }
void GameRun::At(int frame, std::function<void()> action) { actions.emplace(frame, std::move(action)); }

GameRecord GameRun::Play(int frames) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (renderer) ChooseRenderer(folder.path + "/Game.ini", *renderer);

    const fs::path before = fs::current_path();
    fs::current_path(folder.path);
    std::vector<std::string> words = WordsForCopy(arguments, original, folder.path);
    words.insert(words.begin(), "tarnel");
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    Platform::RememberStart(int(pointers.size()), pointers.data());
    fs::current_path(before);

    const ScriptedClock clock;
    Player player(*this, frames);
    player.Play();
    return std::move(player.record);
}

} // namespace Authoring
