#include "ui/audio.h"

namespace XUI {

bool XUIAudio::CheckSound() const {
    return std::all_of(audioList.begin(), audioList.end(), [](auto& data) { return data.IsValid(); });
}

DESCRIBE(XUIAudioType, "XUI.XUIAudioType") {
    type.value("Invalid", XUIAudioType::Invalid).value("ButtonClick", XUIAudioType::ButtonClick);
    type.value("ToggleClick", XUIAudioType::ToggleClick).value("DropChanged", XUIAudioType::DropChanged);
}

DESCRIBE(XUIAudioData, "XUI.XUIAudioData") {
    type.field("Name", &XUIAudioData::Name).field("type", &XUIAudioData::type).field("clip", &XUIAudioData::clip);
    type.property("IsValid", &XUIAudioData::IsValid);
}

DESCRIBE(XUIAudio, "XUI.XUIAudio") {
    type.base<engine::Component>();
    type.field("audioList", &XUIAudio::audioList).method("CheckSound", &XUIAudio::CheckSound);
}

}  // namespace XUI
