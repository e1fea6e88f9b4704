#include "library/files/archive/HuffmanDecoder.h"

#include <array>
#include <cstring>
#include <functional>
#include <queue>

namespace ReRuv {
namespace {

constexpr int Leaves = 256;
constexpr int Nodes = 2 * Leaves - 1;
constexpr int Root = Nodes - 1;
constexpr int TableBits = 11;

// The header's bits, most significant first. Past the end it gives zeros and turns `ok` off.
struct HeaderBits {
    std::span<const uint8_t> bytes;
    size_t position = 0;
    bool ok = true;

    uint64_t Read(int count) {
        uint64_t value = 0;
        for (; count > 0; --count, ++position) {
            const size_t at = position / 8;
            if (at >= bytes.size()) ok = false;
            value = value << 1 | (ok ? bytes[at] >> (7 - position % 8) & 1 : 0);
        }
        return value;
    }
    uint64_t ReadSized() { return Read(int(Read(6)) + 1); }
};

struct Tree {
    std::array<std::array<uint16_t, 2>, Nodes> children{};

    // Joins the two lightest nodes until one is left; of equally heavy nodes the older ones come first.
    explicit Tree(const std::array<uint16_t, Leaves>& weights) {
        using Weighted = std::pair<uint64_t, int>;
        std::priority_queue<Weighted, std::vector<Weighted>, std::greater<>> open;
        for (int leaf = 0; leaf < Leaves; ++leaf) open.emplace(weights[size_t(leaf)], leaf);
        for (int node = Leaves; node < Nodes; ++node) {
            const Weighted first = open.top();
            open.pop();
            const Weighted second = open.top();
            open.pop();
            children[size_t(node)] = {uint16_t(first.second), uint16_t(second.second)};
            open.emplace(first.first + second.first, node);
        }
    }
};

// Where the next bits lead from the root: to a leaf, or to the node that is reached after all of them.
struct Lookup {
    struct Entry {
        uint16_t node = 0;
        uint8_t length = 0;
    };
    std::array<Entry, 1 << TableBits> entries;

    explicit Lookup(const Tree& tree) {
        for (size_t bits = 0; bits < entries.size(); ++bits) {
            Entry entry{Root, 0};
            while (entry.node >= Leaves && entry.length < TableBits)
                entry.node = tree.children[entry.node][bits >> entry.length++ & 1];
            entries[bits] = entry;
        }
    }
};

// The coded data's bits, least significant first. Past the end it gives zeros, which `Overrun` reports.
class DataBits {
public:
    explicit DataBits(std::span<const uint8_t> data) : at(data.data()), end(at + data.size()) {}

    // Afterwards at least 56 bits are ready.
    void Fill() {
        if (end - at >= 8) {
            uint64_t next;
            std::memcpy(&next, at, 8);
            bits |= next << count;
            at += (63 - count) / 8;
            count |= 56;
            return;
        }
        while (count < 56) {
            if (at < end)
                bits |= uint64_t(*at++) << count;
            else
                missing += 8;
            count += 8;
        }
    }
    uint64_t Peek() const { return bits; }
    void Drop(int used) {
        bits >>= used;
        count -= used;
    }
    bool Overrun() const { return missing > count; }

private:
    const uint8_t* at;
    const uint8_t* end;
    uint64_t bits = 0;
    int count = 0;
    int missing = 0; // zeros that stand for bits past the end
};

bool Decode(const Tree& tree, std::span<const uint8_t> data, std::span<uint8_t> out) {
    const Lookup lookup(tree);
    DataBits bits(data);
    for (auto byte = out.begin(); byte != out.end();) {
        bits.Fill();
        constexpr int LooksForAFill = 56 / TableBits;
        for (int look = 0; look < LooksForAFill && byte != out.end(); ++look) {
            const Lookup::Entry entry = lookup.entries[bits.Peek() & ((1 << TableBits) - 1)];
            bits.Drop(entry.length);
            uint16_t node = entry.node;
            if (node >= Leaves) { // a long code goes on bit by bit
                for (int taken = 0; node >= Leaves; ++taken) {
                    if (taken % 32 == 0) bits.Fill();
                    node = tree.children[node][bits.Peek() & 1];
                    bits.Drop(1);
                }
                look = LooksForAFill;
            }
            *byte++ = uint8_t(node);
        }
        if (bits.Overrun()) return false;
    }
    return true;
}

} // namespace

std::optional<std::vector<uint8_t>> ArchiveHuffmanDecode(std::span<const uint8_t> stream,
                                                         uint64_t maximumSize) {
    HeaderBits header{stream};
    const uint64_t decodedSize = header.ReadSized();
    header.ReadSized(); // the coded size
    std::array<uint16_t, Leaves> weights{};
    uint16_t weight = 0;
    for (uint16_t& entry : weights) { // each weight is stored as the difference from the one before
        const int width = 2 * int(header.Read(3)) + 2;
        const bool lighter = header.Read(1) != 0 && &entry != &weights[0];
        const uint16_t difference = uint16_t(header.Read(width));
        weight = lighter ? uint16_t(weight - difference) : uint16_t(weight + difference);
        entry = weight;
    }
    const std::span<const uint8_t> data =
        header.ok ? stream.subspan((header.position + 7) / 8) : stream.first(0);
    // Every decoded byte takes at least one bit.
    if (!header.ok || decodedSize > maximumSize || decodedSize / 8 > data.size()) return std::nullopt;
    std::vector<uint8_t> decoded(static_cast<size_t>(decodedSize));
    if (!Decode(Tree(weights), data, decoded)) return std::nullopt;
    return decoded;
}

} // namespace ReRuv
