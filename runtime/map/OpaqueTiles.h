// Knows which tiles of an image have no holes: they are copied without blending, with nothing drawn below.
#pragma once

#include <string>
#include <vector>

namespace Tarnel {

class OpaqueTiles {
public:
    void Look(const std::string& imageName, int tileSize); // reads the pixels when the image is a new one
    bool IsOpaque(int column, int row) const {
        const size_t cell = size_t(row) * columns + column;
        return cell < opaque.size() && opaque[cell];
    }
    bool IsRowOpaque(int row) const {
        int column = 0;
        while (column < columns && IsOpaque(column, row)) ++column;
        return columns > 0 && column == columns;
    }

private:
    std::string name;
    int size = 0, columns = 0;
    std::vector<bool> opaque; // row by row
};

} // namespace Tarnel
