#include "library/mediagraph/Mp3Graph.h"

#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/mediagraph/FilterGraph.h"
#include "library/mediagraph/base/Enumerators.h"
#include "library/mediagraph/render/NullRenderer.h"
#include "library/mediagraph/source/AsyncReader.h"
#include "library/mediagraph/transform/SampleGrabber.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr size_t MostSamples = size_t(1) << 29; // a gigabyte, an hour and a half of music

bool Fail(std::string_view reason) {
    LogFormat("%s", reason);
    return false;
}

class Mp3Graph {
public:
    explicit Mp3Graph(std::span<const uint8_t> file)
        : bytes(CreateMemStream(file)),
          reader(
              CreateMemReader(*bytes, {.majortype = MEDIATYPE_Stream, .subtype = MEDIASUBTYPE_MPEG1Audio})) {}

    std::shared_ptr<const WaveData> Decode() {
        return Build() && ReadFormat() && RunToEnd() ? sound : nullptr;
    }

private:
    bool Build() {
        if (Failed(grabber->SetAcceptedType({.majortype = MEDIATYPE_Audio, .subtype = MEDIASUBTYPE_PCM})))
            return Fail("サンプルグラバフィルタのメディアタイプの設定に失敗しました");
        if (Failed(graph->AddFilter(*grabber, "SampleGrabber")))
            return Fail("サンプルグラバフィルタのグラフへの追加に失敗しました");
        if (Failed(graph->AddFilter(*reader, "MemFile")))
            return Fail("メモリファイルフィルタのグラフへの追加に失敗しました");
        if (Failed(graph->Render(*reader->PinAt(0)))) return Fail("グラフの構築に失敗しました");
        if (Failed(graph->AddFilter(nullRenderer, "File Renderer")))
            return Fail("ヌルレンダラーフィルタのグラフへの追加に失敗しました");
        return ReplaceRenderer() || Fail("既存レンダラーをNullレンダラーと交換する処理が失敗しました");
    }

    // Replaces the renderer that the graph chose, which would play the sound.
    bool ReplaceRenderer() {
        for (const Ref<D_IBaseFilter>& filter : graph->EnumFilters()) {
            const Ref<D_IPin> input = FindPinByDirection(*filter, PINDIR_INPUT);
            const Ref<D_IPin> source = input ? input->ConnectedTo() : nullptr;
            if (!source || FindPinByDirection(*filter, PINDIR_OUTPUT)) continue;
            graph->Disconnect(*input);
            graph->Disconnect(*source);
            return Succeeded(graph->Connect(*source, *nullRenderer.PinAt(0)));
        }
        return false;
    }

    bool ReadFormat() {
        AM_MEDIA_TYPE type;
        if (Failed(grabber->GetConnectedType(type)))
            return Fail("音声が含まれていないか、オーディオフォーマットの取得に失敗しました。");
        const std::optional<WAVEFORMATEX> wave = type.Format<WAVEFORMATEX>();
        if (type.formattype != FORMAT_WaveFormatEx || !wave)
            return Fail("サポート外のストリームフォーマットです。");
        if (wave->formatTag != WAVEFORMATEX::Pcm || wave->bitsPerSample != 16)
            return Fail("サポート外のオーディオフォーマットです。");
        sound->format = {wave->channels, int(wave->sampleRate)};
        return true;
    }

    bool RunToEnd() {
        constexpr uint32_t Slice = 100; // milliseconds between message steps
        grabber->SetSampleCallback(
            [this](D_IMediaSample& sample, auto...) { return OnSample(sample.Data()); });
        Query<D_IMediaFilter>(*graph)->SetSyncSource(nullptr);
        EventCode outcome = Failed(Query<D_IMediaControl>(*graph)->Run()) ? EC_ERRORABORT : EC_NONE;
        while (outcome == EC_NONE) {
            if (ProcessWindowMessages() != 0) return Fail("MP3変換の途中でソフトが終了しました");
            outcome = Query<D_IMediaEvent>(*graph)->WaitForCompletion(Slice);
        }
        if (outcome == EC_ERRORABORT) return Fail("MP3変換の途中でエラーが発生しました");
        return !isTooLong || Fail("PCMデータを格納するメモリ領域の再確保に失敗しました");
    }

    // Runs on the streaming thread.
    HRESULT OnSample(std::span<const uint8_t> data) {
        TrackedVector<int16_t>& samples = sound->samples;
        const size_t before = samples.size(), added = data.size() / sizeof(int16_t);
        isTooLong |= before + added > MostSamples;
        if (isTooLong) return S_OK;
        samples.resize(before + added);
        std::copy_n(data.data(), added * sizeof(int16_t),
                    reinterpret_cast<uint8_t*>(samples.data() + before));
        return S_OK;
    }

    const std::shared_ptr<WaveData> sound = std::make_shared<WaveData>();
    bool isTooLong = false;
    const std::unique_ptr<D_CMemStream> bytes;
    const std::unique_ptr<D_CMemReader> reader;
    const std::unique_ptr<D_CSampleGrabber> grabber = CreateSampleGrabber();
    NullRenderer nullRenderer;
    const Ref<D_IGraphBuilder> graph = CreateFilterGraph(); // the last member, so it is destroyed first
};

} // namespace

std::unique_ptr<SoundDecoder> SoundConvert_Mp3Graph_Open(FileStream& stream) {
    if (!MayBeMpegAudio(stream)) return nullptr; // avoids reading a large file of another kind
    const std::vector<uint8_t> copy = stream.Memory().empty() ? stream.ReadRest() : std::vector<uint8_t>();
    const std::shared_ptr<const WaveData> sound = Mp3Graph(copy.empty() ? stream.Memory() : copy).Decode();
    return sound ? OpenSamples(sound) : nullptr;
}

int MediaGraph_Initialize() {
    SetMp3GraphDecoder(SoundConvert_Mp3Graph_Open);
    return 0;
}

void MediaGraph_Terminate() { SetMp3GraphDecoder(nullptr); }

} // namespace ReRuv
