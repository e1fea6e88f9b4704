/*
 * Paints people and a cat from simple shapes on a grid 32 units wide, with the people's colours
 * and clothes taken from a table. A Figure paints one person straight onto a canvas, and later
 * parts cover earlier ones, so the order of calls matters: BackHair, then Body or Bust, then Head,
 * which adds face, beard, hair and hat. Standing, WalkingSheet and Face set up the canvas and make
 * these calls. Cat works in a similar way with its own small helpers, and CatSheet lays its
 * pictures out as WalkingSheet does.
 */
#include "samples/first-steps/People.h"

namespace FirstSteps {

constexpr Colour Fair = Rgb(0xF7D3B2), Tan = Rgb(0xE3AE82), Brown = Rgb(0xB57A52);

// Fields have to be named in the order in which Person declares them, and those left out keep its
// defaults. A scarf is painted where its alpha is above 0, and Rgb gives alpha 1, so naming a
// colour puts the scarf on. With a skirt the legs take the skin colour, so `trousers` doesn't
// show.
const Person People[WhoCount] = {
    {.file = "Hero",
     .skin = Fair,
     .hair = Rgb(0x8A4B2E),
     .eyes = Rgb(0x3D7A5A),
     .coat = Rgb(0xD8553F),
     .trousers = Rgb(0x4A5878),
     .cut = Hair::Short,
     .scarf = Rgb(0xF2C14E)},
    {.file = "Mina",
     .skin = Fair,
     .hair = Rgb(0xE9B04A),
     .eyes = Rgb(0x3C74B0),
     .coat = Rgb(0x4F9FB8),
     .trousers = Rgb(0x4F9FB8),
     .cut = Hair::Tail,
     .skirt = true,
     .scarf = Rgb(0xF5F0E0)},
    {.file = "Grandma",
     .skin = Fair,
     .hair = Rgb(0xCFCBD8),
     .eyes = Rgb(0x5A5270),
     .coat = Rgb(0x8C6BA8),
     .trousers = Rgb(0x8C6BA8),
     .cut = Hair::Bun,
     .skirt = true,
     .glasses = true,
     .apron = true},
    {.file = "Keeper",
     .skin = Tan,
     .hair = Rgb(0xE4E2E0),
     .eyes = Rgb(0x3E5A86),
     .coat = Rgb(0x2F4A73),
     .trousers = Rgb(0x3A3848),
     .cut = Hair::Bald,
     .hat = Hat::Cap,
     .hatColour = Rgb(0x2F4A73),
     .beard = true},
    {.file = "Merchant",
     .skin = Brown,
     .hair = Rgb(0x2E2433),
     .eyes = Rgb(0x5B3A22),
     .coat = Rgb(0x3F8F63),
     .trousers = Rgb(0x6A4A3A),
     .cut = Hair::Curls,
     .hat = Hat::Scarf,
     .hatColour = Rgb(0xE6763B),
     .apron = true},
    {.file = "Fisher",
     .skin = Tan,
     .hair = Rgb(0x5A3B2C),
     .eyes = Rgb(0x4B3A2A),
     .coat = Rgb(0xE8DFC8),
     .trousers = Rgb(0x5E7FA0),
     .cut = Hair::Short,
     .hat = Hat::Straw,
     .beard = true},
    {.file = "Boy",
     .skin = Brown,
     .hair = Rgb(0x33263A),
     .eyes = Rgb(0x4A2F22),
     .coat = Rgb(0xF0B93A),
     .trousers = Rgb(0x5A7D4E),
     .cut = Hair::Curls},
};

namespace {

constexpr float Middle = 16; // horizontal middle of a figure, which is 32 units wide and 48 high
// The head is measured from its middle: HeadX is half its width and HeadHeight the way up to its
// top, which is at 18.5 - 9.6 = 8.9.
constexpr float HeadY = 18.5f, HeadX = 10.2f, HeadHeight = 9.6f;

Colour Darker(Colour colour, float share = 0.32f) {
    return Faint(Mix(colour, Rgb(0x3A2350), share), colour.a);
}
Colour Lighter(Colour colour, float share = 0.3f) {
    return Faint(Mix(colour, Rgb(0xFFF3D0), share), colour.a);
}

// Paints one figure. Shapes are written for a figure that looks left. For one that looks right they are
// mirrored, but the light still comes from the left.
class Figure {
public:
    // Canvas and person are kept as references and have to outlive the figure. `large` chooses the
    // detailed face and thinner lines over the plain ones of the walking sheet.
    Figure(Canvas& canvas, const Person& person, Facing facing, bool large)
        : canvas(canvas), person(person), facing(facing), large(large) {}

