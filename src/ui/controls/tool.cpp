/*
 * Offers scripts random numbers, text functions that count in UTF-16 units, and a gray look for
 * images. Apart from the random generator, which is a service of the current engine, the functions
 * keep no state of their own. Both ways to gray out images end in one helper that exchanges the
 * material.
 */
#include "ui/controls/tool.h"

#include "base/random.h"
#include "base/text.h"
#include "engine/scene_object.h"
#include "ui/material_manager.h"

namespace XUI {

using namespace base;

DESCRIBE(XUITool, "XUI.XUITool") {
    MEMBERS(GetRandomNum, GetStringLength, SubString);
    type.function("SetGray", &XUITool::SetGray, false);
    type.function("SetGrayForImage", &XUITool::SetGrayForImage, false);
}

int XUITool::GetRandomNum(int min, int max) {
    if (min > max)
        throw std::invalid_argument("No number is between " + std::to_string(min) + " and " + std::to_string(max));
    // Separate from the engine's shared generator, so that scripts don't influence the numbers that others get.
    struct Generator {
        // Seeded from the clock, so that the numbers differ between runs.
        explicit Generator(engine::Engine& engine) : random(uint64_t(engine.GetHost().UtcTicks())) {}
        Random random;
    };
    return engine::Current().Service<Generator>().random.Int(min, max);
}

int XUITool::GetStringLength(std::string_view text) {
    // A character outside the basic plane, such as an emoji, counts as two.
    return int(Length16(text));
}

std::string XUITool::SubString(std::string_view text, int startIndex, int subNum) {
    // Comes before the checks, so an empty text accepts any position.
    if (text.empty()) return {};
    // The position just behind the end is valid: for "hello", 3 with 10 units gives "lo", 5 gives
    // an empty text, and 6 throws.
    if (startIndex < 0 || startIndex > GetStringLength(text) || subNum < 0)
        throw std::invalid_argument("The text has no part from " + std::to_string(startIndex) + " on with " +
                                    std::to_string(subNum) + " units");
    return std::string(Sub16(text, size_t(startIndex), size_t(subNum)));
}

static void SetGray(engine::SpriteImage& image, bool isGray, bool isOpaque) {
    const XUIMaterialManager& materials = XUIMaterialManager::Instance();
    const Ref<engine::Material> gray = isOpaque ? materials.MaterialGrayOpaque() : materials.MaterialGray();
    // Resetting assigns no material; the one from before the graying isn't remembered.
    image.SetMaterial(isGray ? gray : nullptr);
}

void XUITool::SetGray(engine::SceneObject* object, bool isGray, bool isOpaque) {
    if (!object) return;
    for (engine::SpriteImage* image : object->GetAllBelow<engine::SpriteImage>(false))
        if (image->GetSprite()) XUI::SetGray(*image, isGray, isOpaque);
}

void XUITool::SetGrayForImage(const std::shared_ptr<XUIImage>& image, bool isGray, bool isOpaque) {
    // Both the wrapper and the image inside it may be absent.
    if (image && image->Get()) XUI::SetGray(*image->Get(), isGray, isOpaque);
}

}  // namespace XUI
