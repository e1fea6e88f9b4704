#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

// Numbers of the pictures that the scripts below show.
constexpr int TitlePicture = 10, FramePicture = 20, FacePicture = 21;

CommonEvent Named(std::string name, Condition condition, uint8_t kind, const Script& script) {
    CommonEvent event;
    event.name = std::move(name);
    event.condition = uint8_t(condition.comparison << 4 | kind);
    event.conditionAddress = condition.left;
    event.conditionValue = condition.right;
    event.commands = script.Finished();
    return event;
}
enum StartKind : uint8_t { WhenCalled, AutoRun, Beside, Always };

Script Title() {
    return {
        Show(TitlePicture, "Pictures/Title.png", {}),
        Set(ChoicesX, 320),
        Set(ChoicesY, 330),
        Loop({
            Choose({{"はじめから", "New game", {Break()}},
                    {"English", "日本語", {If(Language == 0, {Set(Language, 1)}, {Set(Language, 0)})}},
                    {"おわる", "Quit", {EventCommand{.args = {175}}}}}),
        }),
        Set(Playing, 1),
        Erase(TitlePicture, 40),
        Wait(40),
    };
}

// The message window of the player has no frame of its own. This one follows it, with the face that the number of
// the message asks for.
Script FollowMessages() {
    constexpr Value MessageNumber = System(0), MessageOpen = System(12), Shown = Argument(10);
    constexpr Value TextX = System(1), TextY = System(2), SignX = System(5);
    Script faces;
    for (int who = 0; who < WhoCount; ++who)
        faces = {faces, If(MessageNumber == who + 1, {Show(FacePicture, std::string("Faces/") + People[who].file + ".png",
                                                           {.x = 20, .y = 338, .frames = 6})})};
    return {
        Set(TextY, 338),
        Set(SignX, 600),
        If(MessageNumber > 0, {Set(TextX, 160)}, {Set(TextX, 40)}),
        If(MessageOpen == 1,
           {If(Shown != MessageNumber, {
                ShowWindow(FramePicture, 616, 152, {.x = 12, .y = 318, .frames = 6, .opacity = 235}),
                If(MessageNumber > 0, {faces}, {Erase(FacePicture)}),
                Set(Shown, MessageNumber),
            })},
           {If(Shown != -1, {EraseAll(FramePicture, FacePicture, 6), Set(Shown, -1)})}),
    };
}

} // namespace

std::vector<CommonEvent> CommonEvents() {
    std::vector<CommonEvent> events(CommonEventCount);
    events[TitleScreen] = Named("Title", Playing == 0, AutoRun, Title());
    events[MessageFrame] = Named("Message frame", Playing >= 0, Always, FollowMessages());
    for (int i = 0; i < CommonEventCount; ++i) events[size_t(i)].id = i;
    return events;
}

} // namespace FirstSteps
