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

    // Makes room for `length` more bytes. Gives -1 when there is no memory; the buffer then loses its
    // content.
    int Reserve(size_t length);
    int Write(std::span<const uint8_t> bytes); // calls `Reserve` first, and fails when that fails

    // Fills `bytes` with the oldest stored bytes and removes them, unless `peek` is set. Gives -1 and changes
    // nothing when fewer are stored.
    int Read(std::span<uint8_t> bytes, bool peek = false);
    int Skip(size_t length); // removes the oldest bytes; fails like `Read`

    void Free(); // frees the memory; the buffer can be used again

private:
    TrackedBytes buffer;
    size_t capacity = 0;
    size_t readPosition = 0;
    size_t stored = 0;
};

} // namespace ReRuv
