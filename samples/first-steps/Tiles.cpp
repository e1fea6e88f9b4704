/*
 * Paints ground tiles, packs them with the ready-made things into a tile set, and turns maps drawn
 * in characters into layers of tile numbers. The constructor does the painting: auto-tiles get a
 * picture each, while grass and things share one sheet, and their place in it becomes their
 * number. Set and Save hand out that same state as flags with file names and as pictures, so the
 * two must agree on names and layout. DrawMap needs a finished TileArt: it lays the ground, puts
 * things over it, and shapes the auto-tiles last, once their neighbours are known.
 */
#include "samples/first-steps/Tiles.h"

#include "runtime/map/AutoTile.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

#include <algorithm>
#include <cmath>

namespace FirstSteps {

using namespace Tarnel;

namespace {

// The plain numbers in the painting code, such as the floor's joints 32 apart, are written for
// tiles of 32 pixels.
constexpr int Size = TileSize;
constexpr float Turn = 6.2831853f;

// Ground that continues seamlessly from tile to tile.

float Grain(Point p, float cells, int seed) {
    // The cells count both as the scale and as the whole number given to SoftNoise. The two must
    // agree for the pattern to meet itself at the tile's edge, so cells should have no fraction.
    return SoftNoise(p.x * cells / Size, p.y * cells / Size, seed, int(cells));
}

Colour Grass(Point p) {
    const float shade = 0.6f * Grain(p, 4, 1) + 0.4f * Grain(p, 16, 2);
    return Mix(Rgb(0x74B258), Rgb(0x8CC766), shade);
}
Colour SandColour(Point p) {
    const float shade = 0.6f * Grain(p, 4, 3) + 0.4f * Grain(p, 16, 4);
    return Mix(Rgb(0xEBCF95), Rgb(0xF8E4B4), shade);
}
Colour PathColour(Point p) {
    const float shade = 0.5f * Grain(p, 4, 5) + 0.5f * Grain(p, 16, 6);
    return Mix(Rgb(0xC9A878), Rgb(0xDDC197), shade);
}

// The distance from a point in an auto-tile's picture to the edge of its ground.
float EdgeDistance(int digit, Point p) {
    // Distances to the nearer side, so that one formula serves all four corners: 30.5 across
    // counts as 1.5.
    const float x = std::min(p.x, Size - p.x), y = std::min(p.y, Size - p.y);
    constexpr float Round = 11;
    switch (digit) {
    // Negative outside the rounding: the corner pixel (0.5, 0.5) gives 11 - 14.85 = -3.85. Where
    // the arc ends, at x = 11, it gives y, just as the straight edge does.
    case 0: return x < Round && y < Round ? Round - std::hypot(Round - x, Round - y) : std::min(x, y);
    case 1: return x;
    case 2: return y;
    case 3: return std::hypot(x, y);
    default: return 99;
    }
}
float Wobble(Point p) {
    // Both waves make whole turns over a tile in x and in y, so an edge runs on unbroken into the
    // next tile. It moves by at most 1.5 pixels.
    return 0.9f * std::sin(Turn * (2 * p.x - p.y) / Size) + 0.6f * std::sin(Turn * (3 * p.y + p.x) / Size);
}

// Small crests of waves that come and go, and may cross the edges of a tile.
float Glint(Point p, int frame, int seed) {
    constexpr int Crests = 4;
    float most = 0;
    for (int i = 0; i < Crests; ++i) {
        // The short way round the tile: a pixel at 1 is 2 to the right of a crest at 31, not 30 to
        // the left.
        const auto away = [](float a, float b) { return std::remainder(a - b, float(Size)); };
        // Crests are at different ages in the same frame, so some fade while others grow. A life
        // lasts four frames, like the sea's animation, which therefore loops without a jump.
        const int age = (frame + i) % 4;
        const float dx = away(p.x, Size * Noise(i, 1, seed) + float(age)),
                    dy = away(p.y, Size * (float(i) + 0.6f * Noise(i, 2, seed)) / Crests);
        // A crest is narrow when new, widest in its two middle frames and narrower again at the
        // end. The square bends it: 4 pixels from its middle it lies 0.09 * 16 = 1.44 higher.
        const float half = age == 0 ? 1.5f : age == 3 ? 2.5f : 4.5f, arc = dy + 0.09f * dx * dx - 0.6f;
        most = std::max(most, std::clamp(half - std::abs(dx) + 0.5f, 0.0f, 1.0f) *
                                  std::clamp(1.1f - std::abs(arc), 0.0f, 1.0f));
    }
    return most;
}

// Small marks that don't touch the edges of a tile.
void Blades(Canvas& tile, int seed, int count, Colour colour) {
    for (int i = 0; i < count; ++i) {
        // With noise from 0 to 1, the foot stays within 5 to 27 across and 7 to 26 down, which
        // leaves room for the tips, 1.8 to the side and 3.2 up.
        const float x = 5 + 22 * Noise(i, 1, seed), y = 7 + 19 * Noise(i, 2, seed);
        tile.Fill(Stroke({{x - 1.8f, y - 2.4f}, {x, y}}, 1), colour);
        tile.Fill(Stroke({{x + 1.8f, y - 3.2f}, {x, y}}, 1), colour);
    }
}

void Flower(Canvas& tile, float x, float y, Colour petals, Colour heart = Rgb(0xF6D04D)) {
    tile.Fill(Oval(x + 0.6f, y + 2.6f, 2.8f, 1.2f), Rgb(0x4E8A4B, 0.6f));
    for (const Point p : {Point{-1.5f, 0}, {1.5f, 0}, {0, -1.5f}, {0, 1.5f}})
        tile.Fill(Circle(x + p.x, y + p.y, 1.35f), petals);
    tile.Fill(Circle(x, y, 1), heart);
}

} // namespace

// The sheet.

TileArt::TileArt() {
    // Numbers follow from the order of adding: the seven grasses take 0 to 6, and a thing inserted
    // early shifts those behind it.
    AddGround();
    for (const std::vector<Thing>& group : {Outdoors(), Indoors()})
        for (const Thing& thing : group) Add(thing);
}

// Things of the same height share a row of the sheet.
void TileArt::Add(const Thing& thing) {
    const int columns = int(thing.ways[0].size()), rows = int(thing.ways.size());
    // shelfRows starts at 0, so the first thing opens a shelf too. A thing must fit within
    // BaseTileColumns, and its rows must be equally long.
    if (rows != shelfRows || nextColumn + columns > BaseTileColumns) {
        shelf += shelfRows;
        shelfRows = rows;
        nextColumn = 0;
        flags.resize(size_t((shelf + rows) * BaseTileColumns), TileSeeBelowBit);
    }
    const int tile = shelf * BaseTileColumns + nextColumn;
    nextColumn += columns;
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x) {
            const char way = thing.ways[size_t(y)][size_t(x)];
            // Whoever stands behind a thing casts his shadow as far as the row below him.
            const bool hidesShadow = y > 0 && thing.ways[size_t(y - 1)][size_t(x)] == '^';
            const int32_t closed = hidesShadow ? TileClosed | TileRowBit : TileClosed;
            // With "^" above "#", the upper cell gets TileAboveBit and TileSeeBelowBit, the lower
            // one TileClosed and TileRowBit. '.' clears even the see-below bit that the resize
            // filled in.
            flags[size_t(tile + y * BaseTileColumns + x)] = way == '#'   ? closed
                                                            : way == '.' ? 0
                                                            : way == '^' ? TileAboveBit | TileSeeBelowBit
                                                                         : TileSeeBelowBit;
        }
    things.emplace(thing.name, Placed{thing, tile});
}

