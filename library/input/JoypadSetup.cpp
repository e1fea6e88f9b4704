// Finds the pads and writes each to the log, where a player can see which pad has which number, and why.
#include "library/core/Log.h"
#include "library/files/ByteReader.h"
#include "library/input/InputState.h"

#include <algorithm>
#include <span>
#include <utility>

namespace ReRuv {
namespace {

using Platform::PadInfo;

constexpr size_t MostPads = 16;

// The index in `pads` is the pad's input number, so the order of these calls decides the
// numbering.
int Register(const PadInfo& info) {
    inputState.pads.push_back({info});
    return int(inputState.pads.size()) - 1;
}

void SetupGamepads(std::span<const PadInfo> gamepads) {
    constexpr int UsualPlaces = 4;
    const int count = int(gamepads.size());
    LogFormat("XInput 対応コントローラーのチェックを開始します");
    // At least four places are logged, even when fewer gamepads exist: with one gamepad, place 0
    // is registered and places 1 to 3 are reported as not connected.
    for (int place = 0; place < std::max(count, UsualPlaces); ++place) {
        LogFormat("XInput 対応コントローラー No.%d をチェック", place);
        if (place >= count) {
            LogFormat("XInput 対応コントローラー No.%d の接続は確認できませんでした", place);
            continue;
        }
        const int slot = Register(gamepads[size_t(place)]);
        LogFormat("XInput 対応コントローラー No.%d の接続を確認しました", place);
        LogFormat("XInput 対応コントローラー No.%d を入力ナンバー %d で登録します", place, slot);
    }
    LogFormat("XInput 対応コントローラーのチェック完了");
}

// Writes eight hex digits, two groups of four, then each remaining byte as a group of two, with
// commas between them. The text needs at least 8 bytes of `guid` for its first three groups.
std::string GuidText(std::span<const uint8_t> guid) {
    ByteReader reader(guid);
    std::string text = FormatText("%08x", reader.U32());
    for (int word = 0; word < 2; ++word) text += FormatText(",%04x", int(reader.U16()));
    while (reader.Remaining() > 0) text += FormatText(",%02x", int(reader.U8()));
    return text;
}

void SetupSticks(std::span<const PadInfo> sticks) {
    LogFormat("DirectInput 対応ジョイパッドの列挙を開始します");
    for (const PadInfo& stick : sticks) {
        const int slot = Register(stick);
        LogFormat("DirectInput 対応入力装置を検出しました");
        LogFormat("Device Product GUID  : %s", GuidText(stick.guid));
        LogFormat("Device Product Name  : %s", stick.name);
        LogFormat("Device Instance Name : %s", stick.name);
        LogText("DirectInputDevice のボタンの数を取得... ");
        LogFormat("成功　ボタンの数は %d 個です", stick.buttonCount);
        LogFormat("検出した DirectInput 対応入力装置を入力ナンバー %d で登録します", slot);
        LogText("検出した DirectInput 対応入力装置の初期化は正常に終了しました\n");
    }
    LogFormat("DirectInput 対応ジョイパッドの列挙終了");
}

} // namespace

int Input_Win_SetupJoypads() {
    LogText("ジョイパッドの初期化... \n");
    // The old records are set aside, not dropped, because their state is carried over at the end.
    // The list must be empty here so that numbering starts at 0 again.
    const std::vector<JoypadRecord> before = std::exchange(inputState.pads, {});
    std::span<const PadInfo> found = Platform::Devices().ListPads();
    // The list is cut before the gamepads are counted, so that the count can't reach past the
    // shortened span.
    found = found.first(std::min(found.size(), MostPads));
    const size_t gamepads = size_t(std::ranges::count(found, true, &PadInfo::gamepad));
    // The split goes by count alone, so it relies on ListPads giving the gamepads before the other
    // devices. They get the lowest input numbers.
    SetupGamepads(found.first(gamepads));
    if (UsesDirectInput())
        SetupSticks(found.subspan(gamepads));
    else
        std::ranges::for_each(found.subspan(gamepads), Register);
    // Pads are matched by id, not by number, since a pad may have moved to another place. One that
    // was there before keeps its `pushed` and `lastUse`; a new one starts with the defaults.
    for (JoypadRecord& pad : inputState.pads)
        for (const JoypadRecord& known : before)
            if (known.info.id == pad.info.id) pad.pushed = known.pushed, pad.lastUse = known.lastUse;
    return 0;
}

} // namespace ReRuv
