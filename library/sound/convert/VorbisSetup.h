// An Ogg file as libvorbis may read it. libvorbis trusts every size in the setup header of a stream and sorts
// codebooks on the stack, so a file of a few bytes could crash the program. Here reading fails, from then on,
// before a setup with larger codebooks than any encoder writes. This looks only at what libvorbis reads,
// which is little of a long file, and follows it to every stream of a chain.
#pragma once

#include "library/files/FileStream.h"

namespace ReRuv {

class VorbisSetups;

class CheckedVorbisFile : public FileStream {
public:
    explicit CheckedVorbisFile(FileStream& stream);
    ~CheckedVorbisFile() override;

    bool HasFailed() const { return hasFailed; }
    bool AreStreamsAlike() const; // all that were read have the same setup

    size_t Read(std::span<uint8_t> out) override;
    void Seek(int64_t position) override;
    int64_t Tell() const override { return file.Tell(); }
    int64_t Size() const override { return file.Size(); }

private:
    FileStream& file;
    const std::unique_ptr<VorbisSetups> setups;
    bool hasFailed = false;
};

} // namespace ReRuv
