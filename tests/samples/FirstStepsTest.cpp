// Plays the sample game as a newcomer would.
#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/pictures/PicturePlace.h"
#include "runtime/presentation/state/SystemState.h"
#include "samples/first-steps/Game.h"
#include "tests/samples/SampleGame.h"
#include "tests/support/Pictures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>

using namespace FirstSteps;
using namespace Authoring;
using namespace TestSupport;
using namespace TestSupport;
using Tarnel::Game;

namespace {

// Takes the plain index in the first block, not an address, and doesn't check it, so the number
// must lie within that block.
int ValueOf(const GameRecord& played, int number) {
    return played.variables.variableBlocks[0][size_t(number)];
}

// Finds the part anywhere within a single text, with upper and lower case distinct; a phrase split
// over two texts is not found.
bool WasSaid(const GameRecord& played, const std::string& part) {
    return std::ranges::any_of(played.texts,
                               [&](const std::string& text) { return text.find(part) != std::string::npos; });
}

// Reduces a picture, so that the exact places of people and clouds don't matter.
Picture Reduced(const Picture& picture) {
    // Each 4 by 4 block becomes one pixel. Columns and rows left over at the right and bottom are
    // dropped: a width of 322 gives 80, and the last two columns don't count.
    constexpr int Factor = 4;
    Picture small{picture.width / Factor, picture.height / Factor, {}};
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x) {
            int sums[3] = {};
            for (int i = 0; i < Factor * Factor; ++i) {
                // i runs through the block row by row: i = 6 is its second row, third column.
                const uint32_t pixel =
                    picture
                        .pixels[size_t((y * Factor + i / Factor) * picture.width + x * Factor + i % Factor)];
                for (int channel = 0; channel < 3; ++channel)
                    sums[channel] += int(pixel >> 8 * channel & 255);
            }
            // Starts out opaque; the alpha of the source is not averaged.
            uint32_t mean = 0xFF000000;
            for (int channel = 0; channel < 3; ++channel)
                mean |= uint32_t(sums[channel] / (Factor * Factor)) << 8 * channel;
            small.pixels.push_back(mean);
        }
    return small;
}

// Each look is compared with the stored picture of the same name, as "first-steps/home". These
// runs set no random seed, so people may stand elsewhere; hence the tolerance, which the seeded
// test of tile sizes does without.
void ExpectLooksAsStored(const Newcomer& player) {
    constexpr int Tolerance = 24;
    constexpr double MovingShare = 0.05;
    for (const auto& [name, picture] : player.looks)
        EXPECT_EQ(CompareWithStored(Reduced(picture), "first-steps/" + name, Tolerance, MovingShare), "")
            << name;
}

// The loudness in the second before a frame.
double Loudness(const GameRecord& played, int frame) {
    // Two channels at 44100 samples a second and 60 frames a second make 1470 values a frame, so
    // 60 frames are one second.
    constexpr size_t SamplesPerFrame = 2 * 44100 / 60;
    const size_t end = std::min(played.sound.size(), size_t(frame) * SamplesPerFrame);
    // Subtracting at most end keeps the unsigned value from wrapping: at frame 20, end is 29'400
    // and first becomes 0 instead of a huge number.
    const size_t first = end - std::min(end, 60 * SamplesPerFrame);
    double sum = 0;
    for (size_t i = first; i < end; ++i) sum += played.sound[i] * played.sound[i];
    // The root of the mean square. The divisor is at least 1, so a stretch without samples gives 0
    // and not a division by zero.
    return std::sqrt(sum / double(std::max<size_t>(end - first, 1)));
}

} // namespace