void TileArt::AddSlot(Slot slot, const std::string& file, bool closed, int frames,
                      const std::function<Colour(Point, float edge, int frame)>& paint) {
    Canvas picture(frames * Size, 5 * Size);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // Samples the middle of the pixel, counted from its own tile's corner. The tile's
            // column in the picture is the frame, its row the digit for EdgeDistance.
            const Point p = {float(x % Size) + 0.5f, float(y % Size) + 0.5f};
            picture.Dot(x, y, paint(p, EdgeDistance(y / Size, p), x / Size));
        }
    slots.emplace(slot, std::move(picture));
    set.fileNames[slot] = "Tiles/" + file + ".png";
    set.tileFlags[slot] = closed ? TileClosed : 0;
}

void TileArt::AddGround() {
    // Seven looks of the same grass.
    for (int look = 0; look < 7; ++look) {
        // Look 0 is bare, 1 to 3 have only blades, 4 to 6 have flowers as well. GroundOf relies on
        // this split.
        Canvas grass(Size, Size);
        grass.Fill(Box(-1, -1, 33, 33), [](Point p) { return Grass(p); });
        if (look > 0) Blades(grass, look, look < 4 ? 4 : 2, Rgb(0x5A9A4C, 0.8f));
        if (look > 1) Blades(grass, look + 20, 2, Rgb(0xB4DE84, 0.9f));
        if (look == 4)
            for (const Point p : {Point{9, 10}, {22, 14}, {13, 23}}) Flower(grass, p.x, p.y, Rgb(0xFFFFFF));
        if (look == 5)
            for (const Point p : {Point{10, 13}, {23, 9}, {21, 23}})
                Flower(grass, p.x, p.y, Rgb(0xF4C542), Rgb(0xD9783A));
        if (look == 6)
            for (const Point p : {Point{9, 21}, {16, 10}, {24, 20}}) Flower(grass, p.x, p.y, Rgb(0xE77FA8));
        Add({"grass" + std::to_string(look), std::move(grass), {"."}});
    }

    AddSlot(Sand, "Sand", false, 1, [](Point p, float edge, int) {
        // Sand is the lowest layer of a map, with nothing beneath it, so it paints the grass
        // beyond its edge itself instead of leaving it clear.
        const float inside = edge - 3.5f - Wobble(p);
        if (inside < -1.6f) return Grass(p);
        if (inside < 0) return Mix(Grass(p), Rgb(0x5C8F4C), 0.55f);
        return Mix(Rgb(0xD8B67C), SandColour(p), inside / 3);
    });
    AddSlot(Path, "Path", false, 1, [](Point p, float edge, int) {
        const float inside = edge - 3 - Wobble(p);
        const Colour ground = Mix(Rgb(0xA98658), PathColour(p), inside / 3.5f);
        // Paths lie over grass, so outside the edge only a shade remains. It fades over 1.6
        // pixels: at inside = -0.8 its opacity is 0.3.
        return inside < 0 ? Rgb(0x5C8F4C, std::clamp(1 + inside / 1.6f, 0.0f, 1.0f) * 0.6f) : ground;
    });
    constexpr int Waves = 4; // animation frames
    AddSlot(Sea, "Sea", true, Waves, [](Point p, float edge, int frame) {
        const float time = Turn * float(frame) / Waves;
        // Over the four frames the sine is 0, 1, 0, -1, so the shore moves 1.2 pixels in and out.
        // Without wobble, a pixel at edge 7 is white foam in frame 1 (inside 0.8) and tinted water
        // in frame 3 (3.2). The tests below run from the shore inwards, each counting on those
        // before it.
        const float inside = edge - 5 - Wobble(p) - 1.2f * std::sin(time);
        if (inside < -2.2f) return Rgb(0, 0);
        if (inside < 0) return Rgb(0xC9A873, 0.75f); // wet sand
        if (inside < 2) return Rgb(0xFFFFFF);
        const Colour shallow = Mix(Rgb(0x93E0D8), Rgb(0x52B6CC), (inside - 2) / 9);
        if (inside < 4.6f + 0.8f * std::sin(time + 1)) return Mix(Rgb(0xFFFFFF), shallow, 0.45f);
        const Colour water = Mix(shallow, Rgb(0x3E9FC0), 0.5f * Grain(p, 4, 41));
        return Mix(water, Rgb(0xE8FBF8), 0.6f * Glint(p, frame, 42));
    });
    AddSlot(DeepSea, "DeepSea", true, Waves, [](Point p, float edge, int frame) {
        const Colour water = Mix(Rgb(0x3C8FB6), Rgb(0x2C78A4), Grain(p, 4, 43));
        // Deep water lies over the sea and fades in across 11 pixels, so the shallow colour shows
        // through at its rim.
        return Faint(Mix(water, Rgb(0x9AD6E2), 0.5f * Glint(p, frame, 44)),
                     std::clamp((edge - 3 - Wobble(p)) / 11, 0.0f, 1.0f));
    });
    AddSlot(Floor, "Floor", false, 1, [](Point p, float edge, int) {
        const int board = int(p.y / 8);
        // Odd boards are shifted by 13, so their joints fall at x = 16 and those of even boards at
        // 29.
        const float joint = std::fmod(p.x + 13.0f * float(board % 2) + 3, 32.0f);
        const Colour wood = Mix(Rgb(0xC8925E), Rgb(0xDDAE78),
                                0.7f * Noise(board, 0, 31) + 0.3f * Grain({p.x, p.y * 4}, 8, 32));
        if (edge < 3) return edge < 1 ? Ink : Mix(Rgb(0x6A4238), Rgb(0x8A5B42), (edge - 1) / 2);
        // The shadow along the wall falls from 0.35 at edge 3 to 0.175 at edge 6 and nothing at 9.
        const float dark = edge < 9 ? 0.35f * (9 - edge) / 6 : 0;
        const bool gap = std::fmod(p.y, 8.0f) < 1 || joint < 1;
        return Mix(gap ? Rgb(0x9A6848) : wood, Rgb(0x5A3A4A), dark);
    });
    AddSlot(Rug, "Rug", false, 1, [](Point p, float edge, int) {
        if (edge < 2) return Rgb(0, 0);
        if (edge < 3) return Ink;
        if (edge < 6) return Rgb(0xF2CF7E);
        if (edge < 7.2f) return Rgb(0x9C3F50);
        // Diamonds sit 16 apart, centred on 8 and 24. Those closer than 11 to the edge are left
        // out, clear of the border.
        const bool diamond = std::abs(std::fmod(p.x, 16.0f) - 8) + std::abs(std::fmod(p.y, 16.0f) - 8) < 3;
        return diamond && edge > 11 ? Rgb(0xF2B45E) : Mix(Rgb(0xC9525A), Rgb(0xD9655F), Grain(p, 16, 33));
    });
    AddSlot(Cloud, "Cloud", false, 1, [](Point p, float edge, int) {
        const float inside = edge - 2.5f - 1.7f * Wobble(p);
        const float puff = Grain(p, 4, 34);
        const Colour top = Mix(Rgb(0xA9B2E6), Rgb(0xE9ECFF), 1.3f * puff);
        const Colour rim = p.y > 16 ? Rgb(0x6F74BE) : Rgb(0xC9D2FA);
        return Faint(Mix(rim, top, inside / 8), std::clamp(inside / 1.2f, 0.0f, 1.0f));
    });
}

