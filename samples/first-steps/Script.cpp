/*
 * Turns calls such as Say, If or Go into lists of event commands; nothing is carried out here, the
 * functions only build data. Each returns a Script, and scripts are joined in braces or nested as
 * the body of a branch or loop. Page packs a finished script into an event page. The one shared
 * state is the list of texts: Both adds to it while scripts are built, so AllTexts must be called
 * after the last of them.
 */
#include "samples/first-steps/Script.h"

#include "runtime/map/MapDefinitions.h"
#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

constexpr int FromText = 1, FirstCommonEvent = 500000;

struct StoredText {
    std::string japanese, english;
};
// The list is created on first use, so scripts may be built at any time, even while other global
// objects are still being set up. Entries are only added, which keeps the row numbers in finished
// scripts valid.
std::vector<StoredText>& Texts() {
    static std::vector<StoredText> texts;
    return texts;
}

EventCommand Command(std::vector<int32_t> args, std::vector<std::string> texts = {}) {
    return {.args = std::move(args), .texts = std::move(texts)};
}

// Appends a part, indented by one more level.
void Nest(Script& script, const Script& part) {
    // Works on copies, so the part can be used again. Each nesting adds one level: a command in a
    // branch within a loop ends up at 2.
    for (EventCommand command : part.commands) {
        ++command.indent;
        script.commands.push_back(std::move(command));
    }
}

Script PictureCommand(int option, Value number, const std::string& text, const Look& look) {
    // The second argument packs three things: the operation in the low byte, the blend from bit 8
    // and the anchor from bit 12. Words with blend 0 and anchor 1 give 0x1020. The other arguments
    // are known by their position alone.
    return Command({150, option | look.blend << 8 | look.anchor << 12, number.address, look.frames,
                    look.columns, look.rows, look.pattern, look.opacity, look.x, look.y, look.zoom,
                    look.angle, 0, 0x646464},
                   {text});
}

} // namespace

Script::Script(std::initializer_list<Script> parts) {
    // Joins the parts one after another on the same level, so braces group commands without
    // indenting them. An empty part adds nothing.
    for (const Script& part : parts)
        commands.insert(commands.end(), part.commands.begin(), part.commands.end());
}
SharedCommands Script::Finished() const { return Authoring::Script(commands); }

// Values.

namespace {
// The order counts, because these values go into the command as numbers.
enum Assignment { AssignValue, AddValue, SubtractValue, MultiplyValue, DivideValue, RemainderOfValue };
enum Calculation { Plus = 0, RandomBetween = 6 };
enum OperandMeaning {
    Written = 1 << 2, // the number itself, not the variable that it names
    TargetIsPointer = 1 << 4
};
// Stores left and right, combined by the calculation, in the target. Operations with one value
// pass 0 on the right and add it, which changes nothing. Add yields 1 << 8 = 0x100 as its fourth
// argument, Random 6 << 12 = 0x6000.
Script Operation(Value target, Value left, Value right, int assignment, int calculation = Plus,
                 int meaning = 0) {
    return Command(
        {121, target.address, left.address, right.address, meaning | assignment << 8 | calculation << 12});
}
} // namespace

Script Set(Value target, Value value) { return Operation(target, value, 0, AssignValue); }
Script Add(Value target, Value value) { return Operation(target, value, 0, AddValue); }
Script Subtract(Value target, Value value) { return Operation(target, value, 0, SubtractValue); }
Script Multiply(Value target, Value value) { return Operation(target, value, 0, MultiplyValue); }
Script Divide(Value target, Value value) { return Operation(target, value, 0, DivideValue); }
Script Remainder(Value target, Value value) { return Operation(target, value, 0, RemainderOfValue); }
Script Random(Value target, Value least, Value most) {
    return Operation(target, least, most, AssignValue, RandomBetween);
}
// Puts the address of first, moved on by places, into the pointer. Without Written the content of
// that variable would be taken and not its address. AddWherePointed then changes the variable that
// the pointer names, so this has to come before it.
Script PointTo(Value pointer, Value first, Value places) {
    return Operation(pointer, first, places, AssignValue, Plus, Written);
}
Script AddWherePointed(Value pointer, Value value) {
    return Operation(pointer, value, 0, AddValue, Plus, TargetIsPointer);
}
Script SetText(Value target, const std::string& text) { return Command({122, target.address, 0, 0}, {text}); }

