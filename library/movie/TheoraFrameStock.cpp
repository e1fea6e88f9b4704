/*
 * Keeps a fixed set of entries filled with the wanted packet's picture and those that follow,
 * wrapping at the end. `Want` moves this window and wakes the thread, which decodes the nearest
 * missing packet into an entry outside the window. `WaitForWanted` sleeps until the wanted entry
 * is there, so `Start` must have succeeded before it is called.
 */
#include "library/movie/TheoraFrameStock.h"

#include <algorithm>

namespace ReRuv {
namespace {

size_t EntryCount(const TheoraStream& stream) {
    constexpr int64_t MostEntries = 20, MostPixels = MostEntries * 3840 * 2160;
    // At 7680 x 4320 five pictures fit, at 1920 x 1080 the limit of 20 applies. There are never
    // more entries than packets, so no packet is needed twice; the clamp relies on a stream with
    // at least one packet.
    const int64_t fitting = MostPixels / (int64_t(stream.Width()) * stream.Height());
    return size_t(std::clamp<int64_t>(fitting, 1, std::min<int64_t>(MostEntries, stream.PacketCount())));
}

} // namespace

TheoraFrameStock::TheoraFrameStock(TheoraStream& stream) : stream(stream), entries(EntryCount(stream)) {}

TheoraFrameStock::~TheoraFrameStock() {
    {
        const std::lock_guard lock(mutex);
        // Set under the lock, so that the thread can't miss it between testing its condition and
        // falling asleep.
        ending = true;
    }
    changed.notify_all();
    thread.Close();
}

bool TheoraFrameStock::Start() {
    return thread.Create([this](LibThread&) { DecodeThread(); }) == 0 && thread.Resume();
}

void TheoraFrameStock::Want(int packet) {
    const std::lock_guard lock(mutex);
    wanted = packet;
    changed.notify_all();
}

const YuvBuffer* TheoraFrameStock::WaitForWanted() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return Find(wanted) != nullptr; });
    const Entry& entry = *Find(wanted);
    return entry.hasPicture ? &entry.picture : nullptr;
}

TheoraFrameStock::Entry* TheoraFrameStock::Find(int packet) {
    const auto found = std::ranges::find(entries, packet, &Entry::packet);
    return found == entries.end() ? nullptr : &*found;
}

// The number of needed packets is that of the entries, so while a packet is missing, an entry is free.
bool TheoraFrameStock::IsNeeded(const Entry& entry) const {
    // The distance wraps around: with 100 packets, 5 entries and packet 98 wanted, packet 1 is 3
    // ahead and needed, while packet 97 is 99 ahead and its entry is free.
    const int64_t count = stream.PacketCount();
    return entry.packet >= 0 && (entry.packet - wanted + count) % count < std::ssize(entries);
}

std::optional<int> TheoraFrameStock::FirstMissing() {
    for (int ahead = 0; ahead < std::ssize(entries); ++ahead) {
        const int packet = (wanted + ahead) % stream.PacketCount();
        if (!Find(packet)) return packet;
    }
    return std::nullopt;
}

bool TheoraFrameStock::Decode(int packet, YuvBuffer& picture) try {
    return stream.DecodePicture(packet, picture);
} catch (const std::bad_alloc&) {
    // The entry then counts as decoded without a picture, so `WaitForWanted` returns null instead
    // of waiting forever.
    return false;
}

void TheoraFrameStock::DecodeThread() {
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [&] { return ending || FirstMissing(); });
        if (ending) return;
        const int packet = *FirstMissing();
        Entry& entry = *std::ranges::find_if_not(entries, [&](const Entry& each) { return IsNeeded(each); });
        // Hides the entry from `Find` before the lock is released, so nobody gets a picture that
        // is still being written. If `wanted` moves meanwhile, the result may be unneeded and its
        // entry is simply free again.
        entry.packet = -1;
        lock.unlock();
        const bool hasPicture = Decode(packet, entry.picture);
        lock.lock();
        entry.packet = packet;
        entry.hasPicture = hasPicture;
        changed.notify_all();
    }
}

} // namespace ReRuv
