// A thread that decodes the wanted picture of a Theora stream and those that follow it, from the last one
// round to the first. It sleeps while the stock is full. All calls come from one other thread.
#pragma once

#include "library/core/LibThread.h"
#include "library/movie/TheoraStream.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <vector>

namespace ReRuv {

class TheoraFrameStock {
public:
    explicit TheoraFrameStock(TheoraStream& stream); // from now on only this decodes it
    ~TheoraFrameStock();

    bool Start(); // with the first packet wanted

    void Want(int packet);
    // Valid until another packet is wanted. Null when the file has no picture for it.
    const YuvBuffer* WaitForWanted();

private:
    struct Entry {
        int packet = -1; // none while it is being filled
        bool hasPicture = false;
        YuvBuffer picture;
    };

    void DecodeThread();
    bool Decode(int packet, YuvBuffer& picture);
    Entry* Find(int packet);
    std::optional<int> FirstMissing();
    bool IsNeeded(const Entry& entry) const;

    TheoraStream& stream;
    // Guards what follows, but not the pictures: the thread fills only those that are not needed.
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Entry> entries;
    int wanted = 0;
    bool ending = false;
    LibThread thread;
};

} // namespace ReRuv