// The calls on a newcomer lay out the session, and Play returns what came of it. Looks, the place
// where it got stuck and the record are therefore examined only after Play.
TEST(FirstSteps, IsPlayedSavedLoadedAndWon) {
    GameRun run(WrittenGame());
    // Has to be set before Play, as the loudness and the peak are taken from the recorded samples.
    run.recordSound = true;

    Newcomer first(run);
    BeginGame(first, "Ada");
    first.Look("home");
    first.GoTo(9, 12); // the door
    first.Listen();
    // Looks at each page of the map outside the door. A page without a graphic must have more than
    // one command or set option 3 of its route, or it would be an obstacle nobody can see.
    first.Do([] {
        for (const Tarnel::Game_Event& event : Game().map.events)
            for (const Tarnel::EventPage& page : event.source->pages)
                EXPECT_TRUE(!page.graphicFile.empty() || page.commands->size() > 1 || page.route.Option(3))
                    << event.source->name << " bars the way after leaving the place";
    });
    first.TalkTo(KeeperId);
    first.Look("lighthouse");
    first.TalkTo(MinaId);
    first.Choose(Yes);
    first.Listen();
    first.TalkTo(ChestId);
    first.TalkTo(MerchantId);
    first.Choose(Lantern);
    first.Listen();
    first.Choose(NothingMore);
    first.Listen();
    // The third press opens the menu again, because saving is chosen from it. The value is
    // captured by copy, so each step keeps its own expectation.
    for (const bool opens : {true, false, true}) { // the key of the menu closes it too
        first.Press(Tarnel::KeyEscape);
        first.Wait(30);
        first.Do([opens] { EXPECT_EQ(Game().interpreter.IsRunning(), opens); });
    }
    // 185 seconds are 3:05. The slot list is later searched for "3:0", which still fits if a few
    // seconds pass before saving, up to 3:09.
    first.Do([] { Game().state.playTimeSeconds = 185; });
    first.Choose(Save);
    first.Wait(20);
    first.Press(Tarnel::KeyRight); // the second slot
    first.Press(Tarnel::KeyEnter);
    first.Listen();
    const GameRecord begun = first.Play();

    EXPECT_EQ(first.stuckAt, "");
    EXPECT_EQ(begun.errors, std::vector<std::string>());
    EXPECT_TRUE(WasSaid(begun, "Good morning, Ada!"));
    EXPECT_EQ(ValueOf(begun, CoinsNumber), 30);
    EXPECT_EQ(ValueOf(begun, int(FirstGoods) + int(Lantern)), 1);
    ExpectLooksAsStored(first);
    for (const char* moment : {"title", "home", "lighthouse"})
        EXPECT_GT(Loudness(begun, first.lookFrames[moment]), 0.01) << moment;
    // Mixed sound beyond 1.0 would be clipped. The maximum needs at least one sample, which the
    // recording provides.
    EXPECT_LE(*std::ranges::max_element(begun.sound), 1.0f);

    // Another day: the program was closed in between.
    GameRun nextRun(run.Folder());
    Newcomer later(nextRun);
    later.Wait(30);
    later.Choose(Continue);
    later.Wait(20);
    // Builds a step that places the mouse. It returns a lambda holding copies, because the
    // arguments are gone by the time the step runs.
    const auto point = [](int x, int y, bool clicks) {
        return [=] {
            Tarnel::InputState& input = Game().input;
            input.forcedMouseX = x, input.forcedMouseY = y;
            input.forcedMouse[Tarnel::LeftButton] = clicks;
        };
    };
    // Points without clicking first, so that the list can be looked at with the slot under the
    // mouse; the click follows as a step of its own.
    later.Do(point(320, 200, false)); // the second slot
    later.Look("slots");
    later.Do([] { EXPECT_NE(Tarnel::PictureFileName(62).find("3:0"), std::string::npos); });
    later.Do(point(320, 200, true));
    // The condition is also a check: whenever it is asked, either the village is loaded or the
    // slots' background is there. A gap between the two fails even if loading succeeds later.
    later.Until([] { // the slots stay on the screen until the game appears
        const bool isLoaded = Game().map.mapId == VillageMap;
        EXPECT_TRUE(isLoaded || Game().pictures.Find(SlotBackground));
        return isLoaded;
    });
    later.Wait(60);
    // Checks one thing of each kind the save must restore: the map, the follower, a variable and
    // the music. The 30 coins are those left after buying the lantern in the first session.
    later.Do([] {
        EXPECT_EQ(Game().map.mapId, VillageMap);
        EXPECT_EQ(Game().player.followers[0].graphicFile, "People/Mina.png");
        EXPECT_EQ(Game().variables.GetIntVariable(Coins.address), 30);
        EXPECT_EQ(Game().state.currentBgm, VillageSong);
    });
    // The stones come first: they must bring the stair, and the step to 30, 5 then leads up into
    // the sky.
    for (const int stone : {MoonId, WaveId, SunId}) later.TalkTo(stone);
    later.Wait(150);
    later.Look("stair");
    later.GoTo(30, 5);
    later.Listen();
    later.Look("sky");
    for (int hop = 0; hop < 3; ++hop) later.Touch(StarId);
    later.Do([] { EXPECT_EQ(Game().variables.GetIntVariable(Story.address), StarIsFound); });
    later.Address(KeeperId);
    later.Wait(60);
    later.Press(Tarnel::KeyEnter);
    later.Wait(500);
    later.Look("ending");
    later.Until(
        [] { return Tarnel::PictureFileName(Thanks).find("Thank you for playing!") != std::string::npos; });
    later.Listen(); // until the title shows its choices
    const GameRecord ended = later.Play();

    EXPECT_EQ(later.stuckAt, "");
    EXPECT_EQ(ended.errors, std::vector<std::string>());
    EXPECT_FALSE(WasSaid(ended, "\"")) << "the font draws it as a closing mark";
    EXPECT_EQ(ValueOf(ended, PlayingNumber), 0); // back at the title
    ExpectLooksAsStored(later);
    // Both runs are still in scope here, so the library must have released its blocks when playing
    // ended and not when the objects go away.
    EXPECT_EQ(ReRuv::GetTrackedBlockCount(), 0u) << "two runs of the library must leave no memory behind";
}

