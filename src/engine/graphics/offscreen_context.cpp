/*
 * Provides an OpenGL ES 3 context without a window, through EGL. The constructor opens a display,
 * chooses a configuration and makes the context current on the calling thread, with no surface
 * attached; drawing therefore has to go to framebuffer objects. A step that fails throws with its
 * reason.
 */
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "engine/graphics/gl_context.h"

namespace engine {
namespace {

class OffscreenContext final : public GlContext {
public:
    OffscreenContext() {
        display_ = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // If the surfaceless platform is missing, the display is EGL_NO_DISPLAY and this fails as
        // well, so one check leads to the default display in both cases.
        if (!eglInitialize(display_, nullptr, nullptr)) {
            display_ = eglGetDisplay(EGL_DEFAULT_DISPLAY);
            Check(eglInitialize(display_, nullptr, nullptr), "no display can be opened");
        }
        Check(eglBindAPI(EGL_OPENGL_ES_API), "OpenGL ES is missing");
        // The surface type of 0 is needed because EGL asks for window support by default.
        const EGLint wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        Check(eglChooseConfig(display_, wanted, &config, 1, &count) && count > 0, "OpenGL ES 3 is missing");
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        context_ = eglCreateContext(display_, config, EGL_NO_CONTEXT, version);
        Check(context_ != EGL_NO_CONTEXT, "no context can be made");
        Check(eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_), "drawing needs a window here");
    }
    ~OffscreenContext() override {
        // A context that is still current would not be destroyed until it is released.
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(display_, context_);
    }

private:
    static void Check(bool good, const char* fault) {
        if (!good) throw std::runtime_error(std::string("Drawing without a window: ") + fault);
    }

    EGLDisplay display_ = EGL_NO_DISPLAY;
    EGLContext context_ = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<GlContext> MakeOffscreenContext() {
    return std::make_unique<OffscreenContext>();
}

}  // namespace engine
