/*
 * Opens an SDL window with an OpenGL ES 3.0 context and turns the system's window events into
 * changes of Screen and of the paused state. The constructor tries to open it once, and a second
 * time through EGL if that fails. HandleWindowEvents empties SDL's queue, reacts to what concerns
 * the window and passes events on to PassOnInput until a quit comes. FollowDisplay runs at the
 * start and after a change of size or display, so that Screen matches the real window.
 */
#include "engine/graphics/window.h"

#include <SDL.h>

#include "engine/engine.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/window_input.h"

namespace engine {
namespace {

void FollowDisplay(SDL_Window* window) {
    Screen& screen = Screen::Get();
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    screen.FollowDisplay(width, height);

    const int display = SDL_GetWindowDisplayIndex(window);
    // Without a known value, screen.dpi keeps the one it had.
    if (float dpi = 0; SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr) == 0 && dpi > 0) screen.dpi = dpi;
    static const std::map<SDL_DisplayOrientation, ScreenOrientation> KNOWN = {
        {SDL_ORIENTATION_LANDSCAPE, ScreenOrientation::LandscapeLeft},
        {SDL_ORIENTATION_LANDSCAPE_FLIPPED, ScreenOrientation::LandscapeRight},
        {SDL_ORIENTATION_PORTRAIT, ScreenOrientation::Portrait},
        {SDL_ORIENTATION_PORTRAIT_FLIPPED, ScreenOrientation::PortraitUpsideDown}};
    const auto known = KNOWN.find(SDL_GetDisplayOrientation(display));
    // SDL may not know the orientation. Then the window's shape decides: 600 x 800 counts as
    // Portrait, a square as LandscapeLeft.
    screen.orientation = known != KNOWN.end() ? known->second
                         : width < height     ? ScreenOrientation::Portrait
                                              : ScreenOrientation::LandscapeLeft;
}

class Window final : public GlContext {
public:
    explicit Window(const std::string& title) {
        SDL_SetMainReady();
        // Else the system leaves it to the client to show the syllables of an unfinished Chinese word.
        SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
        // Without a graphics card, GLX shows a picture many times faster than EGL. But not every display has it.
        if (!Open(title)) {
            // Open starts the video subsystem itself, so it is shut down first and the second try
            // begins afresh with the hint set.
            SDL_QuitSubSystem(SDL_INIT_VIDEO);
            SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
            Check(Open(title));
        }
        SDL_GL_SetSwapInterval(1);
        FollowDisplay(window_);
    }
    ~Window() override {
        SDL_GL_DeleteContext(context_);
        SDL_DestroyWindow(window_);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    std::optional<std::pair<int, int>> WindowSize() const override {
        std::pair<int, int> size;
        // Counts pixels, while SDL_GetWindowSize uses the system's window units; the two can
        // differ on displays of high density.
        SDL_GL_GetDrawableSize(window_, &size.first, &size.second);
        return size;
    }
    void Show() override { SDL_GL_SwapWindow(window_); }

private:
    bool Open(const std::string& title) {
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        // Without a display, the library falls back to a driver that shows nothing.
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        // If the environment names a driver, one that shows nothing is accepted.
        if ((driver == "offscreen" || driver == "dummy") && !std::getenv("SDL_VIDEODRIVER"))
            throw std::runtime_error("There is no display to open a window on");
        // SDL uses these attributes when it creates the window and the context, so they have to be
        // set before.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        const Screen& screen = Screen::Get();
        window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, screen.width,
                                   screen.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
        context_ = window_ ? SDL_GL_CreateContext(window_) : nullptr;
        return context_;
    }

    static void Check(bool good) {
        // SDL_GetError tells the last error, so Check has to follow the failed call directly.
        if (!good) throw std::runtime_error(std::string("The window can't be opened: ") + SDL_GetError());
    }

    SDL_Window* window_ = nullptr;
    SDL_GLContext context_ = nullptr;
};

}  // namespace

std::unique_ptr<GlContext> OpenWindow(const std::string& title) {
    return std::make_unique<Window>(title);
}

static void Handle(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
        case SDL_WINDOWEVENT_DISPLAY_CHANGED:
            return FollowDisplay(SDL_GL_GetCurrentWindow());
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            return Current().SetPaused(true);
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
            return Current().SetPaused(false);
        default:
            return;
    }
}

bool HandleWindowEvents() {
    constexpr int PAUSE = 100;  // longest wait in milliseconds, since the main loop also has to notice a signal to end
    SDL_Event event;
    // While paused, the first event is waited for, up to 100 ms, so that a hidden window doesn't
    // keep a processor busy. The others are taken without waiting.
    int isThere = Current().IsPaused() ? SDL_WaitEventTimeout(&event, PAUSE) : SDL_PollEvent(&event);
    for (; isThere; isThere = SDL_PollEvent(&event)) {
        // Ends at once: later events and the cursor are left as they are.
        if (event.type == SDL_QUIT) return false;
        if (event.type == SDL_DISPLAYEVENT) FollowDisplay(SDL_GL_GetCurrentWindow());
        if (event.type == SDL_WINDOWEVENT) Handle(event.window);
        if (event.type == SDL_APP_DIDENTERBACKGROUND) Current().SetPaused(true);
        if (event.type == SDL_APP_DIDENTERFOREGROUND) Current().SetPaused(false);
        PassOnInput(event);
    }
    ShowCursorAsWanted();
    if ((SDL_IsScreenSaverEnabled() == SDL_TRUE) != Screen::Get().mayDim)
        Screen::Get().mayDim ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
    return true;
}

}  // namespace engine
