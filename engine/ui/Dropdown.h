#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// Shows one of several options, and a list of all when it is clicked.
class Dropdown : public Selectable, public IPointerClick, public ISubmit
{
public:
    struct Option
    {
        std::string Text;
        Ref<Sprite> Picture;
    };

    /// The list, switched off. Below it is one `Toggle`, which is copied for each option; a layout group is to place
    /// the copies. Where the list would leave the screen, it opens to the other side.
    Ref<SceneObject> Template;
    /// Where the chosen option is shown, and where each one is below the template.
    Ref<Label> Caption, ItemText;
    Ref<Image> CaptionImage, ItemImage;
    Event<int32_t> OnChanged;

    const std::vector<Option> &Options() const { return mOptions; }
    void SetOptions(std::vector<Option> aOptions);
    void AddOption(const std::string &aText, Sprite *aPicture);
    void ClearOptions() { SetOptions({}); }

    /// From 0.
    int32_t Value() const { return mValue; }
    void SetValue(int32_t aValue);
    /// Without telling.
    void ShowValue(int32_t aValue);

    void Open();
    void Close();
    bool IsOpen() const { return bool(mList); }

    void OnPointerClick(PointerEvent &aEvent) override;
    void OnSubmit() override { Open(); }
    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual SceneObject *CreateList(SceneObject &aTemplate);
    /// Takes the clicks beside the list, and closes it.
    virtual SceneObject *CreateBlocker(Canvas &aOutermost);

private:
    void Choose(int32_t aValue);

    std::vector<Option> mOptions;
    int32_t mValue = 0;
    Ref<SceneObject> mList, mBlocker;
};
}
