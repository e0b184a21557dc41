// Draws the sample's fireball, from the hand that throws it to the unit that it hits, and looks for fire in the
// pictures.
#include "config/xml_records.h"
#include "engine/files.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "tests/battle/gfx_fixture.h"

namespace Client::GFXProcessor {
namespace {

// Renders the sample's own models and effects without a window. The test judges an effect by how
// many fire-coloured pixels it adds to a third of the picture, compared with a picture taken
// before it began.
class Pictures : public GFXTest {
protected:
    Pictures() {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        engine::Screen::Get().SetResolution(480, 270);
        engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
        AddTable<GFXCastTemplate>(ConfigDataManager::Instance().GFXCastTemplates);
        AddTable<GFXActionTemplate>(ConfigDataManager::Instance().GFXActionTemplates);

        auto& eye = engine::SceneObject::Create("Main Camera");
        eye.SetTag("MainCamera");
        // The camera stands in front of the units, which are placed at z = 0. So x = -2.5 appears
        // on the left of the picture and x = 2.5 on the right.
        eye.GetTransform().SetPosition({0, 1.6f, -5});
        auto& camera = eye.Add<engine::Camera>();
        camera.clearFlags = engine::ClearFlags::SolidColor;
        // The background is dark, with a red of about 13 out of 255, far from the 200 that Fire
        // asks for.
        camera.backgroundColor = {0.05f, 0.06f, 0.12f, 1};
        auto& sun = engine::SceneObject::Create("Sun");
        sun.GetTransform().SetEuler({40, 30, 0});
        sun.Add<engine::Light>();
    }
    template <class Record>
    static void AddTable(AnyTable& table) {
        // The record's schema gives both the name of the file and the way to read it, so a new
        // table needs only its type here.
        const std::string name(Record::SCHEMA.name);
        const std::string xml = engine::Files::Read("sample/versions/101001/Config/" + name + ".xml");
        for (auto& record : ReadXmlTable({reinterpret_cast<const uint8_t*>(xml.data()), xml.size()}, Record::SCHEMA))
            table.Add(SharedCast<Template>(record));
    }
    std::shared_ptr<Battle::Unit::Unit> Place(const std::string& model, const Vector3& place, float turn) {
        auto unit = std::make_shared<Battle::Unit::Unit>();
        unit->SetPosition(place);
        unit->SetEulerAngle(turn);
        unit->LoadModel(model, nullptr);
        // Returns only when the model is there, as the effects start from and end at parts of it.
        Await([&] {
            ResourceAgent::Instance().Update();
            return unit->Model() != nullptr;
        });
        return unit;
    }
    // The number of fire-coloured pixels in the left, middle and right third of the picture.
    std::array<int, 3> Fire(const char* name) {
        const engine::Image picture = engine::Graphics::ReadPixels();
        // If PICTURES names a folder, the picture is also saved there, for example as 2_cast.png.
        // The counts are the same either way.
        if (const char* folder = std::getenv("PICTURES")) {
            const auto png = EncodePng(picture);
            engine::Files::Write(std::string(folder) + "/" + name + ".png", std::string(png.begin(), png.end()));
        }
        std::array<int, 3> fire{};
        // Fire is strong in red, weak in blue and has some green: (255, 160, 40) counts, but white
        // has too much blue and pure red no green. With a width of 480, x = 159 falls into third
        // 0, x = 160 into third 1 and x = 479 into third 2.
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x)
                if (const Color32 pixel = picture.At(x, y); pixel.r > 200 && pixel.b < 140 && pixel.g > 60)
                    ++fire[size_t(x * 3 / picture.width)];
        return fire;
    }
};

TEST_F(Pictures, AFireballFliesFromHandToHand) {
    auto thrower = Place("models/hero", {-2.5f, 0, 0}, 90), target = Place("models/soldier_blue", {2.5f, 0, 0}, 270);
    // With the effects in their pools, loading can't delay them, and the pictures below show the
    // moments they are meant to show.
    for (const char* effect : {"effects/glow", "effects/fireball", "effects/burst"}) Preload(effect);
    Run(0.1f);
    const auto before = Fire("1_before");
    GFXAction::GFXActionManager::Instance().CreateGFXAction(1, thrower, {.Receivers = {{target}}})->Play();
    // The pictures are taken 0.6, 0.9, 1.4 and 5.4 seconds after Play. A change of the effect's
    // times in the sample's tables has to be followed here.
    Run(0.6f);
    const auto cast = Fire("2_cast");
    Run(0.3f);
    const auto flight = Fire("3_flight");
    Run(0.5f);
    const auto hit = Fire("4_hit");
    Run(4);
    const auto after = Fire("5_after");
    EXPECT_GT(cast[0], before[0] + 50);
    EXPECT_GT(flight[1], before[1] + 50);
    EXPECT_GT(hit[2], before[2] + 100);
    // The counts may differ by 20 either way, which is well below the 50 that an effect has to
    // add.
    for (size_t i = 0; i < 3; ++i) EXPECT_NEAR(after[i], before[i], 20);
}

}  // namespace
}  // namespace Client::GFXProcessor