TEST(FirstSteps, CanBeWonByWhoeverBuysThreeHats) {
    GameRun run(WrittenGame());
    Newcomer player(run);
    BeginGame(player);
    player.GoTo(9, 12); // the door
    player.Listen();
    // The chest is visited before each round of shopping, so whoever spent the coins on hats can
    // still afford the lantern in the second. The round brackets matter: they make three hats,
    // where braces would make a list of the number 3 and one hat.
    for (const std::vector<int>& wishes : {std::vector<int>(3, StrawHat), {Lantern}}) {
        player.TalkTo(ChestId);
        player.TalkTo(MerchantId);
        // All wishes of a round are bought in one conversation, which NothingMore ends.
        for (const int wish : wishes) {
            player.Choose(wish);
            player.Listen();
        }
        player.Choose(NothingMore);
        player.Listen();
    }
    const GameRecord played = player.Play();
    EXPECT_EQ(player.stuckAt, "");
    EXPECT_EQ(ValueOf(played, int(FirstGoods) + int(StrawHat)), 3);
    EXPECT_EQ(ValueOf(played, int(FirstGoods) + int(Lantern)), 1);
}

TEST(FirstSteps, AnswersAtEachHalfOfLargeThings) {
    GameRun run(WrittenGame());
    Newcomer player(run);
    BeginGame(player);
    // Walks to the place, turns towards the thing with the key and then asks it with Enter.
    const auto look = [&](int key, int x, int y) {
        player.GoTo(x, y);
        player.Press(key);
        player.Press(Tarnel::KeyEnter);
        player.Wait(20);
    };
    for (const int x : {2, 3}) {
        look(Tarnel::KeyUp, x, 6);
        player.Choose(NoNap);
        player.Listen();
    }
    look(Tarnel::KeyLeft, 4, 4); // beside the pillow
    player.Choose(NoNap);
    player.Listen();
    for (const int x : {7, 8}) {
        look(Tarnel::KeyUp, x, 5);
        player.Listen();
    }
    player.GoTo(9, 12); // the door
    player.Listen();
    // The well is asked from above and from below at both columns, which gives the four answers
    // counted at the end.
    for (const int x : {12, 13}) {
        look(Tarnel::KeyDown, x, 14);
        player.Listen();
        look(Tarnel::KeyUp, x, 17);
        player.Listen();
    }
    for (const int x : {34, 35}) { // the lighthouse
        player.GoTo(x, 25);
        for (int halfStep = 0; halfStep < 2; ++halfStep) player.Press(Tarnel::KeyUp); // the second bumps
        player.Listen();
    }
    const GameRecord played = player.Play();
    EXPECT_TRUE(player.succeeded) << player.stuckAt;
    // The counts are the number of places asked: the bed at two columns and once from the side
    // makes 3. A text counts once, and both too few and too many fail, so a half that stays silent
    // or answers twice is noticed.
    for (const auto& [answer, times] : {std::pair{"Take a nap?", 3},
                                        {"Your first adventure", 2},
                                        {"A deep well.", 4},
                                        {"The door is locked.", 2}})
        EXPECT_EQ(std::ranges::count_if(
                      played.texts,
                      [&](const std::string& text) { return text.find(answer) != std::string::npos; }),
                  times)
            << answer;
}

