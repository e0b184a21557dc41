#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/text.h"

namespace engine {

// Shows one of several options, and the list of them when it is clicked.
class Dropdown : public Selectable, public PointerClickHandler {
public:
    struct Option {
        std::string text;
        base::Ref<Sprite> image;
    };

    base::Event<int> onValueChanged;
    // An inactive template of the list. The first toggle in it is copied for each option; the toggle's parent holds the
    // copies and is made as high as they need.
    base::Ref<RectTransform> list;
    base::Ref<Text> captionText;
    base::Ref<SpriteImage> captionImage;
    base::Ref<Text> itemText;  // the label in the toggle that is copied
    base::Ref<SpriteImage> itemImage;

    const std::vector<Option>& Options() const { return options_; }
    void SetOptions(std::vector<Option> options);
    void AddOptions(const std::vector<std::string>& texts);
    void ClearOptions() { SetOptions({}); }
    int Value() const { return value_; }  // index of the chosen option; 0 when there are none
    void SetValue(int value);
    void RefreshShownValue();

    void Show();
    void Hide();
    bool IsShown() const { return bool(shown_); }

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void AddItems(SceneObject& shown);

    std::vector<Option> options_;
    int value_ = 0;
    base::Ref<SceneObject> shown_;
    base::Ref<SceneObject> curtain_;  // invisible, behind the list: a click beside the list closes it
};

}  // namespace engine
