// Recognises figures that the player draws in one stroke: lines joined by equal corners that all turn the same way.
#pragma once

#include <list>

#include "base/callback.h"
#include "base/maths.h"
#include "engine/engine.h"
#include "framework/module.h"

class SignGesture {
public:
    using OnRecognition = base::Callback<void(bool clockwise)>;

    // The figure consists of `lineCount` lines, with corners of `cornerAngle` degrees: a square drawn twice has 8 lines
    // and corners of 90 degrees.
    SignGesture(int lineCount, float cornerAngle, OnRecognition callback);
    void Update();

private:
    void Follow(const base::Vector2& position);
    void TurnCorner(const base::Vector2& direction);

    int cornerCount_;
    float turnAngle_;       // from one line to the next
    float toleratedAngle_;  // how much a corner may deviate from turnAngle_
    float shortestStep_;    // in pixels
    OnRecognition callback_;

    struct Stroke {
        std::optional<base::Vector2> position;
        base::Vector2 direction{0, 0};  // of the last step
        base::Vector2 line{0, 0};       // of the line that is being drawn
        float sense = 0;                // of the first corner that shows one; above 0 is clockwise
        int corners = 0;
        bool isTurning = false;
        bool hasFailed = false;
    } stroke_;
};

class SignGestureManager final : public Framework::IModule {
public:
    static SignGestureManager& Instance() { return engine::Current().Service<SignGestureManager>(); }

    SignGesture& Add(int lineCount, float cornerAngle, SignGesture::OnRecognition callback);
    void Remove(const SignGesture& gesture);

    void Fini() override { gestures_.clear(); }
    void Update() override;

private:
    std::list<std::shared_ptr<SignGesture>> gestures_;
};