TEST(FirstSteps, ShowsItsVillageWithSmallAndLargeTiles) {
    for (const int tileSize : {16, 48}) {
        // Declared before the run, so it is destroyed after it and the folder outlives the game
        // playing in it.
        const TemporaryFolder folder;
        ASSERT_TRUE(WriteGame(folder.path, tileSize));
        GameRun run(folder.path);
        Newcomer player(run);
        player.Do([] { Tarnel::SetGameRandomSeed(1); }); // people then wander the same way in every run
        BeginGame(player);
        player.GoTo(9, 12); // the door
        player.Listen();
        player.GoTo(14, 6); // behind a tree, beside the house
        player.Look("tree");
        player.GoTo(20, 27); // behind the fisher, over the water
        player.Look("pier");
        const GameRecord played = player.Play();
        EXPECT_EQ(player.stuckAt, "");
        EXPECT_EQ(played.errors, std::vector<std::string>());
        // The tile size is part of the stored name, as in "first-steps/tree16". With the seed
        // fixed, no tolerance is passed.
        for (const char* moment : {"tree", "pier"})
            EXPECT_EQ(CompareWithStored(Reduced(player.looks[moment]),
                                        "first-steps/" + (moment + std::to_string(tileSize))),
                      "");
    }
}

TEST(FirstSteps, HidesTheShadowOfWhoeverStandsBehindAHouse) {
    const auto redOfTheRoof = [](bool castsShadow) {
        GameRun run(WrittenGame());
        Newcomer player(run);
        // The same seed in both runs, so the shadow is the only intended difference between the
        // two pictures.
        player.Do([] { Tarnel::SetGameRandomSeed(1); });
        BeginGame(player);
        player.GoTo(9, 12); // the door
        player.Listen();
        player.GoTo(9, 5);
        player.Do([castsShadow] { Game().player.SetShadow(castsShadow); });
        player.Look("roof");
        player.Play();
        const Picture& picture = player.looks["roof"];
        // The middle of column 9, two pixels into row 6. The player stands in row 5, so a shadow
        // drawn over the roof would darken this spot.
        constexpr int X = 9 * TileSize + TileSize / 2, Y = 6 * TileSize + 2; // just below his feet
        return int(picture.pixels.at(size_t(Y * picture.width + X)) >> 16 & 255);
    };
    EXPECT_NEAR(redOfTheRoof(true), redOfTheRoof(false), 2); // a blend rounds
}

TEST(FirstSteps, LooksTheSameOnAScreenOf16Bits) {
    const auto village = [](int bits) {
        GameRun run(WrittenGame());
        Newcomer player(run);
        // The depth is changed as the first step, before the game begins, and the seed makes both
        // runs alike in everything else.
        player.Do([bits] {
            Tarnel::SetGameRandomSeed(1);
            ReRuv::Graphics_Screen_ChangeMode(-1, -1, bits, false, -1);
        });
        BeginGame(player);
        player.GoTo(9, 12); // the door
        player.Listen();
        player.GoTo(14, 6);
        player.Look("village");
        player.Play();
        return player.looks["village"];
    };
    const Picture deep = village(32), shallow = village(16);
    // The loop below indexes both pictures with one counter, so a difference in size has to end
    // the test here.
    ASSERT_EQ(deep.pixels.size(), shallow.pixels.size());
    // Each layer (ground, tone, things, shadows, clouds) rounds its colours down to a step of five bits.
    constexpr int Step = 8, Layers = 5;
    int largest = 0, sum = 0;
    for (size_t i = 0; i < deep.pixels.size(); ++i) {
        for (const int shift : {0, 8, 16}) {
            const int loss =
                std::abs(int(deep.pixels[i] >> shift & 255) - int(shallow.pixels[i] >> shift & 255));
            largest = std::max(largest, loss);
            sum += loss;
        }
    }
    // Without any loss the change of depth had no effect, and the comparison would prove nothing.
    EXPECT_GT(largest, 0);
    EXPECT_LE(largest, Layers * Step);
    // The limit for a single value is 5 * 8 = 40, but the mean over all three channels must stay
    // below 16, so a picture that is darker throughout fails too.
    EXPECT_LT(sum / (3 * std::ssize(deep.pixels)), 2 * Step);
}

TEST(FirstSteps, SpeaksJapaneseOnceItWasChosen) {
    const auto expectJapanese = [](const GameRecord& played) {
        EXPECT_TRUE(WasSaid(played, "おはよう、ニコ！"));
        EXPECT_NE(played.captions.back().find("画面変更"), std::string::npos) << played.captions.back();
    };
    GameRun run(WrittenGame());
    Newcomer player(run);
    player.Wait(30);
    player.Choose(OtherLanguage);
    BeginGame(player);
    expectJapanese(player.Play());

    // The language is not chosen again, so it must have been kept in the folder of the first run.
    GameRun nextRun(run.Folder());
    Newcomer nextDay(nextRun);
    BeginGame(nextDay);
    expectJapanese(nextDay.Play());
}

