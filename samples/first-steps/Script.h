// Event scripts as they read in the source:
//
//     const Script greeting = {
//         Say(Mina, "海へ行く？", "Shall we go to the sea?"),
//         Choose({{"はい", "Yes", {Join(Mina)}}, {"いいえ", "No", {}}}),
//         If(Coins >= 10, {Sound(Bell)}),
//     };
//
// Texts come in Japanese and English. They go to a table of the game's database, and the player sees the
// column that the variable `Language` names.
#pragma once

#include "authoring/GameWriter.h"
#include "runtime/data/MapFile.h"
#include "samples/first-steps/People.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace FirstSteps {

// A piece of a script: any number of commands.
struct Script {
    Script() = default;
    Script(std::initializer_list<Script> parts);
    Script(Tarnel::EventCommand command) : commands{std::move(command)} {}

    Tarnel::SharedCommands Finished() const;

    Tarnel::CommandList commands;
};

// Values.

struct Value { // a number in a command: a constant, or the address of a variable or of a database cell
    int32_t address = 0;
    constexpr Value(int32_t address) : address(address) {}
};
constexpr Value Variable(int n) { return 2000000 + n; }
constexpr Value Text(int n) { return 3000000 + n; }
constexpr Value System(int n) { return 9000000 + n; }
constexpr Value Own(int n) { return 1100000 + n; }      // self variable of the map event that runs
constexpr Value Argument(int n) { return 1600000 + n; } // self variable of the common event that runs
constexpr Value Cell(int table, int row, int item) { return 1000000000 + table * 1000000 + row * 100 + item; }

struct Condition {
    enum Comparison { Greater, AtLeast, Equal, AtMost, Less, Unequal } comparison;
    int32_t left, right;
};
constexpr Condition operator==(Value a, Value b) { return {Condition::Equal, a.address, b.address}; }
constexpr Condition operator!=(Value a, Value b) { return {Condition::Unequal, a.address, b.address}; }
constexpr Condition operator>=(Value a, Value b) { return {Condition::AtLeast, a.address, b.address}; }
constexpr Condition operator<=(Value a, Value b) { return {Condition::AtMost, a.address, b.address}; }
constexpr Condition operator>(Value a, Value b) { return {Condition::Greater, a.address, b.address}; }
constexpr Condition operator<(Value a, Value b) { return {Condition::Less, a.address, b.address}; }

Script Set(Value target, Value value);
Script Add(Value target, Value value);
Script Subtract(Value target, Value value);
Script Multiply(Value target, Value value);
Script Divide(Value target, Value value);
Script Remainder(Value target, Value value);
Script Random(Value target, Value least, Value most);
Script SetText(Value target, const std::string& text);

// Makes `pointer` hold the address of the variable that stands `places` behind `first`.
Script PointTo(Value pointer, Value first, Value places);
Script AddWherePointed(Value pointer, Value value);
Script ReadCell(Value target, int table, Value row, int item); // from the game's own database
Script ReadKeys(Value target, bool wait); // gives 2, 4, 6, 8 for a direction, 10 for confirm, 11 for cancel
// Reads a variable from a save: a slot's number or a text variable with a file name. 0 without a save.
Script ReadSave(Value target, Value save, Value source);
Script WriteSave(Value save, Value target, Value value);
Script Type(Value target, int letters); // the player writes a text
constexpr int Confirmed = 10, Cancelled = 11;
Script ReadMouseButtons(Value target); // gives a button that is held: `LeftClicked` or `RightClicked`
constexpr int LeftClicked = 20, RightClicked = 21;

// Order.

Script If(Condition condition, Script then, Script otherwise = {});
Script IfEmpty(Value text, Script then);
Script Loop(Script body); // until `Break`
Script Break();
Script Wait(Value frames);
Script ReturnToTitle(); // the game is then as it was at its start
Script QuitGame();
Script Call(int commonEvent, std::vector<Value> arguments = {});
Script Reserve(int commonEvent); // runs it as soon as no other script runs

