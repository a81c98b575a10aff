#pragma once

#include "client/ui/text/HrefClickEvent.h"
#include "client/ui/text/InlineLabel.h"
#include "client/ui/text/SpriteInfo.h"
#include "engine/scene/IReused.h"

/// A text with emoji, which may move, and links. It takes what `SpriteInfoManager` makes of players' texts, and this:
///
///   hi <a=user_7>Ann</a>   shows "hi [Ann]", and a click on that tells "user_7" and "Ann"
class SpriteText : public InlineLabel, public Engine::IReused
{
public:
    const std::string &Text() const override { return mText; }
    void SetText(const std::string &aText) override;
    /// Looks at text and emoji anew, as those may have changed.
    void SetVerticesDirty();
    /// Moves on the emoji whose time has come. It happens by itself while they are seen.
    void Update();

    /// For scripts to remember: the size that they ask `SpriteInfoManager` for.
    int32_t imageSize = 0;
    /// Emoji stand so much higher.
    int32_t imageOffsetY = 0;

    /// Tells what is clicked.
    const std::shared_ptr<HrefClickEvent> &LinkEvent() const { return mLinkEvent; }
    void SetHrefClickEvent(std::shared_ptr<HrefClickEvent> aEvent) { mLinkEvent = std::move(aEvent); }
    /// In place of all others; none is none.
    void RegisterHrefEvent(const HrefClickEvent::Action &aAction) { HrefClickEvent::Register(mLinkEvent, aAction); }
    void ForgetListeners() override { HrefClickEvent::Forget(mLinkEvent); }
    void OnPointerClick(Engine::PointerEvent &aEvent) override;
    void OnEnable() override;

    static Engine::Sprite *GetSpriteByName(const std::string &aName);
    /// Links become what they show.
    static std::string GetTextNoHref(const std::string &aText);
    /// Without tags for colours and styles, and without line breaks.
    static std::string ReplaceRichText(const std::string &aText);
    /// Spaces at which no line ends.
    static std::string ReplaceSpaceKey(const std::string &aText);
    /// Breaks the text of a label before the first character that is beyond that width.
    static void TextLineFeed(Engine::Label *aLabel, float aWidth);

protected:
    float Lift() const override { return float(imageOffsetY); }

private:
    struct Link : Span
    {
        std::string Key, Value;
    };
    /// A picture that changes.
    struct Moving
    {
        size_t Picture;
        std::shared_ptr<SpriteInfo> Info;
        int32_t Frame = 1;
        double Since = 0;
    };

    std::string WriteLinks();
    std::vector<Picture> FindEmoji(const std::string &aText);
    Engine::Routine Move();

    std::string mText;
    std::vector<Link> mLinks;
    std::vector<Moving> mMoving;
    int64_t mMove = 0;
    std::shared_ptr<HrefClickEvent> mLinkEvent = std::make_shared<HrefClickEvent>();
};
