// The part of loading a sound that needs no handle and may run on any thread.
#pragma once

#include "library/sound/SoundLoadParams.h"
#include "library/sound/SoundStream.h"

#include <string>

namespace ReRuv {

// A sound file: its full path or, when that is empty, its bytes.
struct SoundFile {
    std::string path;
    std::span<const uint8_t> image;
    std::shared_ptr<const void> owner; // keeps the image alive

    static SoundFile At(std::string_view name);
    static SoundFile Holding(std::vector<uint8_t> bytes);

    std::unique_ptr<FileStream> Open(bool staysOnDisk = false) const; // null when there is no such file
};

// The whole file in memory, or null.
std::unique_ptr<FileStream> LoadSoundFileImage(std::string_view path, bool logsFailure);

std::unique_ptr<SoundConverter> OpenConverter(const SoundLoadParams& params,
                                              std::unique_ptr<FileStream> stream);

// Opens a source for a stream. `params.dataType` says whether it is decoded whole at once, or while it plays
// from memory or from the disk. A failure is logged.
std::optional<SoundStreamSource> OpenStreamSource(const SoundLoadParams& params, const SoundFile& file);
std::optional<SoundStreamSource> OpenStreamSource(const SoundLoadParams& params,
                                                  std::unique_ptr<FileStream> stream);

struct DecodedSound {
    std::shared_ptr<const WaveData> whole; // null: `source` has the sound
    SoundStreamSource source;
    LoopArea loop;
};
std::optional<DecodedSound> DecodeSound(SoundLoadParams params, const SoundFile& file); // logs a failure

} // namespace ReRuv
