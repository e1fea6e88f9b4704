// The sample game on the hardware back ends.
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/presentation/message/MessageWindow.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/samples/SampleGame.h"
#include "tests/support/DeviceWatch.h"

#include <algorithm>

using namespace TestSupport;
using Tarnel::Game;

namespace {

using Looks = std::map<std::string, Picture>;

// To save time, the card draws on the screen only around the moments at which a picture is taken.
struct Visitor : Newcomer {
    using Newcomer::Newcomer;

    void OpenEyes(bool open) {
        Do([this, open] { watch.skipsScreenDraws = !open; });
    }
    void LookAt(const std::string& name) {
        OpenEyes(true);
        Wait(3);
        Look(name);
        OpenEyes(false);
    }

    DeviceWatch watch;
};

void LeaveTheHouse(Visitor& player) {
    player.Wait(30);
    player.LookAt("title");
    player.Choose(NewGame);
    player.Choose(OfferedName);
    player.Wait(90);
    player.Listen();
    player.LookAt("home");
    player.GoTo(9, 11);
    player.OpenEyes(true);
    player.GoTo(9, 12);
    player.Until([] { return Game().transition.active; });
    player.Wait(5);
    player.LookAt("door");
    player.Listen();
}

void FindTheStar(Visitor& player) {
    player.Address(KeeperId);
    player.Wait(60);
    player.LookAt("keeper");
    player.Listen();
    player.TalkTo(ChestId);
    player.TalkTo(MerchantId);
    player.LookAt("shop");
    player.Choose(Lantern);
    player.Listen();
    player.Choose(NothingMore);
    player.Listen();
    for (const int stone : {MoonId, WaveId, SunId}) player.TalkTo(stone);
    player.Wait(150);
    player.LookAt("stair");
    player.GoTo(30, 5);
    player.Listen();
    player.LookAt("sky");
    for (int hop = 0; hop < 3; ++hop) player.Touch(StarId);
    player.Address(KeeperId);
    player.Wait(60);
    player.Press(Tarnel::KeyEnter);
    player.Wait(500);
    player.LookAt("ending");
    player.Listen();
}

Looks Played(int api, const std::function<void(Visitor&)>& afterTheDoor) {
    GameRun run(WrittenGame());
    run.renderer = api;
    run.At(0, [] { Tarnel::SetGameRandomSeed(1); }); // people then wander the same way in every run
    Visitor player(run);
    player.watch.recording = false;
    player.Do([api] { EXPECT_EQ(ReRuv::GetGraphicsState().activeApi, api); });
    LeaveTheHouse(player);
    afterTheDoor(player);
    EXPECT_EQ(player.Play().errors, std::vector<std::string>());
    EXPECT_EQ(player.stuckAt, "");
    return player.looks;
}

// The share of pixels in which a channel differs by more than some levels.
double ShareOff(const Picture& drawn, const Picture& wanted, int levels) {
    if (drawn.pixels.empty() || drawn.pixels.size() != wanted.pixels.size()) return 1;
    int count = 0;
    for (size_t i = 0; i < drawn.pixels.size(); ++i)
        count += std::ranges::any_of(std::array{0, 8, 16}, [&](int shift) {
            return std::abs(int(drawn.pixels[i] >> shift & 255) - int(wanted.pixels[i] >> shift & 255)) >
                   levels;
        });
    return double(count) / double(drawn.pixels.size());
}

} // namespace

// Software rounds each blend down, the card to the nearest level, so several layers differ by a few levels.
// Letters, the turning beam of the lighthouse and the wipe at the door may differ more. Software draws
// letters with only 16 levels.
TEST(OnTheCard, TheWholeGameLooksAsInSoftware) {
    Looks software = Played(ReRuv::SoftwareApi, FindTheStar);
    for (const int api : {ReRuv::Direct3D9Api, ReRuv::Direct3D11Api})
        for (const auto& [name, picture] : Played(api, FindTheStar)) {
            const bool hasOwnRules = name != "home" && name != "stair" && name != "sky";
            EXPECT_LE(ShareOff(picture, software[name], 4), hasOwnRules ? 0.03 : 0.0002)
                << name << " on " << api;
            EXPECT_LE(ShareOff(picture, software[name], 32), 0.0002) << name << " on " << api;
        }
}

TEST(OnTheCard, ALostDeviceLeavesNoTrace) {
    const auto visit = [](bool losesDevice) {
        return Played(ReRuv::Direct3D11Api, [losesDevice](Visitor& player) {
            const auto lose = [&] {
                player.Do([&player, losesDevice] { player.watch.lost = losesDevice; });
                // The loss has the message window load its images anew, and with them its sign begins to
                // move from its first picture. Without a loss it does so in the same frame.
                player.Do([losesDevice] {
                    if (!losesDevice) Game().windows.messageWindow->LoadWindowImage();
                });
                player.Wait(1);
                player.Do([&player] { EXPECT_FALSE(player.watch.lost); });
            };
            lose();
            player.Address(KeeperId);
            player.Wait(20);
            player.LookAt("keeper");
            player.Listen();
            player.LookAt("live");
            player.Do([] { Game().state.liveMapView = 0, Game().transition.CaptureStillView(); });
            lose();
            player.LookAt("still");
        });
    };
    Looks unharmed = visit(false);
    for (const auto& [name, picture] : visit(true))
        EXPECT_EQ(ShareOff(picture, unharmed[name], 0), 0) << name;
}

TEST(OnTheCard, AFrameOfTheVillageTakesFewDrawsAndReadsNothing) {
    Played(ReRuv::Direct3D11Api, [](Visitor& player) {
        DeviceWatch& watch = player.watch;
        player.Wait(30);
        player.Do([&] { watch.recording = true; });
        player.Wait(10);
        player.Do([&] {
            const int frames = watch.Count("Present");
            ASSERT_GT(frames, 0);
            EXPECT_EQ(watch.Count("Read") + watch.Count("Write") + watch.Count("CreateTexture"), 0);
            EXPECT_LE(watch.Count("Draw") / frames, 30);
        });
    });
}