    void Body(int step);
    void Bust();
    void BackHair();
    void Head();

private:
    // A shape must pass through here just once, as a second time would mirror it back. Part and
    // Mark do it themselves, but a direct call to the canvas with a shape off the middle has to do
    // it too. An eye at 10.4 lands at 2 * 16 - 10.4 = 21.6 when the figure looks right.
    Shape Seen(Shape shape) const { return facing == Right ? Mirrored(std::move(shape), Middle) : shape; }
    bool Sideways() const { return facing == Left || facing == Right; }

    // A part with its dark side and its outline.
    void Part(Shape shape, Colour colour, float shade = 2.5f) {
        // Mirroring has to come before shading. Otherwise the dark side would change places with
        // the shape.
        shape = Seen(std::move(shape));
        canvas.Fill(shape, colour);
        canvas.Shade(shape, Darker(colour), shade, large ? 0.35f : 0.5f);
        if (large) canvas.Light(shape, Faint(Lighter(colour), 0.55f), 0.9f, 0.4f);
        // The width grows with the scale: 0.5 at a scale of 3.9 is nearly 2 pixels, while a
        // walking figure at scale 1 gets 0.85 of a pixel.
        canvas.Outline(shape, Ink, large ? 0.5f : 0.85f);
    }
    void Mark(Shape shape, Colour colour) { canvas.Fill(Seen(std::move(shape)), colour); }

    void Leg(float x, float lift);
    void Eye(float x);
    void Features();
    void FrontHair();
    void HairRing();
    void Curls();
    void HairFromBehind();
    void Fringe();
    void Headgear();