Script ReadCell(Value target, int table, Value row, int item) {
    constexpr int FromUserDatabase = 2 << 8 | 1 << 12;
    return Command({250, table, row.address, item, FromUserDatabase, target.address});
}
Script ReadKeys(Value target, bool wait) {
    constexpr int FourDirections = 1, ConfirmAndCancel = 3 << 4, Waits = 1 << 7;
    // The flags add up to 0x31 when the keys are only looked at, and to 0xB1 when the command
    // waits for one.
    return Command({123, target.address, FourDirections | ConfirmAndCancel | (wait ? Waits : 0)});
}
Script ReadMouseButtons(Value target) {
    constexpr int LeftAndRight = 3 << 4, OfMouse = 3 << 8;
    return Command({123, target.address, LeftAndRight | OfMouse});
}
Script ReadSave(Value target, Value save, Value source) {
    return Command({221, target.address, save.address, source.address});
}
Script WriteSave(Value save, Value target, Value value) {
    // The value comes first here and the target last, unlike the order of the parameters.
    return Command({222, value.address, save.address, target.address});
}
Script Type(Value target, int letters) {
    constexpr int FromKeyboard = 3;
    return Command({122, target.address, FromKeyboard, letters});
}

// Order.

namespace {
// Lays out a question, the mark of its first case, the body, if needed the mark 420 with the other
// body, and the end mark 499. The marks stay on the level of the question and only the bodies are
// indented. An empty otherwise leaves out its mark too.
Script Branch(EventCommand question, const Script& then, const Script& otherwise) {
    Script script = std::move(question);
    script.commands.push_back(Command({401, 1}));
    Nest(script, then);
    if (!otherwise.commands.empty()) {
        script.commands.push_back(Command({420, 0}));
        Nest(script, otherwise);
    }
    script.commands.push_back(Command({499}));
    return script;
}
} // namespace

Script If(Condition condition, Script then, Script otherwise) {
    return Branch(Command({111, 1, condition.left, condition.right, condition.comparison}), then, otherwise);
}
Script IfEmpty(Value text, Script then) { return Branch(Command({112, 1, text.address}, {""}), then, {}); }

namespace {
Script Repeated(EventCommand start, const Script& body) {
    Script script = std::move(start);
    Nest(script, body);
    // The end mark stands on the level of the start, which closes the body that was nested between
    // them.
    script.commands.push_back(Command({498}));
    return script;
}
} // namespace

Script Loop(Script body) { return Repeated(Command({170}), body); }
Script Break() { return Command({171}); }
Script Wait(Value frames) { return Command({180, frames.address}); }
Script ReturnToTitle() { return Command({174}); }
Script QuitGame() { return Command({175}); }

Script Call(int commonEvent, std::vector<Value> arguments) {
    // The number of arguments must come before the arguments themselves. Common events are counted
    // from 500000, so event 3 is called as 500003.
    std::vector<int32_t> args = {210, FirstCommonEvent + commonEvent, int32_t(arguments.size())};
    for (const Value argument : arguments) args.push_back(argument.address);
    return Command(std::move(args));
}
Script Reserve(int commonEvent) { return Command({211, FirstCommonEvent + commonEvent, 0}); }

// Words.

std::string Both(const std::string& japanese, const std::string& english) {
    Texts().push_back({japanese, english});
    // The result is not the text but a code that looks it up in the table: the row is fixed, the
    // column comes from the variable for the language. So the language can change after the
    // scripts are built. The third text stored gets row 2; the same words stored twice get two
    // rows.
    return "\\udb[" + std::to_string(TextTable) + ":" + std::to_string(Texts().size() - 1) + ":\\v[" +
           std::to_string(LanguageNumber) + "]]";
}
std::vector<Authoring::Table::Row> AllTexts() {
    std::vector<Authoring::Table::Row> rows;
    // The order of the rows and of the two columns must stay as it is, since the codes made by
    // Both refer to them by number.
    for (const StoredText& text : Texts()) rows.push_back({"", {text.japanese, text.english}});
    return rows;
}

// The number before the text tells the message frame whose face it shows.
Script Say(int who, const std::string& japanese, const std::string& english) {
    return Command({101}, {"@" + std::to_string(who + 1) + "\n" + Both(japanese, english)});
}

