/*
 * Checks two parts of the start screen: the strips that cover what a notch takes from the display,
 * and the display of network and battery. The tests build the few objects that the components
 * refer to, assign them by hand, change the simulated device and step the engine, after which the
 * components must have adapted.
 */
#include "ui/startup/update_screen.h"

#include "bridges/java_bridge.h"
#include "engine/canvas/canvas.h"
#include "engine/device.h"
#include "engine/scene.h"
#include "engine/test_host.h"

namespace {

using engine::RectTransform, engine::SceneObject;

// Makes an object with a RectTransform. The object is declared first because the rect is added to
// it.
struct Element {
    explicit Element(const char* name, engine::Transform* parent)
        : object(SceneObject::Create(name, parent)), rect(object.Add<RectTransform>()) {}
    SceneObject& object;
    RectTransform& rect;
};

class UpdateScreenTest : public testing::Test {
protected:
    // Declared before the root, since objects can be created only while the engine exists.
    engine::TestEngine engine;
    engine::Transform* root = &SceneObject::Create("Screen").Add<engine::Canvas>().GetTransform();
};

TEST_F(UpdateScreenTest, CoversWhatNotchesTake) {
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    engine::Screen& device = engine::Screen::Get();
    device.SetResolution(1000, 600);
    Element center("Center", root), top("Top", root), bottom("Bottom", root), left("Left", root), right("Right", root);
    // Stretched over the whole canvas, so its offsets are the margins that it leaves free on each
    // side.
    center.rect.SetAnchorMin({0, 0});
    center.rect.SetAnchorMax({1, 1});

    XUIUpdate& screen = SceneObject::Create("XUIRoot").Add<XUIUpdate>();
    EXPECT_EQ(XUIUpdate::Instance(), &screen);
    screen._rectTransformCenter = &center.rect;
    screen._ObjectTop = &top.object, screen._rectTransformTop = &top.rect;
    screen._ObjectBottom = &bottom.object, screen._rectTransformBottom = &bottom.rect;
    screen._ObjectLeft = &left.object, screen._rectTransformLeft = &left.rect;
    screen._ObjectRight = &right.object, screen._rectTransformRight = &right.rect;

    // Makes a unit of the canvas two pixels wide.
    root->GetObject().Add<engine::CanvasScaler>().referenceResolution = {500, 300};
    engine.Step(0.1);
    // Without a notch no strip is needed and the centre fills the screen.
    for (Element* strip : {&top, &bottom, &left, &right}) EXPECT_FALSE(strip->object.IsActive());
    EXPECT_EQ(center.rect.OffsetMin(), base::Vector2(0, 0));

    // The resolution is the same as before; only the device was rotated.
    java->answers = {{"IsNotchDevice", true}, {"CallGetSafeArea", {{80, 0, 900, 570}}}};
    // The safe area starts at x = 80 and is 900 by 570 of 1000 by 600 pixels. That leaves 80 on
    // the left, 1000 - 80 - 900 = 20 on the right and 600 - 570 = 30 at the bottom, which are 40,
    // 10 and 15 units of the canvas. Nothing is lost at the top, so that strip stays hidden.
    device.orientation = engine::ScreenOrientation::LandscapeRight;
    engine.Step(0.1);
    EXPECT_FALSE(top.object.IsActive());
    EXPECT_EQ(bottom.rect.Size().y, 15);
    EXPECT_EQ(left.rect.Size().x, 40);
    EXPECT_EQ(right.rect.Size().x, 10);
    EXPECT_EQ(center.rect.OffsetMin(), base::Vector2(40, 15));
    // Offsets at the upper right count inwards as negative numbers.
    EXPECT_EQ(center.rect.OffsetMax(), base::Vector2(-10, 0));
}

TEST_F(UpdateScreenTest, TheBatteryIsShownAsFarAsItIsKnown) {
    Element level("Level", root), gauge("Gauge", root), fill("Fill", root), wifi("Wifi", root), mobile("Mobile", root);
    XUIRootTop& top = SceneObject::Create("Top").Add<XUIRootTop>();
    top._objectWifiNetwork = &wifi.object;
    top._objectMobileNetwork = &mobile.object;
    top._batteryLevel = &level.object.Add<engine::Text>();
    top._batterySlider = &gauge.object.Add<engine::Slider>();
    top._batteryFill = &fill.object.Add<engine::SpriteImage>();

    engine::Device& device = engine::Device::Get();
    device.reachability = engine::Reachability::Carrier;
    engine.Step(0.1);
    // No battery level has been set yet, so text and gauge are hidden rather than showing a
    // made-up value.
    EXPECT_FALSE(level.object.IsActive() || gauge.object.IsActive() || wifi.object.IsActive());
    EXPECT_TRUE(mobile.object.IsActive());

    struct Case {
        float level;
        const char* text;
        float value;
        base::Color color;
    };
    // The text tells the true level, but the gauge doesn't sink below 0.1, so 5% is drawn as 0.1.
    // At 20% the gauge shows the level itself and has the color for a sufficient charge.
    for (auto& [charge, text, value, color] :
         {Case{0.05f, "5%", 0.1f, top._batteryLow}, {0.2f, "20%", 0.2f, top._batterySufficient}}) {
        device.batteryLevel = charge;
        engine.Step(0.1);
        EXPECT_TRUE(level.object.IsActive());
        EXPECT_EQ(top._batteryLevel->GetText(), text);
        EXPECT_EQ(top._batterySlider->Value(), value);
        EXPECT_EQ(top._batteryFill->GetColor(), color);
    }
}

}  // namespace
