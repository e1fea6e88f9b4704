/*
 * Keeps a mask plane that scripts fill and stamp images into, and creates it at the first fill or
 * stamp. Images are loaded once and found again by name. Each fill restarts the record and each
 * stamp adds to it, so Rebuild can replay the record on a new plane.
 */
#include "runtime/presentation/screen/ScreenMask.h"

#include "library/graphics/Masks.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr int LeftmostPlace = -9998; // the least x of a stamped image

} // namespace

void ScreenMask::Create() {
    ReRuv::CreateMaskPlane();
    ReRuv::SetUseMaskPlane(false); // until something asks for it
    created = true;
    recorded = {{}};
}

void ScreenMask::Fill(int value) {
    if (!created) Create();
    ReRuv::FillMaskPlane(value);
    recorded = {{.value = value}}; // it covers all that was drawn before
}

int ScreenMask::Load(const std::string& name) {
    // The name is entered with -1 before loading, so a file that fails is reported once and not
    // tried again until the images are forgotten.
    auto [place, isNew] = maskImages.try_emplace(name, -1);
    if (!isNew) return place->second;
    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return -1;
    const int mask = place->second = ReRuv::LoadMaskFile(*path);
    if (mask == -1)
        ShowRuntimeError(
            GetMessageText("■LoadGraphic error:以下のファイルが見つかりません"), name,
            GetMessageText("ファイル読み込みエラー　※このままプレイを続行すると強制終了の恐れがあります"));
    return mask;
}

void ScreenMask::Stamp(const Command& command) {
    ReRuv::DrawMaskToPlane(command.x, command.y, Load(command.name), command.value);
}

void ScreenMask::DrawImage(int x, int y, int combineType, bool centred, const std::string& name) {
    if (!created) Create();
    int width = 0, height = 0;
    ReRuv::GetMaskSize(&width, &height, Load(name));
    // Other combine types stamp nothing, though the image has been loaded by then.
    if (combineType != 0 && combineType != 1) return;

    const int scale = Game().values.screenScale;
    Command command{name, x * scale, y * scale, combineType};
    // The place is scaled but the image size is not: x 100 at scale 2 with an image 64 wide gives
    // 200 - 32 = 168.
    if (centred) command.x -= width / 2, command.y -= height / 2;
    command.x = std::max(command.x, LeftmostPlace);
    Stamp(command);
    recorded.push_back(command);
}

void ScreenMask::Reset() {
    ReRuv::DeleteAllMaskHandles();
    // The handles are gone, so their names must be forgotten too.
    maskImages.clear();
    if (created) Fill(0);
}

void ScreenMask::Rebuild() {
    if (!created) return;
    // Taken out first, because Create starts a new record.
    const std::vector<Command> commands = std::move(recorded);
    ReRuv::DeleteMaskPlane();
    ReRuv::DeleteAllMaskHandles();
    maskImages.clear();
    Create();
    // Fills go straight to the plane, since Fill would create a new record. Stamp loads each image
    // again through the emptied list.
    for (const Command& command : commands)
        if (command.name.empty())
            ReRuv::FillMaskPlane(command.value);
        else
            Stamp(command);
    recorded = commands;
}

void ScreenMask::SetScreenMaskActive(bool active) {
    if (created) ReRuv::SetUseMaskPlane(active);
}

} // namespace Tarnel
