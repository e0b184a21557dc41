#include "ui/controls/small_graphics.h"

#include "base/text.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIPreviewText, "XUI.XUIPreviewText") {
    type.base<engine::Text>();
    type.stored("cacheText", &XUIPreviewText::CacheText, [](XUIPreviewText& self, const std::string& text) {
        // Cloning copies the text first, and a clone that has no size yet stores it in cacheText. The original's
        // cacheText is copied next; if it is empty, it must not clear the clone's.
        if (!text.empty()) self.SetCacheText(text);
    });
}
DESCRIBE(XUIRayCast, "XUI.XUIRayCast") {
    type.base<engine::Graphic>();
}
DESCRIBE(PolygonButton, "PolygonButton") {
    type.base<engine::Button>();
}
DESCRIBE(PolygonImage, "PolygonImage") {
    type.base<engine::SpriteImage>();
    MEMBERS(image);
}

bool XUIPreviewText::HasSize() const {
    const Vector2& size = GetRectTransform().Size();
    return size.x > 0 && size.y > 0;
}

void XUIPreviewText::SetText(std::string text) {
    const bool hasSize = HasSize();
    cacheText_ = hasSize ? "" : text;
    if (hasSize) Text::SetText(Shortened(text));
}

void XUIPreviewText::OnUpdate() {
    if (!cacheText_.empty() && HasSize()) SetText(std::exchange(cacheText_, {}));
}

std::string XUIPreviewText::Shortened(const std::string& text) const {
    const Vector2& room = GetRectTransform().Size();
    const Extent needs = Measure(text, room.x);
    if (needs.height <= room.y || needs.lines == 0) return text;
    const int fitting = int(room.y / (needs.height / float(needs.lines)));
    const int cut = int(Length16(text)) * fitting / needs.lines;
    return std::string(Sub16(text, 0, size_t(std::max(cut - 3, 0)))) + "...";
}

}  // namespace XUI
