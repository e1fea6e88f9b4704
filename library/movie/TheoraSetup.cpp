#include "library/movie/TheoraSetup.h"

#include <bit>
#include <string_view>

namespace ReRuv {
namespace {

constexpr std::string_view SetupHeader = "\x82theora";
constexpr int Qualities = 64, Coefficients = 64;
constexpr int RangeLists = 6; // one for each plane of key frames and of the others
constexpr int Trees = 80, MostLeaves = 32;

// Reads the numbers of a setup header; past its end they are -1.
class SetupBits {
public:
    explicit SetupBits(const ogg_packet& packet) {
        oggpackB_readinit(&bits, packet.packet, int(packet.bytes));
        Skip(8 * int(SetupHeader.size()));
    }
    int Read(int count) { return int(oggpackB_read(&bits, count)); }
    void Skip(int count) {
        if (count > 0) oggpackB_adv(&bits, count);
    }

private:
    oggpack_buffer bits;
};

int BitsFor(int highest) { return std::bit_width(unsigned(highest)); }

// Skips the scales of all qualities.
void SkipScales(SetupBits& bits) { bits.Skip(Qualities * (bits.Read(4) + 1)); }

// Skips a list of matrices, each with the number of qualities up to the next one. False when it is damaged.
bool SkipRanges(SetupBits& bits, int matrixBits) {
    bits.Skip(matrixBits);
    int left = Qualities - 1;
    while (left > 0) {
        const int size = bits.Read(BitsFor(left - 1)) + 1;
        if (size == 0) return false;
        left -= size;
        bits.Skip(matrixBits);
    }
    return left == 0;
}

// Each node is a leaf or a fork of two others. With so few leaves, no branch is too long either.
bool SkipTree(SetupBits& bits) {
    int leaves = 1; // at least, after the forks so far
    for (int open = 1; open > 0;) {
        const int isLeaf = bits.Read(1);
        if (isLeaf < 0 || (!isLeaf && ++leaves > MostLeaves)) return false;
        if (isLeaf) bits.Skip(5);
        open += isLeaf ? -1 : 1;
    }
    return true;
}

} // namespace

bool IsSaneTheoraHeader(const ogg_packet& packet) {
    const std::string_view bytes(reinterpret_cast<const char*>(packet.packet), size_t(packet.bytes));
    if (!bytes.starts_with(SetupHeader)) return true;
    SetupBits bits(packet);
    bits.Skip(Qualities * bits.Read(3)); // the loop filter's limits
    SkipScales(bits);
    SkipScales(bits);
    const int matrices = bits.Read(9) + 1;
    bits.Skip(matrices * Coefficients * 8);
    for (int list = 0; list < RangeLists; ++list) {
        const bool isCopy = list > 0 && !bits.Read(1);
        if (isCopy && list >= RangeLists / 2) bits.Skip(1); // which of the lists before
        if (!isCopy && !SkipRanges(bits, BitsFor(matrices - 1))) return false;
    }
    for (int tree = 0; tree < Trees; ++tree)
        if (!SkipTree(bits)) return false;
    return true;
}

} // namespace ReRuv
