#include "utils/sign_gesture.h"

#include "engine/graphics/screen.h"
#include "engine/input.h"

using namespace base;

constexpr float STRAIGHT = 20;           // largest angle between two successive pointer movements in a line, in degrees
constexpr float TOLERATED_TURN = 0.32f;  // how much a corner may deviate from turnAngle_, as a fraction of it
constexpr float SHORTEST_STEP = 0.02f;   // as a fraction of the screen's smaller side

SignGesture::SignGesture(int lineCount, float cornerAngle, OnRecognition callback)
    : cornerCount_(lineCount - 1),
      turnAngle_(180 - cornerAngle),
      toleratedAngle_(turnAngle_ * TOLERATED_TURN),
      shortestStep_(float(std::min(engine::Screen::Get().width, engine::Screen::Get().height)) * SHORTEST_STEP),
      callback_(std::move(callback)) {}

void SignGesture::Update() {
    using engine::Input::POINTER;
    if (engine::Input::IsDown(POINTER) && !stroke_.hasFailed) Follow(engine::Input::PointerPosition());
    if (!engine::Input::WentUp(POINTER)) return;
    const Stroke drawn = std::exchange(stroke_, {});
    if (drawn.corners == cornerCount_) callback_(drawn.sense > 0);
}

void SignGesture::Follow(const Vector2& position) {
    if (!stroke_.position) stroke_.position = position;
    const Vector2 step = position - *stroke_.position;
    if (length(step) <= shortestStep_) return;
    const Vector2 direction = Normalized(step);
    if (stroke_.direction != Vector2()) {
        if (Angle(direction, stroke_.direction) > STRAIGHT) {
            stroke_.isTurning = true;
        } else {
            if (std::exchange(stroke_.isTurning, false)) TurnCorner(direction);
            stroke_.line = Normalized(stroke_.line + direction);
        }
    }
    stroke_.position = position;
    stroke_.direction = direction;
}

void SignGesture::TurnCorner(const Vector2& direction) {
    const Vector2 before = std::exchange(stroke_.line, direction);
    // If the first line was only one step long, its direction is unknown. Its corner then counts as 90 degrees, and the
    // next corner decides whether the figure is drawn clockwise.
    const float turn = before == Vector2() ? 90 : Angle(direction, before);
    if (std::abs(turnAngle_ - turn) > toleratedAngle_) {
        stroke_.corners = 0;
        stroke_.hasFailed = true;
        return;
    }
    const float sense = direction.x * before.y - direction.y * before.x;
    if (stroke_.sense == 0 || sense * stroke_.sense > 0) ++stroke_.corners;
    if (stroke_.sense == 0) stroke_.sense = sense;
}

SignGesture& SignGestureManager::Add(int lineCount, float cornerAngle, SignGesture::OnRecognition callback) {
    return *gestures_.emplace_back(std::make_shared<SignGesture>(lineCount, cornerAngle, std::move(callback)));
}

void SignGestureManager::Remove(const SignGesture& gesture) {
    gestures_.remove_if([&](auto& each) { return each.get() == &gesture; });
}

// Goes through a copy of the list, because a gesture's callback may remove gestures.
void SignGestureManager::Update() {
    for (const auto& gesture : std::list(gestures_)) gesture->Update();
}
