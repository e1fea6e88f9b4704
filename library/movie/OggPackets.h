// The packets of one logical stream of an Ogg file.
#pragma once

#include "library/movie/OggPages.h"

#include <functional>
#include <memory>
#include <optional>

namespace ReRuv {

class OggPackets {
public:
    explicit OggPackets(std::unique_ptr<FileStream> file);
    OggPackets(const OggPackets&) = delete;
    ~OggPackets();

    // Chooses the first stream whose first packet is accepted; that packet is then used up.
    bool ChooseStream(const std::function<bool(ogg_packet&)>& accepts);

    // The packet is valid until the next call; false at the end. Damaged data is skipped.
    bool Next(ogg_packet& packet);
    // Where `Restart` makes the last packet come first again. None when it doesn't begin a page.
    std::optional<int64_t> RestartOffset() const { return restartOffset; }
    void Restart(int64_t offset);

private:
    std::unique_ptr<FileStream> file;
    OggPages pages;
    ogg_stream_state stream{};
    std::optional<int64_t> restartOffset;
};

} // namespace ReRuv
