// Decodes Theora pictures ahead, on a thread of its own: the wanted one and those after it. The first picture
// follows the last. The thread sleeps while the stock is full. All calls come from one other thread.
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
    explicit TheoraFrameStock(TheoraStream& stream); // from now on, only this object may decode the stream
    ~TheoraFrameStock();

    bool Start(); // at the first packet

    void Want(int packet);
    // Valid until another packet is wanted. Null when the file has no picture for it.
    const YuvBuffer* WaitForWanted();

private:
    struct Entry {
        int packet = -1; // -1 while the picture is being decoded
        bool hasPicture = false;
        YuvBuffer picture;
    };

    void DecodeThread();
    bool Decode(int packet, YuvBuffer& picture);
    Entry* Find(int packet);
    std::optional<int> FirstMissing();
    bool IsNeeded(const Entry& entry) const;

    TheoraStream& stream;
    // Guards the members below, but not the pictures: the thread only decodes into entries that are free.
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Entry> entries;
    int wanted = 0;
    bool ending = false;
    LibThread thread;
};

} // namespace ReRuv