Script Choose(std::vector<Choice> choices, int onCancel) {
    constexpr int FirstCase = 2;
    std::vector<std::string> texts;
    for (const Choice& choice : choices) texts.push_back(Both(choice.japanese, choice.english));
    // Cases are numbered from 2, and the case for cancelling, shifted by 4 bits, uses the same
    // numbering as the marks below. Three choices with onCancel 1 give 3 | 3 << 4 = 51. The count
    // has only the low 4 bits, so there may be at most 15 choices.
    Script script = Command({102, int32_t(choices.size()) | (onCancel + FirstCase) << 4}, std::move(texts));
    for (size_t i = 0; i < choices.size(); ++i) {
        script.commands.push_back(Command({401, int32_t(i) + FirstCase}));
        Nest(script, choices[i].then);
    }
    script.commands.push_back(Command({499}));
    return script;
}

Script Ask(int who, const std::string& japanese, const std::string& english, std::vector<Choice> choices,
           int onCancel, int middle) {
    constexpr int MessageTop = 318, LineHeight = 27, Margins = 34;
    // Sets the choices directly above the message: three of them are 27 * 3 + 34 = 115 high and
    // begin at 318 - 115 = 203. The height is worked out first, because the list is moved away
    // below. The place must be set before Choose opens.
    const int height = LineHeight * int(choices.size()) + Margins;
    return {Set(ChoicesX, middle), Set(ChoicesY, MessageTop - height), Say(who, japanese, english),
            Choose(std::move(choices), onCancel)};
}

// Pictures.

enum PictureOperation {
    ShowImage = 0x00,
    ShowWords = 0x20,
    ShowFrame = 0x30,
    MovePicture = 1,
    ErasePicture = 2
};

Script Show(Value number, const std::string& file, const Look& look) {
    return PictureCommand(ShowImage, number, file, look);
}
Script ShowText(Value number, const std::string& text, const Look& look) {
    return PictureCommand(ShowWords, number, text, look);
}
Script ShowStretched(Value number, const std::string& file, int width, int height, const Look& look) {
    Look sized = look;
    // For a stretched frame the command carries the width and height where other pictures have
    // columns and rows, so what the caller's look says about those is not used.
    sized.columns = width, sized.rows = height;
    return PictureCommand(ShowFrame, number, file, sized);
}
Script ShowWindow(Value number, int width, int height, const Look& look) {
    return ShowStretched(number, "Pictures/Window.png", width, height, look);
}
Script Move(Value number, const Look& look) { return PictureCommand(MovePicture, number, "", look); }
Script Erase(Value number, int frames) { return Command({150, ErasePicture, number.address, frames}); }
Script SavePicture(const std::string& file) { return Command({1000, 4}, {file}); }
Script MakeFolder(const std::string& name) { return Command({1000, 1}, {name}); }
Script CopyFile(const std::string& from, const std::string& to) { return Command({1000, 2}, {from, to}); }
Script EraseAll(Value first, Value last, int frames) {
    // The added bit makes the command cover a range, from the first number to the last one at its
    // end.
    return Command({150, ErasePicture | 1 << 24, first.address, frames, 0, 0, last.address});
}
Script IsMouseOver(Value target, Value number) {
    constexpr int OfPicture = 4 << 12, MouseOver = 8;
    return Command({124, target.address, OfPicture, number.address, MouseOver});
}
Script FlashOf(Value number, int red, int green, int blue, int frames) {
    return Command({290, 0, frames, number.address, number.address, red, green, blue});
}

// The world.

Script Play(SoundKind kind, int number, int fadeFrames) {
    return Command({140, kind << 4 | number << 8, fadeFrames});
}
Script Sound(int effect) { return Play(Effect, effect); }
Script Stop(SoundKind kind, int fadeFrames) {
    return Command({140, kind << 4 | FromText << 24, fadeFrames, -1});
}

