// The cost of preparing a frame of the whole client, compared with drawing one triangle for each object in that frame.
#include <GLES3/gl3.h>

#include "bench/ratio.h"
#include "engine/graphics/gl_context.h"
#include "tests/app/player.h"

namespace Client {
namespace {

// Draws one triangle for each transform, with a draw call of its own, as a plain program would.
class PlainLoop {
public:
    PlainLoop() {
        const GLuint program = glCreateProgram();
        for (auto [stage, text] : {std::pair(GL_VERTEX_SHADER,
                                             "#version 300 es\nuniform mat4 place; in vec4 corner;\n"
                                             "void main() { gl_Position = place * corner; }"),
                                   {GL_FRAGMENT_SHADER,
                                    "#version 300 es\nprecision highp float; out vec4 pixel;\n"
                                    "void main() { pixel = vec4(1.0); }"}}) {
            const GLuint shader = glCreateShader(GLenum(stage));
            glShaderSource(shader, 1, &text, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
        }
        glLinkProgram(program);
        // Neither compiling nor linking is checked on its own. Using a program that failed to link
        // raises a GL error, which the glGetError call at the end of the constructor finds.
        glUseProgram(program);
        place_ = glGetUniformLocation(program, "place");

        static constexpr float CORNERS[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
        GLuint buffer = 0, picture = 0, target = 0;
        glGenBuffers(1, &buffer);
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, sizeof CORNERS, CORNERS, GL_STATIC_DRAW);
        const auto corner = GLuint(glGetAttribLocation(program, "corner"));
        glEnableVertexAttribArray(corner);
        // The buffer holds three floats for each corner. OpenGL sets the fourth component of the
        // vec4 to 1, so that the translation in the matrix takes effect.
        glVertexAttribPointer(corner, 3, GL_FLOAT, false, 0, nullptr);
        glGenTextures(1, &picture);
        glBindTexture(GL_TEXTURE_2D, picture);
        // A small target keeps the work of filling pixels low, so that the draw calls weigh more
        // in the time.
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 16, 16);
        glGenFramebuffers(1, &target);
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
        glViewport(0, 0, 16, 16);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE || glGetError() != GL_NO_ERROR)
            throw std::runtime_error("The loop can't draw");
    }

    void Draw(const std::vector<base::Matrix4>& places) const {
        for (const base::Matrix4& place : places) {
            glUniformMatrix4fv(place_, 1, false, &place[0][0]);
            glDrawArrays(GL_TRIANGLES, 0, 3);
        }
        // Waits until the triangles are drawn. Without it, the time could leave out work that the
        // driver has only queued.
        glFinish();
    }

private:
    // This initializer runs before the constructor's body, whose GL calls need the context.
    std::unique_ptr<engine::GlContext> context_ = engine::MakeOffscreenContext();
    GLint place_;
};

// One command can draw several objects: its own matrix comes first, then those in others. Two
// commands with 0 and 3 others give 1 + 4 = 5 places, and so five triangles in PlainLoop.
std::vector<base::Matrix4> PlacesOfLastFrame() {
    std::vector<base::Matrix4> places;
    for (const auto& command : engine::Graphics::LastFrame())
        if (auto* draw = std::get_if<engine::DrawCommand>(&command)) {
            places.push_back(draw->matrix);
            places.insert(places.end(), draw->others.begin(), draw->others.end());
        }
    return places;
}

bench::Measurement Frame(bool isBattle) {
    auto player = std::make_shared<Player>();
    bool isThere = player->Await("XUIMainCity");
    if (isThere && isBattle)
        isThere = player->Press("ButtonBattles") && player->Await("XUIWindowBattles") && player->Press("Battle1") &&
                  player->Await("XUIMainFight");
    if (!isThere) throw std::runtime_error("The player doesn't get there");
    engine::QualitySettings::Get().shadows = engine::ShadowQuality::All;
    player->Wait(2);
    engine::Graphics::SetDevice(nullptr);  // drops the cached shadows of still objects, so that they are drawn again
    player->Frame();
    // Reads the frame just made, so this has to come before the engine steps again. The copy stays
    // fixed while the first lambda below goes on to build new frames.
    const auto places = PlacesOfLastFrame();
    auto loop = std::make_shared<PlainLoop>();
    // Capturing the player by value keeps it alive after this function returns. A step of 0
    // seconds adds no time, so that repeated runs measure the same scene.
    return {[=] { player->Engine().Step(0); },  // builds the frame's draw list, but draws nothing
            [=] { loop->Draw(places); }};
}

const bench::Ratio map("a frame of the map without its drawing, to a loop that draws as many things", 0.4,
                       [] { return Frame(false); });
const bench::Ratio battle("a frame of a battle without its drawing, to a loop that draws as many things", 1.3,
                          [] { return Frame(true); });

}  // namespace
}  // namespace Client
