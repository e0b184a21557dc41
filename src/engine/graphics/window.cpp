#include "engine/graphics/window.h"

#include <SDL.h>

#include "engine/graphics/screen.h"
#include "engine/graphics/window_input.h"

namespace engine {
namespace {

class Window final : public GlContext {
public:
    explicit Window(const std::string& title) {
        SDL_SetMainReady();
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        const Screen& screen = Screen::Get();
        window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, screen.width,
                                   screen.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
        Check(window_);
        context_ = SDL_GL_CreateContext(window_);
        Check(context_);
        SDL_GL_SetSwapInterval(1);
    }
    ~Window() override {
        SDL_GL_DeleteContext(context_);
        SDL_DestroyWindow(window_);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    std::optional<std::pair<int, int>> WindowSize() const override {
        std::pair<int, int> size;
        SDL_GL_GetDrawableSize(window_, &size.first, &size.second);
        return size;
    }
    void Show() override { SDL_GL_SwapWindow(window_); }

private:
    static void Check(bool good) {
        if (!good) throw std::runtime_error(std::string("The window can't be opened: ") + SDL_GetError());
    }

    SDL_Window* window_ = nullptr;
    SDL_GLContext context_ = nullptr;
};

}  // namespace

std::unique_ptr<GlContext> OpenWindow(const std::string& title) {
    return std::make_unique<Window>(title);
}

bool HandleWindowEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT) return false;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            Screen::Get().SetResolution(event.window.data1, event.window.data2);
        PassOnInput(event);
    }
    ShowCursorAsWanted();
    return true;
}

}  // namespace engine