    Canvas& canvas;
    const Person& person;
    Facing facing;
    bool large;
};

// The leg starts at 36, so that the coat, painted later, overlaps its top, and the shoe goes over
// its lower end. A lift of 2.2 ends the shoe at 44.3 instead of 46.5.
void Figure::Leg(float x, float lift) {
    const float bottom = 46.5f - lift;
    Part(Box(x - 2.3f, 36, x + 2.3f, bottom - 1, 1.2f), person.skirt ? person.skin : person.trousers, 1.2f);
    const float toe = Sideways() ? 1.1f : 0;
    Part(Box(x - 2.6f - toe, bottom - 3.4f, x + 2.5f, bottom, 1.3f), Rgb(0x6B4636), 1);
}

void Figure::Body(int step) {
    // Steps run from 0 to 2 and step 1 stands still, so swing is -1, 0 or 1.
    const float swing = float(step - 1);
    const bool left = step == 0, right = step == 2;
    if (Sideways()) {
        // The far leg is painted first. In step 0 it is ahead at 14.6 with the near one at 17.4;
        // in step 2 the near one is ahead at 12.6. The leg ahead is the one that is lifted.
        Leg(Middle + 1 + 2.4f * swing, left ? 1.2f : 0);
        Leg(Middle - 1 - 2.4f * swing, right ? 1.2f : 0);
    } else {
        Leg(Middle - 2.9f, left ? 2.2f : 0);
        Leg(Middle + 2.9f, right ? 2.2f : 0);
    }

    const float half = Sideways() ? 5.2f : 6.4f, hem = person.skirt ? 43.2f : 40.2f;
    const float flare = person.skirt ? 2.4f : 0.4f;
    const Shape coat = Blob({{Middle - half + 1.4f, 26.5f},
                             {Middle + half - 1.4f, 26.5f},
                             {Middle + half, 33},
                             {Middle + half + flare, hem - 1},
                             {Middle, hem + 0.6f},
                             {Middle - half - flare, hem - 1},
                             {Middle - half, 33}});
    if (!Sideways()) {
        // From the front and back, both arms go under the coat, which hides where they start. They
        // swing against each other: in step 0 one hand is at 38.1 and the other at 36.3.
        Part(Stroke({{Middle - 6, 29.5f}, {Middle - 8.3f, 35.2f - 0.9f * swing}}, 3.8f), person.coat, 1.2f);
        Part(Stroke({{Middle + 6, 29.5f}, {Middle + 8.3f, 35.2f + 0.9f * swing}}, 3.8f), person.coat, 1.2f);
        Part(Circle(Middle - 8.5f, 37.2f - 0.9f * swing, 1.9f), person.skin, 0.8f);
        Part(Circle(Middle + 8.5f, 37.2f + 0.9f * swing, 1.9f), person.skin, 0.8f);
    }
    Part(coat, person.coat, 3);
    if (person.apron && facing != Back) {
        // From the side the apron is narrower and sits toward the front, from 11 to 16.6. It has
        // to come after the coat and before the near arm.
        const float shift = Sideways() ? -2.2f : 0, width = Sideways() ? 2.8f : 4.2f;
        const Shape apron = Box(Middle + shift - width, 31.5f, Middle + shift + width, hem - 1.2f, 1.4f);
        Mark(apron, Rgb(0xF6EFE2));
        canvas.Shade(Seen(apron), Rgb(0xC9BBCB), 1.6f);
    }
    if (!person.skirt && !person.apron && facing != Back)
        Mark(Box(Middle - half, 36.4f, Middle + half, 37.8f), Darker(person.coat, 0.55f)); // belt
    if (Sideways()) {
        // The near arm lies over the coat and swings against the near leg: in step 0 the hand is
        // at 12.2 and the leg at 17.4.
        Part(Stroke({{Middle, 30}, {Middle + 3.4f * swing, 35.6f}}, 4), person.coat, 1.2f);
        Part(Circle(Middle + 3.8f * swing, 37.4f, 1.9f), person.skin, 0.8f);
    }
    if (person.scarf.a > 0) {
        if (facing == Back)
            Part(Blob({{Middle + 1, 28}, {Middle + 4, 28}, {Middle + 5.5f, 35}, {Middle + 2, 36}}),
                 person.scarf, 1);
        Part(Box(Middle - 5.6f, 25.6f, Middle + 5.6f, 29.6f, 1.9f), person.scarf, 1.4f);
    }
}

// The shoulders below a portrait.
void Figure::Bust() {
    // Both ends of the neck get covered, the lower one by the coat and the upper one by Head,
    // which has to be called afterwards.
    Part(Box(Middle - 2.6f, 25, Middle + 2.6f, 31, 1.2f), person.skin, 1.6f);
    Part(Blob({{Middle - 4.2f, 28.6f},
               {Middle, 30.4f},
               {Middle + 4.2f, 28.6f},
               {Middle + 9.4f, 31},
               {Middle + 11.6f, 40},
               {Middle, 42},
               {Middle - 11.6f, 40},
               {Middle - 9.4f, 31}}),
         person.coat, 2.4f);
    if (person.apron)
        for (const float side : {-1.0f, 1.0f})
            Mark(Stroke({{Middle + side * 4.6f, 29.6f}, {Middle + side * 4, 42}}, 1.8f), Rgb(0xF6EFE2));
    if (person.scarf.a > 0) {
        Part(Blob({{Middle - 6.6f, 27.6f},
                   {Middle, 29.4f},
                   {Middle + 6.6f, 27.6f},
                   {Middle + 7, 30.4f},
                   {Middle, 33},
                   {Middle - 7, 30.4f}}),
             person.scarf, 1.2f);
        Part(Blob({{Middle + 2, 31.4f}, {Middle + 5, 30.8f}, {Middle + 6, 38}, {Middle + 2.6f, 38.4f}}),
             person.scarf, 1);
    }
}

// This hair lies behind body and head, so it has to be painted before them. Standing and
// WalkingSheet skip it for a back view, where HairFromBehind puts bun or tail on top instead.
void Figure::BackHair() {
    const Colour hair = Darker(person.hair, 0.18f);
    switch (person.cut) {
    case Hair::Long:
        if (facing != Back)
            Part(Blob({{Middle - 9, 14},
                       {Middle + 9, 14},
                       {Middle + 11, 27},
                       {Middle + 8, 34},
                       {Middle - 8, 34},
                       {Middle - 11, 27}}),
                 hair);
        break;
    case Hair::Tail:
        if (Sideways())
            Part(Blob({{24, 13}, {29, 15}, {30.5f, 22}, {28, 30}, {26, 24}, {23, 18}}), person.hair, 2);
        if (facing == Front)
            Part(Blob({{24, 13}, {29, 14}, {30.6f, 21}, {28.6f, 28}, {26, 22}}), person.hair, 2);
        break;
    case Hair::Bun:
        if (facing == Front) Part(Circle(Middle, 7, 4.6f), person.hair, 2);
        if (Sideways()) Part(Circle(Middle + 8.5f, 10.5f, 4.4f), person.hair, 2);
        break;
    default: break;
    }
}

void Figure::Eye(float x) {
    const float y = HeadY + 2.2f;
    // The small eye is a dark oval with a light dot. At scale 1 it is 2.7 pixels wide, which
    // leaves no room for the layers below.
    if (!large) {
        Mark(Oval(x, y, 1.35f, 2.15f), Rgb(0x3A2436));
        Mark(Circle(x - 0.45f, y - 0.9f, 0.62f), Rgb(0xFFFFFF));
        return;
    }
    const Shape white = Seen(Oval(x, y, 1.85f, 2.35f));
    canvas.Fill(white, Down(y - 2.4f, Rgb(0xCFC6D8), y, Rgb(0xFFFFFF)));
    // The layers go on from back to front. If the iris came later, it would cover pupil and
    // glints.
    canvas.Fill(Seen(Oval(x, y + 0.15f, 1.35f, 2.0f)),
                Down(y - 1.6f, Darker(person.eyes, 0.75f), y + 2, Lighter(person.eyes, 0.35f)));
    Mark(Oval(x, y + 0.1f, 0.6f, 0.95f), Rgb(0x2A1B30));
    Mark(Circle(x - 0.55f, y - 0.85f, 0.55f), Rgb(0xFFFFFF));
    Mark(Circle(x + 0.55f, y + 1.05f, 0.28f), Rgb(0xFFFFFF, 0.8f));
    Mark(Stroke({{x - 2, y - 1.2f}, {x - 0.6f, y - 2.35f}, {x + 1, y - 2.3f}, {x + 2.1f, y - 1.1f}}, 0.62f),
         Ink);
    Mark(Stroke({{x - 1.7f, y - 4}, {x, y - 4.6f}, {x + 1.8f, y - 4}}, 0.55f), Darker(person.hair, 0.4f));
}

void Figure::Features() {
    const float y = HeadY + 2.2f;
    if (facing == Back) return;
    const Colour blush = Rgb(0xF08A78, large ? 0.45f : 0.55f);
    if (Sideways()) {
        Eye(Middle - 5.6f);
        Mark(Oval(Middle - 3.6f, y + 3.3f, 1.7f, 0.9f), blush);
        // This goes to the canvas directly, so Seen is applied here. The front view below does
        // without it, since Seen changes only figures that look right.
        if (person.glasses) canvas.Outline(Seen(Circle(Middle - 5.6f, y, 3)), Rgb(0x7A5A3A), 0.8f);
        return;
    }
    Eye(Middle - 4.1f);
    Eye(Middle + 4.1f);
    for (const float side : {-1.0f, 1.0f}) Mark(Oval(Middle + side * 6.2f, y + 3.4f, 1.7f, 0.95f), blush);
    // A beard would cover either mouth. The small face leaves its mouth out for that reason, while
    // the large one gets a second mouth in Head, on top of the beard.
    if (large) {
        Mark(Stroke({{Middle - 0.4f, y + 1.9f}, {Middle + 0.3f, y + 2.4f}}, 0.4f), Darker(person.skin, 0.5f));
        Mark(Stroke({{Middle - 1.5f, y + 4}, {Middle, y + 4.75f}, {Middle + 1.5f, y + 4}}, 0.5f),
             Rgb(0x8A3B3B));
    } else if (!person.beard) {
        Mark(Box(Middle - 1, y + 3.4f, Middle + 1, y + 4.2f, 0.3f), Rgb(0x9A4B45));
    }
    if (person.glasses)
        for (const float side : {-1.0f, 1.0f}) {
            if (large) canvas.Fill(Circle(Middle + side * 4.1f, y, 3.2f), Rgb(0xFFFFFF, 0.16f));
            canvas.Outline(Circle(Middle + side * 4.1f, y, 3.2f), Rgb(0x8A6238), large ? 0.45f : 0.8f);
        }
}

// The ring of hair round the back of a bald head.
void Figure::HairRing() {
    const Colour hair = person.hair;
    // The ring goes over the finished head, so each view has its own pieces: a whole band from
    // behind, one patch at the back from the side, and a tuft by each ear from the front.
    if (facing == Back)
        Part(Blob({{6, 17}, {16, 20}, {26, 17}, {24.5f, 26}, {16, 28.4f}, {7.5f, 26}}), hair);
    else if (Sideways())
        Part(Blob({{18, 15}, {26, 14}, {26, 24}, {20, 26.5f}, {17, 21}}), hair, 2);
    else
        for (const float side : {-1.0f, 1.0f})
            Part(Blob({{16 + side * 8.4f, 14},
                       {16 + side * 11, 17},
                       {16 + side * 10.4f, 23},
                       {16 + side * 8.6f, 20}}),
                 hair, 1);
}

void Figure::Curls() {
    const Colour hair = person.hair;
    // The curls are joined into one shape first, so Part draws a single outline around them and
    // none between. A further curl has to be added before Part, and the gleams after it, or the
    // fill would cover them.
    Shape curls = Circle(Middle, HeadY - 6, 7);
    for (const Point p :
         {Point{7, 16}, {8.4f, 11.6f}, {12, 8.4f}, {16.4f, 7.4f}, {20.6f, 8.6f}, {23.8f, 11.8f}, {25, 16}})
        curls = curls | Circle(p.x, p.y, 3.6f);
    if (facing == Back)
        for (const Point p :
             {Point{8, 21}, {12, 25}, {16, 26}, {20, 25}, {24, 21}, {16, 20}, {12, 19}, {20, 19}})
            curls = curls | Circle(p.x, p.y, 4);
    if (Sideways()) curls = curls | Circle(22, 20, 4) | Circle(24, 17, 3.4f) | Circle(19, 15, 4);
    Part(curls, hair, 2.6f);
    const Colour gleam = Faint(Lighter(hair, 0.4f), large ? 0.75f : 0.6f);
    for (const Point c : {Point{9, 14}, {12.6f, 10.4f}, {17, 9}, {21, 11}, {16.4f, 13.6f}, {24, 15}})
        Mark(Stroke({{c.x - 1.8f, c.y}, {c.x - 1, c.y - 1.5f}, {c.x + 0.6f, c.y - 1.8f}}, 0.8f), gleam);
}

void Figure::HairFromBehind() {
    const Colour hair = person.hair;
    // The hair rises 1.6 above the head, to 7.3. Long hair ends at 34, other cuts at 27.4, about
    // where the head itself ends.
    const float top = HeadY - HeadHeight - 1.6f;
    const float end = person.cut == Hair::Long ? 34.0f : 27.4f;
    Part(Blob({{5, 17},
               {8, 10},
               {16, top},
               {24, 10},
               {27, 17},
               {25.4f, end - 3},
               {20, end},
               {16, end - 1},
               {12, end},
               {6.6f, end - 3}}),
         hair, 3);
    // From behind, bun and tail are nearest to the viewer, so they go over the hair here, while
    // BackHair paints them under the head.
    if (person.cut == Hair::Bun) Part(Circle(Middle, 11, 4.8f), hair, 2);
    if (person.cut == Hair::Tail)
        Part(Blob({{13.4f, 15}, {18.6f, 15}, {20, 25}, {16.5f, 34}, {12.4f, 25}}), hair, 2.4f);
}

// The points run over the top of the head and come back along the forehead, where high and low
// ones take turns to make the strands. From the front the lowest tips there are at about 17.8,
// which leaves the eyes clear, as the white of a large one begins at 18.35.
void Figure::Fringe() {
    const Colour hair = person.hair;
    const float top = HeadY - HeadHeight - 1.6f, low = HeadY + 3;
    if (Sideways())
        Part(Blob({{5.6f, 17.6f},
                   {7, 11},
                   {14, top},
                   {22, 9.4f},
                   {27, 16},
                   {26, 25},
                   {21, 27.6f},
                   {18.4f, 24},
                   {17.8f, 18.6f},
                   {14, 15.8f},
                   {11.6f, 18.4f},
                   {9.6f, 15.4f}}),
             hair, 3);
    else if (person.cut == Hair::Bun)
        Part(Blob({{5.4f, low - 2},
                   {6.6f, 12},
                   {16, top},
                   {25.4f, 12},
                   {26.6f, low - 2},
                   {24, 15.6f},
                   {16, 11.6f},
                   {8, 15.6f}}),
             hair, 2.4f);
    else
        Part(Blob({{5, low + 1},
                   {5.4f, 13},
                   {10, 8.6f},
                   {16, top},
                   {22, 8.6f},
                   {26.6f, 13},
                   {27, low + 1},
                   {24.6f, 17},
                   {21.4f, 14.4f},
                   {18.6f, 17.6f},
                   {15.4f, 14.2f},
                   {11.4f, 17.8f},
                   {8.4f, 15.6f}}),
             hair, 3);
    if (large) // strands and a gleam
        for (const float x : {10.5f, 13.2f, 18.6f})
            Mark(Stroke({{x, 11.2f}, {x + 0.8f, 9.9f}, {x + 2.4f, 9.2f}}, 0.7f),
                 Faint(Lighter(hair, 0.6f), 0.75f));
}

void Figure::FrontHair() {
    // HairRing and Curls deal with each facing themselves. The other cuts share one shape from
    // behind and Fringe for the rest.
    if (person.cut == Hair::Bald) return HairRing();
    if (person.cut == Hair::Curls) return Curls();
    facing == Back ? HairFromBehind() : Fringe();
}

void Figure::Headgear() {
    const Colour colour = person.hatColour;
    if (person.hat == Hat::Straw) {
        // Brim, crown and band go on in this order, each over the last. The brim spans 1.4 to 30.6
        // of the 32 units, so a much wider one would be cut off.
        Part(Oval(Middle, 12.4f, 14.6f, 4.4f), colour, 2);
        Part(Blob({{8, 12}, {9.6f, 5.6f}, {16, 3.6f}, {22.4f, 5.6f}, {24, 12}, {16, 13.6f}}), colour, 3);
        Mark(Stroke({{8.2f, 11}, {16, 12.8f}, {23.8f, 11}}, 1.8f), Rgb(0xB8483C));
    } else if (person.hat == Hat::Cap) {
        if (facing != Back)
            Part(Sideways() ? Blob({{2.6f, 14.4f}, {8, 11.6f}, {16, 12.6f}, {9, 15.6f}})
                            : Blob({{7, 13}, {16, 11.6f}, {25, 13}, {21, 16.2f}, {16, 17}, {11, 16.2f}}),
                 Rgb(0x28303F), 1);
        Part(Blob({{5, 12.6f}, {5.2f, 7.6f}, {16, 4}, {26.8f, 7.6f}, {27, 12.6f}, {16, 14.4f}}), colour, 3);
        Mark(Stroke({{5.8f, 12.2f}, {16, 13.6f}, {26.2f, 12.2f}}, 1.5f), Rgb(0xE8C35A));
        if (facing == Front) Part(Circle(Middle, 9.4f, 1.7f), Rgb(0xF2D26A), 0.5f);
    } else if (person.hat == Hat::Scarf) {
        Part(Blob({{5.2f, 14.6f}, {7.6f, 8.6f}, {16, 5.8f}, {24.4f, 8.6f}, {26.8f, 14.6f}, {16, 12}}), colour,
             2.4f);
        if (facing != Front) {
            // The knot is at the back of the head: in the middle from behind, and at 26 from the
            // side, which Part turns into 6 for a figure that looks right.
            const float x = facing == Back ? 16.0f : 26.0f;
            Part(Blob({{x - 1.6f, 13}, {x + 1.8f, 13}, {x + 3.6f, 19}, {x, 17.4f}, {x - 3, 19}}), colour, 1);
        }
    }
}

void Figure::Head() {
    // The ears come before the face, which covers their inner halves. A side view has none.
    if (!Sideways())
        for (const float side : {-1.0f, 1.0f})
            Part(Circle(Middle + side * 10.1f, HeadY + 2.4f, 2), person.skin, 0.8f);
    Part(Blob({{Middle - HeadX, HeadY},
               {Middle - 7.4f, HeadY - 7.6f},
               {Middle, HeadY - HeadHeight},
               {Middle + 7.4f, HeadY - 7.6f},
               {Middle + HeadX, HeadY},
               {Middle + 8, HeadY + 6.4f},
               {Middle, HeadY + 9},
               {Middle - 8, HeadY + 6.4f}}),
         person.skin, 2);
    Features();
    if (person.beard && facing != Back) {
        if (Sideways())
            Part(Blob({{6, 24}, {11, 23.4f}, {19, 21}, {20, 26}, {13, 31}, {7, 29}}), person.hair, 1.8f);
        else
            Part(Blob({{6.6f, 20.6f},
                       {9.4f, 24},
                       {16, 23.2f},
                       {22.6f, 24},
                       {25.4f, 20.6f},
                       {23.6f, 27.6f},
                       {16, 32},
                       {8.4f, 27.6f}}),
                 person.hair, 2);
        if (large) Mark(Stroke({{14.4f, 25.6f}, {16, 26.3f}, {17.6f, 25.6f}}, 0.55f), Rgb(0x8A3B3B));
    }
    FrontHair();
    Headgear();
}

} // namespace

Canvas Standing(const Person& person, Facing facing, float scale) {
    Canvas canvas(int(32 * scale), int(48 * scale), scale);
    Figure figure(canvas, person, facing, true);
    if (facing != Back) figure.BackHair();
    figure.Body(1);
    figure.Head();
    return canvas;
}

Canvas WalkingSheet(const Person& person) {
    constexpr int Width = 32, Height = 48;
    Canvas sheet(3 * Width, 4 * Height);
    for (int row = 0; row < 4; ++row)
        for (int step = 0; step < 3; ++step) {
            // Each figure gets a canvas of its own, so nothing spills into the next cell and the
            // origin can differ between steps. The value of a Facing is the row it lands in.
            Canvas cell(Width, Height);
            if (step != 1) cell.origin = {0, -1}; // the body rises with each step
            Figure figure(cell, person, Facing(row), false);
            if (row != Back) figure.BackHair();
            figure.Body(step);
            figure.Head();
            sheet.Put(cell, step * Width, row * Height);
        }
    return sheet;
}

Canvas Face(const Person& person) {
    constexpr float Scale = 3.9f;
    Canvas face(FaceSize, FaceSize, Scale);
    // 16 units at this scale are 62.4 pixels, so the figure's middle falls on the middle of the
    // picture. The -4 pushes the top 4 pixels, about one unit, out of view.
    face.origin = {FaceSize / 2 - 16 * Scale, -4};
    Figure figure(face, person, Front, true);
    figure.BackHair();
    figure.Bust();
    figure.Head();
    return face;
}

Canvas Cat(Facing facing, int step, float scale) {
    constexpr Colour Fur = Rgb(0x4A4258), Belly = Rgb(0xF4EBDD);
    const bool sideways = facing == Left || facing == Right;
    const float swing = float(step - 1) * 1.6f;
    Canvas cat(int(32 * scale), int(32 * scale), scale);
    const auto seen = [&](Shape shape) { return facing == Right ? Mirrored(shape, 16) : shape; };
    const auto part = [&](Shape shape) {
        shape = seen(shape);
        cat.Fill(shape, Fur);
        cat.Shade(shape, Darker(Fur), 1.8f);
        cat.Outline(shape, Ink, scale > 1 ? 0.5f : 0.85f);
    };
    const auto mark = [&](const Shape& shape, Colour colour) { cat.Fill(seen(shape), colour); };

    if (sideways) {
        part(Stroke({{23, 24}, {27, 20}, {26.5f, 14 + swing}}, 2.8f));
        // Far legs, body and near legs follow each other, and the two pairs swing in opposite
        // ways: in step 0 the far front leg is at 10.4 and the near one at 15.6.
        for (const float x : {12.0f, 22.0f}) part(Box(x - 1.6f + swing, 25, x + 1.6f + swing, 31, 1.4f));
        part(Oval(17.5f, 24, 7.6f, 4.6f));
        for (const float x : {14.0f, 20.5f}) part(Box(x - 1.6f - swing, 25, x + 1.6f - swing, 31, 1.4f));
    } else {
        // From the front the tail is behind the body and comes first. From behind it is painted
        // last, over body and head, and no face follows.
        if (facing == Front) part(Stroke({{21, 26}, {25, 22}, {24 + swing, 16}}, 2.6f));
        part(Oval(16, 25.5f, 5.8f, 5.2f));
        if (facing == Front) mark(Oval(16, 26, 2.8f, 3.4f), Belly);
        part(Box(11.6f, 27, 15, 31 - float(step == 0), 1.4f));
        part(Box(17, 27, 20.4f, 31 - float(step == 2), 1.4f));
    }
    // From the side the head sits toward the front, and `look` moves the face 2 units further that
    // way.
    const float x = sideways ? 11.5f : 16.0f, look = sideways ? -2.0f : 0;
    for (const float side : {-1.0f, 1.0f})
        part(Polygon({{x + side * 6.4f, 8.5f}, {x + side * 6.8f, 16}, {x + side * 1.4f, 12.6f}}));
    part(Oval(x, 17, 7.4f, 6));
    if (facing == Back) {
        part(Stroke({{16, 29}, {19 + swing, 25}, {17.5f + swing, 20}}, 2.6f));
        return cat;
    }
    mark(Oval(x + look, 20, 3.2f, 2.1f), Belly);
    for (const float side : {-1.0f, 1.0f}) {
        mark(Oval(x + look + side * 3.3f, 16.8f, 1.3f, 1.7f), Rgb(0xF5D04C));
        mark(Oval(x + look + side * 3.3f, 16.9f, 0.5f, 1.4f), Ink);
    }
    mark(Circle(x + look, 19, 0.8f), Rgb(0xE88A90));
    return cat;
}

Canvas CatSheet() {
    constexpr int Size = 32;
    Canvas sheet(3 * Size, 4 * Size);
    // At scale 1 a cat fills exactly one cell of 32 by 32, so it can be put down by row and
    // column.
    for (int row = 0; row < 4; ++row)
        for (int step = 0; step < 3; ++step) sheet.Put(Cat(Facing(row), step, 1), step * Size, row * Size);
    return sheet;
}

} // namespace FirstSteps