// Both lookups expect a name that was added; there is no fallback.
const Thing& TileArt::Find(std::string_view name) const { return things.find(name)->second.thing; }
int TileArt::Tile(std::string_view name) const { return things.find(name)->second.tile; }

TileSet TileArt::Set() const {
    TileSet finished = set;
    finished.name = "First steps";
    finished.fileNames[0] = "Tiles/Things.png";
    // The sheet's flags must start exactly at AutoTileSlots, so the flags of plain tile n are at
    // AutoTileSlots + n.
    finished.tileFlags.resize(AutoTileSlots);
    finished.tileFlags.insert(finished.tileFlags.end(), flags.begin(), flags.end());
    finished.tileTags.resize(finished.tileFlags.size());
    return finished;
}

bool TileArt::Save(const std::string& folder, int tileSize) const {
    Canvas sheet(BaseTileColumns * Size, (shelf + shelfRows) * Size);
    for (const auto& [name, placed] : things)
        sheet.Put(placed.thing.picture, placed.tile % BaseTileColumns * Size,
                  placed.tile / BaseTileColumns * Size);
    bool saved = ForTiles(tileSize, sheet).Save(folder + "Tiles/Things.png");
    // With &= the remaining pictures are still written after one has failed. The folder needs its
    // closing slash, as names are simply appended.
    for (const auto& [slot, picture] : slots)
        saved &= ForTiles(tileSize, picture).Save(folder + set.fileNames[size_t(slot)]);
    return saved;
}

