// A queue of bytes that grows on demand: samples on their way to the mixer, data on its way through a socket.
// It has no lock of its own.
#pragma once

#include "library/core/memory/TrackedMemory.h"

#include <cstdint>
#include <span>

namespace ReRuv {

class RingBuffer {
public:
    size_t Stored() const { return stored; }
    size_t Capacity() const { return capacity; }

    // Makes room for that many more bytes. -1 when there is no memory: the ring is empty then.
    int Reserve(size_t length);
    int Write(std::span<const uint8_t> bytes); // reserves first, and fails as that does

    // Fills `bytes` with the oldest ones, which stay stored with `peek`. -1 and no change when fewer are
    // stored.
    int Read(std::span<uint8_t> bytes, bool peek = false);
    int Skip(size_t length); // as `Read`, to nowhere

    void Free(); // as new again

private:
    TrackedBytes buffer;
    size_t capacity = 0;
    size_t readPosition = 0;
    size_t stored = 0;
};

} // namespace ReRuv