// Words.

constexpr int Nobody = -1; // a voice without a face
// Gives a text for any command, which shows in the player's language.
std::string Both(const std::string& japanese, const std::string& english);
Script Say(int who, const std::string& japanese, const std::string& english);

struct Choice {
    std::string japanese, english;
    Script then;
};
// `onCancel` is the index of the choice that the cancel key takes.
Script Choose(std::vector<Choice> choices, int onCancel = -1);
Script Ask(int who, const std::string& japanese, const std::string& english, std::vector<Choice> choices,
           int onCancel = -1, int middle = 540); // `Say` with `Choose`; the choices stand above the message
std::vector<Authoring::Table::Row> AllTexts();   // the rows of the table `Texts`

// Pictures.

struct Look {
    int x = 0, y = 0;
    int frames = 0, opacity = 255, zoom = 100, angle = 0; // angle in tenths of a degree
    int anchor = 0;                                       // 0 upper left corner, 1 middle
    int pattern = 1, columns = 1, rows = 1;
    int blend = 0; // 1 adds light
};
Script Show(Value number, const std::string& file, const Look& look);
Script ShowText(Value number, const std::string& text, const Look& look);
Script ShowWindow(Value number, int width, int height, const Look& look); // looks like the frame of messages
Script ShowStretched(Value number, const std::string& file, int width, int height, const Look& look);
Script Move(Value number, const Look& look);
Script Erase(Value number, int frames = 0);
Script SavePicture(const std::string& file); // saves a picture of the screen
Script MakeFolder(const std::string& name);
Script CopyFile(const std::string& from, const std::string& to);
Script EraseAll(Value first, Value last, int frames = 0);
Script IsMouseOver(Value target, Value number);                         // gives 1 or 0
Script FlashOf(Value number, int red, int green, int blue, int frames); // flashes one picture

// The world.

enum SoundKind { Song = 0, Surroundings = 1, Effect = 2 };
Script Play(SoundKind kind, int number, int fadeFrames = 0);
Script Sound(int effect);
Script Stop(SoundKind kind, int fadeFrames = 60);
enum Curtain { Fade = -1, Iris = 0 };                     // Iris: the first transition picture
Script Go(int map, int x, int y, Curtain curtain = Fade); // also sets the light and the music of the place
Script SaveGame(Value slot);
Script LoadGame(Value slot);                                   // ends the script when it succeeds
Script Tone(Value red, Value green, Value blue, Value frames); // percent
Script Flash(int red, int green, int blue, int frames);
Script Shake(int strength, int frames);

enum Direction { South = 2, West = 4, East = 6, North = 8 };
using Step = Tarnel::MoveRouteCommand;
constexpr int Player = -2, ThisOne = -1;
Script Walk(int who, std::vector<Step> steps, bool wait = true);
Step StepTo(Direction direction);
Step Turn(Direction direction);
Step Jump();
Script Join(const std::string& graphic, int place = 2);
Script Wear(const std::string& graphic); // changes the graphic of the player
Script Appear(int x, int y);             // moves the event that runs

// Events of maps.

struct PageSettings {
    std::string graphic;
    Direction direction = South;
    int trigger = 0; // EventTrigger
    std::vector<Condition> when;
    std::vector<Step> route; // repeated for ever
    bool wanders = false, passable = false, above = false, shadow = true, turns = true;
    int frequency = 3, speed = 2, blend = 0;
};
Tarnel::EventPage Page(const PageSettings& settings, const Script& script = {});
Tarnel::MapEvent Event(int id, std::string name, int x, int y, std::vector<Tarnel::EventPage> pages);
Tarnel::MapEvent RightHalf(int id, Tarnel::MapEvent leftHalf);  // of a thing that is two tiles wide
Tarnel::MapEvent UpperHalf(int id, Tarnel::MapEvent lowerHalf); // of a thing that bars the way on two rows

} // namespace FirstSteps
