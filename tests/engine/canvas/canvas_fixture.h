// Fixture with a canvas of 200 by 200 units, and functions that press, drag and type as a player does.
#pragma once

#include <gmock/gmock.h>

#include <fstream>

#include "engine/canvas/event_system.h"
#include "engine/canvas/text.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {

// The screen is as large as the canvas, so units and pixels are the same. The step in the
// constructor lays the canvas out before a test adds to it.
class CanvasFixture : public testing::Test {
protected:
    CanvasFixture() {
        Screen::Get().SetResolution(200, 200);
        canvas.GetObject().Add<GraphicRaycaster>();
        engine.Step(0.1);
    }

    // Makes an image; `place` counts from the lower left corner of the screen.
    SpriteImage& Area(const char* name, Transform& parent, const base::Rect& place) {
        auto& image = SceneObject::Create(name, &parent).Add<SpriteImage>();
        image.GetRectTransform().SetSizeDelta(place.Size());
        image.GetRectTransform().SetPosition({place.Center(), 0});
        return image;
    }
    template <class T>
    T& Make(const char* name, const base::Rect& place) {
        // The image gives the control an area that the raycaster can hit.
        return Area(name, root, place).GetObject().Add<T>();
    }
    static Font& LoadFont() {
        std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
        return Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
    }

    void Press(const base::Vector2& position) {
        // Without this step the press would directly follow the last release. Tests of double taps
        // bring that about by calling Input::Press themselves.
        engine.Step(0.1);
        Input::MovePointer(position);
        Input::Press(Input::POINTER);
        engine.Step(0.1);
    }
    void MoveTo(const base::Vector2& position) {
        Input::MovePointer(position);
        engine.Step(0.1);
    }
    void Release() {
        Input::Release(Input::POINTER);
        engine.Step(0.1);
    }
    void Click(const base::Vector2& position) {
        Press(position);
        Release();
    }
    void Strike(const char* key) {
        // Press and release are in different frames, so the key is seen down once and is up again
        // for the next one.
        Input::Press(key);
        engine.Step(0.1);
        Input::Release(key);
        engine.Step(0.1);
    }

    // Comes first, since the canvas below is created in this engine's scene and `root` is taken
    // from the canvas.
    TestEngine engine;
    Canvas& canvas = SceneObject::Create("Canvas").Add<Canvas>();
    Transform& root = canvas.GetTransform();
};

}  // namespace engine