// Maps.

namespace {

// Splits a drawing into rows, without the line break that it begins with.
std::vector<std::string_view> Rows(std::string_view drawing) {
    std::vector<std::string_view> rows;
    // The drawing must end with a line break: without one, the search yields npos, and adding 1
    // starts over at 0. The rows are views, so the text must outlive them.
    for (size_t start = 1; start < drawing.size(); start = drawing.find('\n', start) + 1)
        rows.push_back(drawing.substr(start, drawing.find('\n', start) - start));
    return rows;
}

// The tiles that a character of a drawing stands for, from the lowest layer up.
std::array<int32_t, 3> GroundOf(char letter, const TileArt& art, int x, int y) {
    const auto slot = [](int number) { return (number + 1) * AutoTileUnit; };
    const int32_t sand = slot(TileArt::Sand), sea = slot(TileArt::Sea), floor = slot(TileArt::Floor);
    switch (letter) {
    case 's': return {sand, NoTile, NoTile};
    case '~': return {sand, sea, NoTile};
    case 'w': return {sand, sea, slot(TileArt::DeepSea)};
    case '=': return {sand, sea, art.Tile("planks")};
    case 'F': return {floor, NoTile, NoTile};
    case 'A': return {floor, art.Tile("wall"), NoTile};
    case 'B': return {floor, art.Tile("wall") + BaseTileColumns, NoTile};
    case 'R': return {floor, slot(TileArt::Rug), NoTile};
    case 'C': return {slot(TileArt::Cloud), NoTile, NoTile};
    case '#': return {art.Tile("void"), NoTile, NoTile};
    }
    // The place decides the look, so a map comes out the same each time. Chance 20 gives bare
    // grass, 50 gives look 1 + 2 = 3, and 95 gives flowers, look 4 + 2 = 6. Letters not listed
    // above end up here as grass.
    const int chance = int(100 * Noise(x, y, 77));
    const bool hasFlowers = letter == ',' || chance >= 94;
    const int look = hasFlowers ? 4 + chance % 3 : chance < 45 ? 0 : 1 + chance % 3;
    return {art.Tile("grass" + std::to_string(look)), letter == '-' ? slot(TileArt::Path) : NoTile, NoTile};
}

// Puts a thing over whatever lies there, with its lower left corner at a place.
void PutDown(MapState& map, const Thing& thing, int firstTile, int x, int y) {
    const int rows = int(thing.ways.size()), columns = int(thing.ways[0].size());
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            // A thing three rows high put at y = 10 covers rows 8 to 10. What sticks out at the
            // top or right is dropped.
            const int mapX = x + column, mapY = y - rows + 1 + row;
            if (mapX >= map.width || mapY < 0) continue;
            int32_t& lower = map.Cell(1, mapX, mapY);
            // On bare ground a thing goes to layer 1. Over a path, water or another thing it goes
            // to layer 2 and replaces what was there.
            int32_t& cell = lower == NoTile ? lower : map.Cell(2, mapX, mapY);
            cell = firstTile + row * BaseTileColumns + column;
        }
}

