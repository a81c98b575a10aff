#pragma once

#include "client/ui/widgets/Orientation.h"
#include "engine/ui/Label.h"
#include "engine/ui/MeshEffect.h"

namespace Quillmark::UI
{
/// Runs a label that is too long for its rect through it, from the start to the end: to the left, or up. It waits at
/// both, and begins again. A text that fits is left alone.
class ScrollText : public Engine::MeshEffect
{
public:
    /// In units a second.
    static constexpr float MOVE_SPEED = 15;
    /// A text that is longer by so many units still counts as one that fits.
    static constexpr float MOVE_THRESHOULD = 5;
    /// Seconds that it waits.
    float START_DELAY = 1, FINISH_DELAY = 1;
    /// The label while it runs, and how its text lies in the rect otherwise, which copies give back too.
    Engine::Ref<Engine::Label> mLabel;
    Engine::ETextAnchor mAnchor{};

    UI::Orientation Orientation() const { return mOrientation; }
    void SetOrientation(UI::Orientation aOrientation);
    /// How much of the way is done, from 0 to 1.
    float value() const { return mValue; }
    void SetValue(float aValue);

    // The engine tells of texts and rects that have changed, before they are drawn.
    bool IsArranging() const override { return true; }
    void Arrange(int32_t aAxis) override;
    void OnResized() override { MarkLayout(); }
    void OnEnable() override;
    void OnDisable() override;
    void Change(Engine::UIMesh &aMesh, bool aHasDistances) override;

private:
    /// By how much the text is longer than its rect.
    float Overflow(Engine::Label &aLabel) const;
    void Begin(Engine::Label &aLabel);
    void End();
    Engine::Routine Run();

    UI::Orientation mOrientation = UI::Orientation::Horizontal;
    float mValue = 0, mLength = 0;
    int64_t mRun = 0;  // the routine, while the text is too long
    std::string mText; // the label's, when it began to run
};
}