// The old place stays on the screen until the new one has its light.
Script Go(int map, int x, int y, Curtain curtain) {
    constexpr int Frames = 40, WithWait = 1 << 16;
    // The transition is prepared first and runs with the last command. In between the player is
    // moved and Arrive is called with the new map; one frame passes before the curtain opens.
    // Setting anything up after the last command would let the player see it change.
    return {Command({160, curtain, Frames | WithWait}),
            Command({161}),
            Command({130, -1, x, y, map, 0}),
            Call(Arrive, {map}),
            Wait(1),
            Command({162})};
}
Script SaveGame(Value slot) { return Command({220, 0, slot.address}); }
Script LoadGame(Value slot) { return Command({220, 1, slot.address}); }
Script Tone(Value red, Value green, Value blue, Value frames) {
    return Command({151, 0, frames.address, red.address, green.address, blue.address});
}
Script Flash(int red, int green, int blue, int frames) {
    return Command({151, 1 << 24, frames, red, green, blue});
}
Script Shake(int strength, int frames) { return Command({280, strength | 8 << 4, frames}); }

Script Walk(int who, std::vector<Step> steps, bool wait) {
    // The steps live in one shared route, so copies of the command, such as those that Nest makes,
    // point to the same steps.
    auto route = std::make_shared<MoveRoute>();
    route->runFlags = wait ? 4 : 0;
    route->commands = std::move(steps);
    EventCommand command = Command({201, who});
    command.route = std::move(route);
    return command;
}
// Directions count 2, 4, 6, 8, as on a number pad, and the steps follow each other without gaps: 2
// gives RouteStep itself and 8 gives RouteStep + 3. Turn does the same from RouteFace.
Step StepTo(Direction direction) { return {uint8_t(RouteStep + direction / 2 - 1), {}, {}}; }
Step Turn(Direction direction) { return {uint8_t(RouteFace + direction / 2 - 1), {}, {}}; }
Step Jump() { return {RouteJump, {0, 0}, {}}; }

Script Join(const std::string& graphic, int place) { return Command({270, 2, place}, {graphic}); }
Script Wear(const std::string& graphic) { return Join(graphic, 1); }
Script Appear(int x, int y) { return Command({130, -2, x, y, 0, 0}); }

// Events of maps.

EventPage Page(const PageSettings& settings, const Script& script) {
    EventPage page;
    page.graphicFile = settings.graphic;
    page.direction = uint8_t(settings.direction);
    page.displayMode = uint8_t(settings.blend);
    page.conditions.triggerKind = uint8_t(settings.trigger);
    for (size_t i = 0; i < settings.when.size(); ++i) {
        // The comparison goes into the upper four bits, and the 1 marks the condition as used; the
        // remaining places keep their defaults. The list must not be longer than the conditions
        // that a page can hold.
        page.conditions.operators[i] = uint8_t(settings.when[i].comparison << 4 | 1);
        page.conditions.addresses[i] = settings.when[i].left;
        page.conditions.values[i] = settings.when[i].right;
    }
    // Wandering wins over a route of its own, and without either the event stands still.
    page.route.moveKind = settings.wanders ? MoveRandom : settings.route.empty() ? MoveNone : MoveOwnRoute;
    page.route.moveSpeed = uint8_t(settings.speed);
    page.route.moveFrequency = uint8_t(settings.frequency);
    // Each setting has its own bit above the two that are set in any case. The bit for turns is
    // reversed: an event that turns and is neither passable nor above gets 3, one that keeps its
    // direction gets 7.
    page.route.optionFlags = uint8_t(3 | !settings.turns << 2 | settings.passable << 3 | settings.above << 4);
    page.route.commands = settings.route;
    page.commands = script.Finished();
    // An event without a graphic gets no shadow, even if the settings ask for one.
    page.extraBytes = {uint8_t(settings.shadow && !settings.graphic.empty()), 0, 0};
    return page;
}

MapEvent Event(int id, std::string name, int x, int y, std::vector<EventPage> pages) {
    return {.id = id, .name = std::move(name), .x = x, .y = y, .pages = std::move(pages)};
}

// Gives the second tile of a wide thing the same pages as the first, so it answers the player in
// the same way. The copy needs an id of its own on the map.
MapEvent RightHalf(int id, MapEvent leftHalf) {
    leftHalf.id = id;
    ++leftHalf.x;
    return leftHalf;
}
MapEvent UpperHalf(int id, MapEvent lowerHalf) {
    lowerHalf.id = id;
    // Rows are counted downwards, so the tile above has the smaller y.
    --lowerHalf.y;
    return lowerHalf;
}

} // namespace FirstSteps
