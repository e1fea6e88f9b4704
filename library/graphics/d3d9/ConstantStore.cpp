/*
 * Works out which layer's value each shader register shows and sends the runs that changed.
 * Writing can only raise a register's owner, while resetting a register or changing the layer mask
 * searches the layers for a new one. All three then use `Send`, which copies the owners' values to
 * `sent` and from there to the card. `sent` is kept up to date even without a card that has
 * shaders, so `SendAll` can fill a new one from it.
 */
#include "library/graphics/d3d9/ConstantStore.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace ReRuv::D3D9 {
namespace {

// The end of a run of registers, cut to the number that exist.
int EndOfRun(RegisterKind kind, int layer, int first, int64_t count) {
    // A bad start or layer gives an empty run, which the callers pass over before they index
    // anything.
    if (first < 0 || layer < 0 || layer >= ConstantLayerCount) return first;
    // The sum is made in 64 bits, so a huge count can't overflow before it is cut.
    return int(std::min<int64_t>(first + count, RegisterCount(kind)));
}

} // namespace

void ConstantStore::Init() {
    for (Kind& kind : kinds) {
        kind = {};
        // The reset above leaves 0 here, which would mean the base layer.
        kind.owners.fill(NoOwner);
    }
    layerMask = 0;
}

void ConstantStore::Write(RegisterKind which, int layer, int first, std::span<const std::byte> values,
                          bool recordUse) {
    const auto size = size_t(RegisterSize(which));
    // The division drops an incomplete register at the end.
    const int end = EndOfRun(which, layer, first, int64_t(values.size() / size));
    if (end <= first) return;
    Kind& kind = kinds[size_t(which)];
    Layer& block = kind.layers[size_t(layer)];
    std::memcpy(&block.values[size_t(first) * size], values.data(), size_t(end - first) * size);
    for (auto number = size_t(first); number < size_t(end); ++number) {
        block.set[number] = true;
        if (recordUse) block.used[number] = true;
        // A lower layer never takes a register from a higher one. `NoOwner` is -1 and loses to
        // every layer.
        if (IsEnabled(layer)) kind.owners[number] = std::max(kind.owners[number], int8_t(layer));
    }
    if (IsEnabled(layer)) Send(which, first, end);
}

void ConstantStore::Reset(RegisterKind which, int layer, int first, int count) {
    const int end = EndOfRun(which, layer, first, count);
    Kind& kind = kinds[size_t(which)];
    bool foundLowerOwner = false;
    for (int i = first; i < end; ++i) {
        const auto number = size_t(i);
        kind.layers[size_t(layer)].set[number] = kind.layers[size_t(layer)].used[number] = false;
        if (kind.owners[number] != layer) continue;
        // The layer's own bit is already cleared, so the search passes it by.
        kind.owners[number] = int8_t(HighestEnabled(kind, &Layer::set, number));
        foundLowerOwner |= kind.owners[number] != NoOwner;
    }
    // If no register found another owner, nothing is sent and the card keeps the old values.
    if (foundLowerOwner) Send(which, first, end);
}

void ConstantStore::SetLayerMask(unsigned mask) {
    if (layerMask == mask) return;
    layerMask = mask;
    for (size_t i = 0; i < kinds.size(); ++i) {
        const auto which = RegisterKind(i);
        int runStart = 0;
        for (int number = 0; number < RegisterCount(which); ++number) {
            // The search looks at `used`, not `set`, so values written without `recordUse` lose
            // their registers here.
            const auto owner = int8_t(HighestEnabled(kinds[i], &Layer::used, size_t(number)));
            // A register whose owner changed to another layer extends the run; any other one ends
            // it. If 3 to 5 changed and 6 did not, number 6 sends registers 3 to 5 and the next
            // run starts at 7. Empty runs are dropped by `Send`.
            if (std::exchange(kinds[i].owners[size_t(number)], owner) != owner && owner != NoOwner) continue;
            Send(which, runStart, number);
            runStart = number + 1;
        }
        Send(which, runStart, RegisterCount(which));
    }
}

int ConstantStore::HighestEnabled(const Kind& kind, Registers Layer::*which, size_t number) const {
    for (int layer = ConstantLayerCount - 1; layer >= 0; --layer)
        if (IsEnabled(layer) && (kind.layers[size_t(layer)].*which)[number]) return layer;
    return NoOwner;
}

// Sends each register with its owner's value, or 0 without an owner.
void ConstantStore::Send(RegisterKind which, int first, int end) {
    if (end <= first) return;
    Kind& kind = kinds[size_t(which)];
    const auto size = size_t(RegisterSize(which));
    for (auto number = size_t(first); number < size_t(end); ++number) {
        std::byte* sent = &kind.sent[number * size];
        if (const int owner = kind.owners[number]; owner == NoOwner)
            std::fill_n(sent, size, std::byte{});
        else
            std::copy_n(&kind.layers[size_t(owner)].values[number * size], size, sent);
    }
    // The copy above is done first, so `sent` is right even when there are no shaders to send to.
    if (device.shaderModel == 0) return;
    const auto run = std::span(kind.sent).subspan(size_t(first) * size, size_t(end - first) * size);
    device->SetRegisters(which, first, run);
}

void ConstantStore::SendAll() {
    if (device.shaderModel == 0) return;
    for (size_t i = 0; i < kinds.size(); ++i) {
        const auto which = RegisterKind(i);
        const auto bytes = size_t(RegisterCount(which) * RegisterSize(which));
        device->SetRegisters(which, 0, std::span(kinds[i].sent).first(bytes));
    }
}

Float4 ConstantStore::Sent(RegisterKind kind, int number) const {
    Float4 value;
    std::memcpy(value.data(), &kinds[size_t(kind)].sent[size_t(number) * sizeof value], sizeof value);
    return value;
}

} // namespace ReRuv::D3D9
