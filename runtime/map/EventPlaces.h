// Where the events of the map stand, packed so that a step can search a thousand of them quickly. It is
// filled while the events move one after another and empty otherwise, because scripts may put them anywhere.
#pragma once

#include "runtime/map/GameCharacter.h"

#include <array>
#include <cstddef>

namespace Tarnel {

class EventPlaces {
public:
    bool IsEmpty() const { return blocks.empty(); }
    void Clear() { blocks.clear(); }
    void Resize(size_t events) { blocks.assign((events + BlockSize - 1) / BlockSize, {}); }
    void Set(size_t event, MapCell cell) {
        blocks[event / BlockSize].x[event % BlockSize] = uint16_t(cell.x);
        blocks[event / BlockSize].y[event % BlockSize] = uint16_t(cell.y);
    }

    // Calls `visit` with the index of each event up to `Reach` cells away. On maps more than 65536 cells wide
    // or high, distant events may be among them.
    template <class Visit>
    void VisitNear(MapCell cell, const Visit& visit) const {
        for (size_t i = 0; i < blocks.size(); ++i)
            if (blocks[i].HasNear(cell))
                for (size_t k = 0; k < BlockSize; ++k)
                    if (blocks[i].IsNear(k, cell)) visit(i * BlockSize + k);
    }

    static constexpr int Reach = 3;

private:
    static constexpr size_t BlockSize = 16;

    struct Block {
        std::array<uint16_t, BlockSize> x{}, y{}; // lower 16 bits of the cell

        uint16_t IsNear(size_t k, MapCell cell) const {
            const uint16_t left = uint16_t(cell.x - Reach), top = uint16_t(cell.y - Reach);
            return uint16_t(uint16_t(x[k] - left) <= 2 * Reach) & uint16_t(uint16_t(y[k] - top) <= 2 * Reach);
        }
        bool HasNear(MapCell cell) const { // without branches, so that the compiler compares many at once
            uint16_t near = 0;
            for (size_t k = 0; k < BlockSize; ++k) near |= IsNear(k, cell);
            return near != 0;
        }
    };

    std::vector<Block> blocks;
};

} // namespace Tarnel