void ShapeAutoTiles(MapState& map) {
    // Sand, slot 1, starts at 2 * AutoTileUnit, so smaller numbers are plain tiles and stay as
    // they are. Dividing and multiplying keeps the slot and drops any shape.
    for (int layer = 0; layer < 3; ++layer)
        for (int x = 0; x < map.width; ++x)
            for (int y = 0; y < map.height; ++y)
                if (int32_t& cell = map.Cell(layer, x, y); cell >= 2 * AutoTileUnit)
                    cell = cell / AutoTileUnit * AutoTileUnit + AutoTileShape(map, layer, x, y);
}

} // namespace

MapData DrawMap(const TileArt& art, const MapDrawing& drawing) {
    const std::vector<std::string_view> ground = Rows(drawing.ground), things = Rows(drawing.things);
    MapState map;
    // The first row sets the width, so the other rows of ground must be at least as long. Rows of
    // things may be shorter.
    map.width = int(ground[0].size()), map.height = int(ground.size());
    for (std::vector<int32_t>& layer : map.layers) layer.resize(size_t(map.width * map.height));
    for (int x = 0; x < map.width; ++x)
        for (int y = 0; y < map.height; ++y) {
            const auto tiles = GroundOf(ground[size_t(y)][size_t(x)], art, x, y);
            for (int layer = 0; layer < 3; ++layer) map.Cell(layer, x, y) = tiles[size_t(layer)];
        }
    // From top to bottom, so that where things overlap on layer 2, the nearer one covers the one
    // behind it.
    for (int y = 0; y < int(things.size()); ++y)
        for (int x = 0; x < int(things[size_t(y)].size()); ++x)
            if (const auto name = drawing.names.find(things[size_t(y)][size_t(x)]);
                name != drawing.names.end())
                PutDown(map, art.Find(name->second), art.Tile(name->second), x, y);
    ShapeAutoTiles(map);
    return {.header = {.width = map.width, .height = map.height}, .layers = map.layers};
}

} // namespace FirstSteps