TEST(FirstSteps, ShowsAllPagesInOneWindow) {
    GameRun run(WrittenGame());
    Newcomer player(run);
    int opacity = 0, openings = 0;
    bool opens = false;
    // Counts how often the window begins to appear. A missing window counts as opacity 0. For 0,
    // 100, 255, 255, 100, 0 only the first rise counts, as the exchange returns true until the
    // opacity falls. A dip between pages, such as 255, 200, 255, would count as a second opening.
    player.watch = [&] {
        const Tarnel::Picture* window = Game().pictures.Find(MessageWindow);
        const int now = window ? PlacePicture(*window, {}).opacity : 0;
        if (now > opacity && !std::exchange(opens, true)) ++openings;
        if (now < opacity) opens = false;
        opacity = now;
    };
    BeginGame(player);
    // More than three texts make sure that pages were really turned; a single page would open one
    // window anyway.
    EXPECT_GT(player.Play().texts.size(), 3u);
    EXPECT_EQ(openings, 1);
}

// A player leaves the house, or climbs into the sky, and then presses random keys.
// SOAK_MINUTES=60 plays for an hour of the game's time.
TEST(FirstSteps, SurvivesAnyInput) {
    constexpr int FramesAMinute = 3600, ReadyAt = 1000;
    // Enter stands here three times among ten, so it is drawn more often than other keys and
    // conversations move on.
    constexpr int Keys[] = {Tarnel::KeyUp,        Tarnel::KeyDown,  Tarnel::KeyLeft,  Tarnel::KeyRight,
                            Tarnel::KeyEnter,     Tarnel::KeyEnter, Tarnel::KeyEnter, Tarnel::KeyEscape,
                            Tarnel::KeyLeftShift, Tarnel::KeySpace};
    const char* minutes = std::getenv("SOAK_MINUTES");
    // A setting that is no number is read as 0 and raised to one minute; 60 gives 216'000 frames.
    int left = FramesAMinute * (minutes ? std::max(std::atoi(minutes), 1) : 1);
    uint32_t seed = 1;
    // Starts from a fixed seed, so a failure can be repeated. The upper 16 bits are used, which
    // also keeps the value positive before the remainder is taken.
    const auto random = [&](int count) {
        seed = seed * 1664525 + 1013904223;
        return int(seed >> 16) % count;
    };
    GameRun whole(WrittenGame()); // keeps the saves
    for (int start = 0; left > 0; ++start) {
        GameRun run(whole.Folder());
        Newcomer player(run);
        BeginGame(player);
        player.GoTo(9, 12);
        player.Listen();
        // Every second game goes to the sky. The lantern and the story are set directly instead of
        // being earned.
        if (start % 2) {
            player.Do([] {
                Game().variables.SetIntVariable(Owned(Lantern).address, 1);
                Game().variables.SetIntVariable(Story.address, StairIsThere);
                // The transfer counts in half tiles, while GoTo below takes whole ones, hence the
                // doubled numbers.
                Game().player.TransferTo(2 * 30, 2 * 7);
            });
            player.GoTo(30, 5);
            player.Listen();
        }
        player.Do([&, wanted = start % 2 ? SkyMap : VillageMap] { EXPECT_EQ(Game().map.mapId, wanted); });
        // A game lasts at most five minutes, or 18'000 frames, but at least until ReadyAt, so that
        // the way to the map can be finished. With 300 frames left it lasts 1000 and no random key
        // is pressed.
        const int longest = std::max(ReadyAt, std::min(left, 5 * FramesAMinute));
        player.Wait(longest);
        // Keys start only at ReadyAt, so they don't disturb the scripted way. They follow each
        // other after 4 to 23 frames but are held for 1 to 60, so several can be down at once.
        for (int frame = ReadyAt; frame < longest; frame += 4 + random(20))
            run.Hold(Keys[random(std::size(Keys))], frame, 1 + random(60));
        const GameRecord played = player.Play(longest);
        ASSERT_EQ(played.errors, std::vector<std::string>()) << "in game " << start;
        ASSERT_EQ(played.dialogs, std::vector<std::string>()) << "in game " << start;
        // Counts the frames really played, so a game that ended early leaves more time for the
        // next.
        left -= played.frames;
    }
}
