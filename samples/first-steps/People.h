// The people of the village: one figure, many looks. The same looks give the sheet that walks on the map and
// the face that stands beside the words.
#pragma once

#include "samples/first-steps/Painter.h"

namespace FirstSteps {

enum class Hair { Short, Long, Bun, Tail, Bald, Curls };
enum class Hat { None, Straw, Cap, Scarf };

struct Person {
    const char* file; // "People/FILE.png", "Faces/FILE.png"
    Colour skin, hair, eyes, coat, trousers;
    Hair cut = Hair::Short;
    Hat hat = Hat::None;
    Colour hatColour = Rgb(0xE8C877);
    bool skirt = false, beard = false, glasses = false, apron = false;
    Colour scarf = {0, 0, 0, 0}; // transparent: wears no scarf
};

enum Who { Hero, Mina, Grandma, Keeper, Merchant, Fisher, Boy, WhoCount };
extern const Person People[WhoCount];

enum Facing { Front, Left, Right, Back }; // the rows of a sheet

Canvas Standing(const Person& person, Facing facing, float scale); // 32 x 48 units
Canvas WalkingSheet(const Person& person);                         // 3 steps across; down, left, right, up
Canvas Face(const Person& person);
Canvas Cat(Facing facing, int step, float scale); // 32 x 32 units
Canvas CatSheet();

constexpr int FaceSize = 128;

} // namespace FirstSteps
