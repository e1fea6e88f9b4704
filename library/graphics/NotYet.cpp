// Neutral answers until the real bodies lie beside this file.
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/GraphicsTypes.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenScaling.h"
#include "library/graphics/SoftwareBackend.h"
#include "library/graphics/software/SoftwareDraw.h"
#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {

// The static object gives callers a reference that stays valid. No setter here writes to it, so it
// keeps its defaults.
const GraphicsState& GetGraphicsState() {
    static const GraphicsState value;
    return value;
}
// Refuses either choice with -1 and stores nothing. As a condition -1 counts as true, so compare
// such results with -1.
int SetUseHardwareRendering(bool) { return -1; }
int SetUseDirect3D11(bool) { return -1; }
int SelectDirect3DVersion(int) { return -1; }
int SetScreenMode(int, int, int, int) { return -1; }
int SetFullScreenScaling(int) { return -1; }
int SetLoadSeparateAlphaImage(bool) { return -1; }
int SetUsePaletteGraphs(bool) { return -1; }
int SetGraphLoadConvertFlag(bool) { return -1; }
int SetGraphicsRestoreCallback(void (*)()) { return -1; }
// Empty braces give false for a bool, which agrees with the setter above: a refused callback is
// never reported as set.
bool HasGraphicsRestoreCallback() { return {}; }
int Graphics_Win_SetupDisplayList() { return -1; }
// A signed loop up to -1 runs no turns. Keep the count signed, because as an unsigned number it
// would be huge.
int GetDisplayCount() { return -1; }
int SetUseDisplay(int) { return -1; }
int CountDisplayModes(int) { return -1; }
// Gives a value-initialized mode for whatever display and index are passed, without a range check.
DisplayMode GetDisplayModeEntry(int, int) { return {}; }
int GetActiveFullScreenResolutionMode() { return -1; }
IntSize Graphics_Screen_SelectFullScreenMode() { return {}; }
// The one int function here that returns 0. ActiveBackend still gives null after it, so check that
// pointer before using a backend.
int Graphics_Initialize() { return 0; }
// The same answer as a shutdown with no backend running, so callers need no special case.
int Graphics_Shutdown() { return -1; }
void Graphics_ReleaseIdleCaches() {}
int Graphics_Screen_ChangeMode(int, int, int, bool, int) { return -1; }
IntSize GetScreenSize() { return {}; }
int GetScreenColorBits() { return -1; }
ScreenMode GetScreenWidthHeightBits() { return {}; }
bool IsHardwareRendering() { return {}; }
int GetNoHalfPixelOffset() { return -1; }
int FlipScreen() { return -1; }
int RepaintScreen() { return -1; }
int SetVSyncWaitFlag(bool) { return -1; }
bool GetVSyncWaitFlag() { return {}; }
int SetDrawTarget(int) { return -1; }
// -1 names no target. Saving it and handing it back to SetDrawTarget just returns -1 again.
int GetDrawTarget() { return -1; }
int ClearDrawTarget() { return -1; }
int ClearDrawTargetArea(const IntRect&) { return -1; }
// The braces make this 0 and not -1, so a test for a negative result doesn't take it for a
// failure.
int64_t GetDrawScreenPixel(int, int) { return {}; }
// Another static that stays at its defaults; the setters below refuse and leave it alone.
const DrawSettings& GetDrawSettings() {
    static const DrawSettings value;
    return value;
}
int ResetDrawSettings() { return -1; }
int SetBlendModeAndParam(int, int) { return -1; }
// Writes nothing through the pointers, so null is accepted and the caller's variables keep their
// values. Give them a value before the call.
void GetBlendModeAndParam(int*, int*) {}
int SetBrightColor(int, int, int) { return -1; }
int SetDrawFilterMode(int) { return -1; }
int SetDrawAreaRect(int, int, int, int) { return -1; }
IntRect GetDrawArea() { return {}; }
int SetBlendGraph(int, int, int) { return -1; }
int SetTransparentColor(int, int, int) { return -1; }
// As with the blend mode, the three variables stay as the caller set them.
void GetTransparentColor(int*, int*, int*) {}
int SetNewGraphsDeletableFlag(bool) { return -1; }
bool GetNewGraphsDeletableFlag() { return {}; }
// Ignores both rectangles and returns a value-initialized one, so the result says nothing about
// their overlap.
IntRect ClipRect(IntRect, const IntRect&) { return {}; }
IntRect PictureArea(IntSize, IntSize, bool) { return {}; }
// The point passed in is dropped, so converting it to the image and back with ImagePointToScreen
// doesn't return it.
IntPoint ScreenPointToImage(IntPoint, const IntRect&, IntSize) { return {}; }
IntPoint ImagePointToScreen(IntPoint, const IntRect&, IntSize) { return {}; }
// Braces on a pointer type mean null: each handle looks like one that is gone, and callers must
// test before they read the record.
GraphRecord* FindGraph(int) { return {}; }
// Returns the same -1 that callers already handle for a failed creation. It is no handle, and
// FindGraph answers null for it.
int MakeGraph(const GraphSetupParams&, IntSize, std::string) { return -1; }
int LoadImageFileToGraph(std::string_view) { return -1; }
int CreateGraphFromFileImage(std::span<const uint8_t>) { return -1; }
int CreateGraphFromBaseImage(const BaseImage&) { return -1; }
int LoadBlendGraphFile(std::string_view) { return -1; }
int ReloadGraphFile(std::string_view, int) { return -1; }
int RecreateGraphFromFileImage(std::span<const uint8_t>, int) { return -1; }
// The array behind the last pointer isn't written. After -1 its elements hold what the caller put
// there, not handles.
int CreateDivGraphsFromMemoryImage(std::span<const uint8_t>, int, int, int, int, int, int*) { return -1; }
int MakeGraphOfSize(int, int, bool) { return -1; }
int MakeRenderTargetGraph(int, int, bool) { return -1; }
int CreateDerivedGraph(int, int, int, int, int) { return -1; }
int DeleteGraphHandle(int) { return -1; }
int DeleteAllGraphHandles() { return -1; }
// Width and height stay untouched, which keeps the rule that Graphs.h gives for a handle that is
// gone.
int QueryGraphSize(int, int*, int*) { return -1; }
int GetGraphHandleCount() { return -1; }
int UploadBaseImageToGraph(const BaseImage&, const BaseImage*, const IntRect&, int, int, int) { return -1; }
// The image passed by reference isn't filled, so its content may be used only after a result other
// than -1.
int ReadGraphPixels(int, const IntRect&, BaseImage&) { return -1; }
int CaptureScreenToGraph(int, int, int, int, int) { return -1; }
// Fails before any file is opened, so an existing file at the path keeps its content.
int SaveGraphAsPng(int, int, int, int, int, std::string_view, int) { return -1; }
int SaveDrawTargetAsJpeg(int, int, int, int, std::string_view, int) { return -1; }
int InitializeSoftImages() { return -1; }
int TerminateSoftImages() { return -1; }
// No handle comes from here, so the deleting calls around it have nothing to release when they
// return -1.
int MakeSoftImage(int, int) { return -1; }
int DeleteSoftImage(int) { return -1; }
int DeleteAllSoftImages() { return -1; }
int CaptureDrawTargetToSoftImage(int, int, int, int, int) { return -1; }
int CreateGraphFromSoftImage(int) { return -1; }
// This and the other int draws return -1 whatever the coordinates or handle, so the result doesn't
// tell a bad handle from a bad position.
int DrawGraphAt(int, int, int, bool) { return -1; }
int DrawGraphAtF(float, float, int, bool) { return -1; }
int DrawGraphStretched(int, int, int, int, int, bool) { return -1; }
int DrawGraphStretchedF(float, float, float, float, int, bool) { return -1; }
int DrawGraphRegion(int, int, int, int, int, int, int, bool, bool, bool) { return -1; }
int DrawGraphRegionF(float, float, int, int, int, int, int, bool, bool, bool) { return -1; }
int DrawGraphRegionStretched(int, int, int, int, int, int, int, int, int, bool) { return -1; }
int DrawGraphRegionStretchedF(float, float, float, float, int, int, int, int, int, bool) { return -1; }
int DrawGraphRotated(int, int, double, double, int, bool, bool, bool) { return -1; }
int DrawGraphRotatedAboutPoint(int, int, int, int, double, double, double, int, bool, bool, bool) {
    return -1;
}
int DrawGraphRotatedAboutPointFast(int, int, int, int, double, double, double, int, bool, bool, bool) {
    return -1;
}
int DrawGraphQuad(PointF, PointF, PointF, PointF, int, bool) { return -1; }
int DrawGraphTiled(int, int, int, int, int, int, double, double, int, bool) { return -1; }
int DrawBlendedGraphAt(int, int, int, bool, int, int, int) { return -1; }
int DrawBaseImageThroughTemporaryGraph(int, int, const BaseImage&) { return -1; }
int DrawBoxPrimitive(int, int, int, int, uint32_t, bool) { return -1; }
int DrawLinePrimitive(int, int, int, int, uint32_t, int) { return -1; }
int DrawTrianglePrimitive(int, int, int, int, int, int, uint32_t, bool) { return -1; }
int DrawOvalPrimitive(int, int, int, int, uint32_t, bool, int) { return -1; }
// The member defaults leave the plane without bytes and switched off, so a reader of this state
// finds no masking. GetUseMaskPlane agrees with it.
const MaskPlaneState& GetMaskPlane() {
    static const MaskPlaneState value;
    return value;
}
int CreateMaskPlane() { return -1; }
int DeleteMaskPlane() { return -1; }
int ResizeMaskPlane(int, int) { return -1; }
int SetUseMaskPlane(bool) { return -1; }
bool GetUseMaskPlane() { return {}; }
int FillMaskPlane(int) { return -1; }
int LoadMaskFile(std::string_view) { return -1; }
// Leaves both variables alone, as a lookup of an unknown mask does.
int GetMaskSize(int*, int*, int) { return -1; }
int DrawMaskToPlane(int, int, int, int) { return -1; }
int DeleteAllMaskHandles() { return -1; }
// Counts no nesting, so begin and end needn't balance here. Callers should pair them all the same,
// since Masks.cpp depends on the count.
void BeginMaskedDraw(int, int, int, int) {}
void EndMaskedDraw() {}
int PlayGraphMovie(int, int) { return -1; }
int PauseGraphMovie(int) { return -1; }
int SeekGraphMovie(int, int) { return -1; }
int SetGraphMoviePlaySpeed(int, double) { return -1; }
int SetGraphMovieVolume(int, int) { return -1; }
// -1 is no frame number; test for it before computing with the position. The same holds for the
// total below.
int TellGraphMoviePosition(int) { return -1; }
int GetGraphMovieState(int) { return -1; }
int GetGraphMovieTotalFrames(int) { return -1; }
// This is 0 and not -1, so don't divide by it unchecked.
int64_t GetGraphMovieFrameTime(int) { return {}; }
int UpdateGraphMovie(int) { return -1; }
GraphicsBackend* ActiveBackend() { return {}; }
// The backend arrives by value and is destroyed when the call ends, in spite of the -1. The
// caller's pointer is empty afterwards.
int Graphics_InitializeWith(std::unique_ptr<GraphicsBackend>) { return -1; }
// Gives a null pointer, which the start in GraphicsStart.cpp answers with -1. Neither reference is
// kept.
std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings&, const MaskPlaneState&) {
    return {};
}
SoftwareTextImages GetSoftwareTextImages() { return {}; }
// The image stays as it was passed in, and MemImgIsValid gives false for it.
int MemImgSetup(SoftwareImage&, int, int, const SoftwareImageSetup&) { return -1; }
int MemImgSetupPlain(SoftwareImage&, int, int, int) { return -1; }
void MemImgRelease(SoftwareImage&) {}
bool MemImgIsValid(const SoftwareImage&) { return {}; }
void MemImgMakeSubImage(SoftwareImage&, const SoftwareImage&, int, int, int, int) {}
// Null for each combination of arguments, so check the pointer before reading the format.
const ColorFormat* MemImgGetColorFormat(int, bool, bool) { return {}; }
// Not a usable distance between rows: adding -1 per row would step backwards through the pixels.
int MemImgPitch(const SoftwareImage&) { return -1; }
void MemImgSetTransparentColor(SoftwareImage&, uint32_t) {}
void MemImgFillRect(SoftwareImage&, const IntRect*, uint32_t) {}
int MemImgCopyRect(SoftwareImage&, const SoftwareImage&, const IntRect*, int, int) { return -1; }
int MemImgLoadBaseImage(SoftwareImage&, const BaseImage&, const BaseImage*, const IntRect&, int, int, bool) {
    return -1;
}
// This and the setters below return nothing and store nothing, so a caller can't learn from them
// whether a setting took effect.
void MemImgSetDrawArea(const IntRect&) {}
void MemImgSetBlendMode(int, int) {}
void MemImgSetBright(uint32_t) {}
void MemImgSetBlendGraphParams(int, int) {}
void MemImgSetDefaultFormat(int) {}
// Leaves the destination unchanged. With no return value, the caller can't tell that nothing was
// drawn.
void MemImgBlit(SoftwareImage&, const SoftwareImage&, int, int, bool, const SoftwareImage*) {}
void MemImgStretchBlit(SoftwareImage&, const SoftwareImage&, int, int, int, int, bool, const SoftwareImage*) {
}
void MemImgRotateBlit(SoftwareImage&, const SoftwareImage&, int, int, float, float, float, bool, bool, bool,
                      const SoftwareImage*) {}
// The span's fixed length puts the count of four corners into the type, so the body needs no check
// for it.
void MemImgQuad(SoftwareImage&, const SoftwareImage&, std::span<const IntPoint, 4>, bool,
                const SoftwareImage*) {}
void MemImgTriangle(SoftwareImage&, const SoftwareImage*, std::span<const SoftwareVertex, 3>, bool,
                    const SoftwareImage*, uint32_t) {}
void MemImgFillBox(SoftwareImage&, const IntRect*, uint32_t) {}
void MemImgLine(SoftwareImage&, int, int, int, int, uint32_t) {}
void MemImgLineList(SoftwareImage&, std::span<const SoftwareLine>) {}
void MemImgCircle(SoftwareImage&, int, int, int, uint32_t, bool, bool, bool) {}
void MemImgOval(SoftwareImage&, int, int, int, int, uint32_t, bool, bool, bool) {}

} // namespace ReRuv
