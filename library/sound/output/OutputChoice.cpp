/*
 * Goes through the outputs in order with a working copy of the wished settings. An output that is
 * wanted and can prepare itself has its requests tried until one opens a device; otherwise its
 * `giveUp` changes the copy, which later outputs and the caller then see. The first success ends
 * the search, and so does a refused output marked as the last chance.
 */
#include "library/sound/output/OutputChoice.h"

#include "library/core/Log.h"

namespace ReRuv {
namespace {

void LogDevice(const Platform::AudioDevice& device) {
    const Platform::AudioFormat& format = device.Format();
    const int bits = Platform::SampleBytes(format.type) * 8;
    LogFormat("デバイス名 : %s", device.Name());
    LogFormat("チャンネル数  　   : %d ch", format.channels);
    LogFormat("量子化ビット深度   : %d bit", bits);
    // For 24-bit samples in 32-bit containers, 32 bits are stored and 24 count.
    LogFormat("有効ビット深度　   : %d bit", format.type == Platform::SampleType::Int24In32 ? 24 : bits);
    LogFormat("サンプリングレート : %d Hz", format.sampleRate);
    LogText(format.type == Platform::SampleType::Float ? "データ形式         : 浮動小数点型\n"
                                                       : "データ形式         : 整数型\n");
    LogFormat("遅延時間           : %.3f ms", device.PeriodFrames() * 1000.0 / format.sampleRate);
}

} // namespace

std::unique_ptr<Platform::AudioDevice> OpenOutput(const Output& output, const OutputSettings& settings) {
    const std::vector<Platform::AudioCard> cards =
        output.needsCards ? Platform::AudioCards() : std::vector<Platform::AudioCard>();
    for (const Platform::AudioRequest& request : output.requests(settings, cards)) {
        auto device = Platform::AudioDevice::Open(request);
        if (!device) continue;
        LogIndentIn();
        LogDevice(*device);
        if (*output.modeText) LogText(output.modeText);
        LogIndentOut();
        LogFormat("%s の初期化は正常に終了しました", output.name);
        return device;
    }
    LogText(output.failedText);
    return nullptr;
}

ChosenOutput ChooseOutput(const OutputSettings& wished) {
    ChosenOutput chosen{.settings = wished};
    for (const Output& output : Outputs()) {
        if (!output.isWanted(chosen.settings)) continue;
        LogFormat("%s の初期化を行います", output.name);
        if (!output.prepare || output.prepare(chosen.settings)) {
            chosen.output = &output;
            chosen.device = OpenOutput(output, chosen.settings);
            // When ASIO is refused and only silence opens, ASIO's rules stay, since silence has
            // none.
            if (output.rules && (chosen.device || !chosen.rules)) chosen.rules = output.rules;
            if (chosen.device || output.isLastChance) break;
        }
        // Reached also when `prepare` fails, even for a last chance: without a sound font the
        // search goes on.
        if (output.giveUp) output.giveUp(chosen.settings);
    }
    return chosen;
}

} // namespace ReRuv
