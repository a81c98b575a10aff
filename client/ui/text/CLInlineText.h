#pragma once

#include "client/ui/text/InlineLabel.h"
#include "engine/scene/Event.h"

/// A line of a chat. What it is given has tags in square brackets:
///
///   [-5#Home:city_7]  a link that shows "[Home]" and tells a click with "city_7" and 5; ids go from -199999 to -1
///   [#anchor]         a picture, if one of the sprites has that name
///   [7#anchor:harbour] the same, and a click on it tells "harbour" and 7
///
/// Its text, read again, is what the engine makes of that.
class CLInlineText : public InlineLabel
{
public:
    void SetText(const std::string &aText) override;
    /// As it was given.
    const std::string &Input() const { return mInput; }

    /// Of the player or message that it belongs to: told by a click beside all links.
    int64_t UID = 0;
    /// The place that a picture takes, and its greatest size.
    Engine::Vector2 maxSize{};
    /// The place is as high as the letters instead.
    bool useFontHeight = false;
    /// Pictures stand so much higher; the first number is of no use.
    Engine::Vector2 unitOffset{};
    std::vector<Engine::Ref<Engine::Sprite>> sprites;
    /// Their places stay empty.
    bool NoImage = true;

    Engine::Event<std::string, int32_t> OnHrefClick;
    Engine::Event<int32_t> OnClick;
    /// In place of all others that were added while the game runs; none is none.
    void SetHrefClickAction(const Engine::Delegate<void(std::string, int32_t)> &aAction) { OnHrefClick.Set(aAction); }
    void SetClickAction(const Engine::Delegate<void(int32_t)> &aAction) { OnClick.Set(aAction); }

    /// Of all that is on its object.
    float GetPreferredWidth() const;
    float GetPreferredHeight() const;
    float CalculateLineHeight() const { return PreferredHeight(); }

    void OnPointerClick(Engine::PointerEvent &aEvent) override;
    void OnEnable() override;
    void OnStart() override;

protected:
    void Draw(const Engine::TextLayout &aLayout, Engine::UIMesh &aMesh) override;
    float Lift() const override { return unitOffset.y; }
    float Largest() const override;
    bool CanUse(const Engine::Image &aImage) const override { return aImage.Name() == IMAGE_NAME; }

private:
    struct Link : Span
    {
        int32_t Id = 0;
        std::string Value;
    };

    void Rewrite();
    static void Underline(const Link &aLink, const Engine::TextLayout &aLayout, const Engine::TextLayout &aLine,
                          Engine::UIMesh &aMesh);

    std::string mInput;
    std::vector<Link> mLinks, mClickable; // the latter are pictures
};
