/*
 * Opens an OpenGL 3.3 core context, notices when the driver was reset and swaps finished pictures
 * into the window. `Open` refuses early where there is no card, lets `Create` get the window and
 * the context, then sets up loss detection and debug messages, which need a current context. The
 * window is either the borrowed main one or a hidden one made here, and the destructor returns or
 * destroys it accordingly. SDL keeps the context attributes globally, so they are set before a
 * creation and reset at the end.
 */
#include "platform/gpu/opengl/Context.h"

#include "platform/desktop/SdlDesktop.h"

#include <epoxy/gl.h>

#include <SDL2/SDL.h>

namespace Platform::Gl {
namespace {

// Unset, empty, `0` and `false` mean no; any other text, such as `1`, means yes.
bool UserAsksForProcessor() {
    const char* text = SDL_getenv("LIBGL_ALWAYS_SOFTWARE");
    const std::string_view value = text ? text : "";
    return !value.empty() && value != "0" && value != "false";
}

void AskForContext(bool robust, bool debug) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, (robust ? SDL_GL_CONTEXT_ROBUST_ACCESS_FLAG : 0) |
                                                  (debug ? SDL_GL_CONTEXT_DEBUG_FLAG : 0));
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION,
                        robust ? SDL_GL_CONTEXT_RESET_LOSE_CONTEXT : SDL_GL_CONTEXT_RESET_NO_NOTIFICATION);
}

// The window needs colours only, without depth: it gets finished pictures.
void AskForWindowPixels() {
    for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
        SDL_GL_SetAttribute(channel, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
}

void GLAPIENTRY OnDebugMessage(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const GLchar* text,
                               const void* context) {
    const bool wrong = type == GL_DEBUG_TYPE_ERROR || type == GL_DEBUG_TYPE_UNDEFINED_BEHAVIOR;
    if (wrong && source != GL_DEBUG_SOURCE_SHADER_COMPILER)
        static_cast<const Context*>(context)->Report(text);
}

} // namespace

std::shared_ptr<Context> Context::Open(const DeviceWish& wish) {
    auto context = std::make_shared<Context>(wish);
    // After a refusal the only shared pointer goes out of scope, so the destructor also cleans up
    // when `Create` got just part of the way.
    const auto refuse = [&](std::string_view reason) {
        context->Report(reason);
        return nullptr;
    };
    const bool anyDriver = UserAsksForProcessor();
    if (!anyDriver && !HasGraphicsCard()) return refuse("There is no graphics card");
    if (!ConnectToDesktop() || !context->Create()) return refuse(SDL_GetError());
    if (!anyDriver && OpenGlDrawsByProcessor()) return refuse("OpenGL would draw by the processor");

    context->tellsOfLoss = epoxy_has_gl_extension("GL_ARB_robustness");
    if (wish.debug && epoxy_has_gl_extension("GL_KHR_debug")) {
        glEnable(GL_DEBUG_OUTPUT);
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallback(OnDebugMessage, context.get());
    }
    return context;
}

bool Context::Create() {
    // SDL chooses the window's pixel format from these attributes, so they must be set before the
    // window is made.
    AskForWindowPixels();
    AskForContext(false, wish.debug);
    ownsWindow = !SharedSdlWindow();
    window = ownsWindow ? SDL_CreateWindow("", 0, 0, 1, 1, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN)
                        : LendWindowToOpenGl();
    if (!window) return false;
    // The robust context comes first for the sake of reset reports; a driver that refuses it gets
    // a second, plain request.
    for (const bool robust : {true, false}) {
        AskForContext(robust, wish.debug);
        if ((context = SDL_GL_CreateContext(window))) return true;
    }
    return false;
}

Context::~Context() {
    // The context goes before its window, and a borrowed window is given back only after that.
    if (lost) AwaitEndOfReset();
    if (context) SDL_GL_DeleteContext(context);
    if (window && ownsWindow) SDL_DestroyWindow(window);
    if (window && !ownsWindow) TakeWindowBack();
    SDL_GL_ResetAttributes(); // the presenter may ask for another context
}

// A card that is still being reset would refuse the next context.
void Context::AwaitEndOfReset() const {
    // Gives up after 100 steps of 20 ms, about two seconds.
    constexpr int StepMilliseconds = 20, MostSteps = 100;
    MakeCurrent();
    for (int step = 0; step < MostSteps && glGetGraphicsResetStatusARB() != GL_NO_ERROR; ++step)
        SDL_Delay(StepMilliseconds);
}

void Context::MakeCurrent() const {
    if (SDL_GL_GetCurrentContext() != context) SDL_GL_MakeCurrent(window, context);
}

bool Context::IsLost() {
    MakeCurrent();
    // Stays true once set: the driver's status returns to no error when the reset is over, but the
    // resources remain gone.
    lost = lost || (tellsOfLoss && glGetGraphicsResetStatusARB() != GL_NO_ERROR);
    return lost;
}

bool Context::IsSeen() const { return !ownsWindow && !IsDesktopHeadless(); }

PixelRect Context::WindowArea() const {
    RevealWindow();
    PixelRect area;
    SDL_GL_GetDrawableSize(window, &area.right, &area.bottom);
    return area;
}

void Context::Swap(bool waitForBlank) {
    const BlankWait blank(waitForBlank);
    // Since `swapInterval` begins as -1, the first swap sets the interval in any case; later ones
    // only on a change.
    if (swapInterval != int(blank.isOn)) SDL_GL_SetSwapInterval(swapInterval = blank.isOn);
    SDL_GL_SwapWindow(window);
}

void Context::Report(std::string_view text) const {
    if (wish.report) wish.report(text);
}

} // namespace Platform::Gl
