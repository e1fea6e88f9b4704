// The Theora stream of an Ogg file: its headers, an index of its packets, and the picture of any of them.
//
// Data packets are numbered from 0. A time frame is one slot of the movie's clock; a packet may fill several.
#pragma once

#include "library/files/FileStream.h"
#include "library/image/YuvPlanes.h"

#include <memory>
#include <vector>

namespace ReRuv {

class OggPackets;

class TheoraStream {
public:
    // Null unless the file is an Ogg file with a Theora stream of at least one picture. Reads all of it.
    static std::unique_ptr<TheoraStream> Open(std::unique_ptr<FileStream> file);
    explicit TheoraStream(std::unique_ptr<FileStream> file);
    ~TheoraStream();

    // These never change, so any thread may ask.
    int Width() const;
    int Height() const;
    double FrameRate() const;
    int PacketCount() const { return int(lastTimeFrames.size()); }
    int FrameCount() const { return lastTimeFrames.back() + 1; }
    int PacketOf(int timeFrame) const;
    // `later`, or an earlier frame if the way there from `now` takes more than `packets` decoded packets.
    int FrameInReach(int now, int later, int packets) const;

    // Fastest for the packet after the last one. False when the file gives no picture for it.
    bool DecodePicture(int packet, YuvBuffer& picture);

private:
    struct Decoder;
    struct RestartPage { // a page that begins with a new packet
        int64_t offset = 0;
        int firstPacket = 0;
    };

    bool ReadHeaders();
    bool BuildIndex(); // false when the memory doesn't suffice
    int NextTimeFrame(int previous, int64_t granulePosition) const;
    int KeyFrameFor(int packet) const;
    void RestartBefore(int packet);
    bool DecodePackets(int first, int last);

    std::unique_ptr<OggPackets> packets;
    std::unique_ptr<Decoder> decoder;
    std::vector<RestartPage> restartPages;
    std::vector<int> keyFrames;      // packet numbers, rising
    std::vector<int> lastTimeFrames; // for each packet, the last frame that shows its picture
    int nextPacket = 0;
};

} // namespace ReRuv
