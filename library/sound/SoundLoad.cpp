// From a sound file to a handle.
#include "library/core/Log.h"
#include "library/files/FullPath.h"
#include "library/files/LibraryFiles.h"
#include "library/files/MemoryStream.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundHandle.h"
#include "library/sound/SoundLoopFile.h"
#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int64_t LongestWholeSound = 180; // seconds

SoundLoadParams defaults;

using OpenSound = std::function<std::unique_ptr<FileStream>()>;

// One load, for a new handle. `open` gives the file anew each time; its streams live with the handle.
class SoundLoader {
public:
    SoundLoader(const SoundLoadParams& given, OpenSound open) : params(given), open(std::move(open)) {
        if (params.dataType == DecodedWhole && HasLoop()) params.dataType = DecodedFromMemory;
    }

    int Load(int bufferCount, int unionHandle) {
        const int handle = soundHandles.Create();
        SoundHandleData* sound = soundHandles.Find(handle);
        if (!sound) return -1;
        sound->keptOnDeleteAll = params.keptOnDeleteAll;
        if (LoadWhole(*sound, bufferCount) || LoadStream(*sound, unionHandle)) return handle;
        soundHandles.Delete(handle);
        return -1;
    }

private:
    bool HasLoop() const { return !params.ignoreLoopPoints && params.loop.IsSet(); }

    bool LoadWhole(SoundHandleData& sound, int bufferCount) {
        if (params.dataType != DecodedWhole) return false;
        const auto converter = SoundConverter::Open(open(), params.skippedFormats);
        if (!converter) return false;
        if (!params.ignoreLoopPoints) params.loop = converter->GetLoopArea();
        if (HasLoop()) return false;
        const auto data = converter->DecodeAll(LongestWholeSound * converter->Format().sampleRate);
        if (!data) return false;
        sound.SetData(data, bufferCount);
        return true;
    }

    bool LoadStream(SoundHandleData& sound, int unionHandle) {
        auto converter = SoundConverter::Open(open(), params.skippedFormats);
        if (!converter) {
            LogText("音声ファイルのＰＣＭへの変換に失敗しました\n");
            return false;
        }
        const SoundHandleData* sharer = soundHandles.Find(unionHandle);
        auto stream = std::make_shared<SoundStream>();
        const bool fromDisk = params.dataType == DecodedFromDisk;
        if (stream->AddSource(std::move(converter), 0, fromDisk, sharer ? sharer->stream.get() : nullptr) !=
            0)
            return false;
        sound.SetStream(std::move(stream));
        if (HasLoop()) SetSoundHandleLoopAreaSamples(params.loop.start, params.loop.end, sound.handle);
        return true;
    }

    SoundLoadParams params;
    OpenSound open;
};

} // namespace

void SetupDefaultSoundLoadParams(SoundLoadParams& params) { params = defaults; }

int SetSoundLoadDataType(int type) {
    if (type < 0 || type > DecodedFromDisk) return -1;
    defaults.dataType = type == 1 ? DecodedWhole : type;
    return 0;
}

int SetSoundLoadIgnoreLoopPoints(int flag) {
    defaults.ignoreLoopPoints = flag != 0;
    return 0;
}

int CreateSoundHandleFromMemImage(std::span<const uint8_t> image, int bufferCount, int unionHandle) {
    return LoadSoundHandleFromMemImage(defaults, {image.begin(), image.end()}, bufferCount, unionHandle);
}

int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::vector<uint8_t> image, int bufferCount,
                                int unionHandle) {
    const auto file = std::make_shared<const std::vector<uint8_t>>(std::move(image));
    return LoadSoundHandleFromMemImage(params, *file, file, bufferCount, unionHandle);
}

int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image,
                                std::shared_ptr<const void> owner, int bufferCount, int unionHandle) {
    if (bufferCount > MostBuffers) return -1;
    const auto open = [image, owner] { return std::make_unique<MemoryStream>(image, owner); };
    return SoundLoader(params, open).Load(bufferCount, unionHandle);
}

int CreateSoundHandleFromFile(const SoundLoadParams& given, std::string_view name, int bufferCount,
                              int unionHandle) {
    const std::string path = BuildFullPath(name);
    SoundLoadParams params = given;
    if (!params.loop.IsSet() && !params.ignoreLoopPoints)
        if (const auto file = ReadLibraryFile(LoopFilePath(path))) params.loop = ReadLoopFile(*file);

    int handle = -1;
    if (params.dataType == DecodedFromDisk) {
        handle = SoundLoader(params, [&] { return OpenFileStream(path); }).Load(bufferCount, unionHandle);
    } else if (auto image = ReadLibraryFile(path)) {
        handle = LoadSoundHandleFromMemImage(params, std::move(*image), std::min(bufferCount, MostBuffers),
                                             unionHandle);
    }
    if (handle == -1) LogFormat("Sound File Load Error : %s", path);
    return handle;
}

int CreateSoundHandleFromDecoder(std::unique_ptr<SoundDecoder> decoder, bool keptOnDeleteAll) {
    auto converter = SoundConverter::Open(std::move(decoder));
    SoundHandleData* sound = converter ? soundHandles.Find(soundHandles.Create()) : nullptr;
    if (!sound) return -1;
    auto stream = std::make_shared<SoundStream>();
    stream->AddSource(std::move(converter), 0);
    sound->keptOnDeleteAll = keptOnDeleteAll;
    sound->SetStream(std::move(stream));
    return sound->handle;
}

int CreateBgmSoundHandle(std::string_view path) {
    const std::string_view ending = path.substr(path.size() - std::min<size_t>(path.size(), 3));
    SoundLoadParams params = defaults;
    params.dataType = std::ranges::equal(ending, std::string_view("wav"), {}, AsciiLower) ? DecodedFromDisk
                                                                                          : DecodedFromMemory;
    return CreateSoundHandleFromFile(params, path, 1);
}

int DuplicateSoundHandle(int handle, int bufferCount) {
    const SoundHandleData* source = soundHandles.Find(handle);
    if (!source || source->stream) return -1;
    SoundHandleData* copy = soundHandles.Find(soundHandles.Create());
    if (!copy) return -1;
    copy->keptOnDeleteAll = source->keptOnDeleteAll;
    copy->SetData(source->data, bufferCount);
    return copy->handle;
}

int DeleteSoundHandle(int handle) { return soundHandles.Delete(handle); }

int DeleteAllSoundHandles() {
    return soundHandles.DeleteAll([](const SoundHandleData& sound) { return sound.keptOnDeleteAll; });
}

} // namespace ReRuv
