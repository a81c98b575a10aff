/*
 * Connects sources of data with the widgets that show them: texts, red dots, images and the
 * colours of text effects. A source checks its place with FindFault and makes the matching
 * BoundWidget with Attach. From then on Fill asks for the data as a string and passes it to that
 * widget's Show, which interprets it by kind. Errors from either step are caught by Guard, so one
 * bad source doesn't stop the others.
 */
#include "client/ui/layers/BoundWidgets.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/layers/AssetDelayLoader.h"
#include "client/ui/layers/LoadedSprite.h"
#include "client/ui/text/QMRichText.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Trimmed.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Shadow.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Framework::UI
{
void BoundWidget::Fill(const IBindData &aData)
{
    if (!mWidget || aData.IsOver()) return;
    // Looks at the widget again, since it may have gone while the data was being asked for.
    const auto origin = [this] { return "the data of " + (mWidget ? mWidget->ToText() : ""); };
    std::string data;
    // The else belongs to the asking: only if that fails is the widget emptied, while an error in
    // Show leaves things as they are. A localized text without sources keeps what it showed
    // before.
    if (Guard(origin, [&] { data = Ask(aData); })) Guard(origin, [&] { Show(data); });
    else if (InputField *field = Field()) field->ShowText("");
    else if (!Sources.empty()) Guard(origin, [&] { Show(""); });
}

namespace
{
// "3" is above zero; "0", "-1" and whatever is no number are not.
bool IsAboveZero(std::string_view aNumber) { return ParseNumber<double>(aNumber).value_or(0) > 0; }

/// What such a text is written into, there; or none.
Component *FindTextWidget(ETextType aType, Component *aPlace)
{
    switch (aType)
    {
    case ETextType::TEXT:
    case ETextType::REDDOT: return BoundPlace::FindAt<Label>(aPlace);
    case ETextType::INPUT_FILED: return BoundPlace::FindAt<InputField>(aPlace);
    case ETextType::RICHTEXT: return BoundPlace::FindAt<QMRichText>(aPlace);
    }
    return nullptr;
}

/// A text or a red dot's number.
class BoundText : public BoundWidget
{
public:
    // The localization id counts only for EBindType::TEXT, so a red dot goes by its sources even
    // if its settings have one. The ids of the sources are put into a Lua table once, numbered
    // from 1, for use at each GetLocalized.
    BoundText(const TextSource &aSource, Component *aPlace, EBindType aType)
        : BoundWidget(FindTextWidget(aSource.TextType, aPlace), aType, aSource.SourceIdArr), mType(aSource.TextType),
          mTextId(aType == EBindType::TEXT ? aSource.LocalizationId : BindId())
    {
        if (!IsLocalized() || !aSource.HasSources) return;
        mSourceIds = LuaGlobalState::NewTable();
        for (size_t i = 0; i < Sources.size(); ++i) mSourceIds.Set(int32_t(i) + 1, Sources[i].Number);
    }

    void Show(const std::string &aText) override
    {
        // The casts below hold because FindTextWidget chose the widget by the same mType.
        Component *widget = mWidget.Get();
        if (!widget) return;
        switch (mType)
        {
        case ETextType::TEXT: return static_cast<Label *>(widget)->SetText(aText);
        case ETextType::INPUT_FILED: return static_cast<InputField *>(widget)->SetText(aText);
        case ETextType::RICHTEXT: return static_cast<QMRichText *>(widget)->SetText(aText);
        case ETextType::REDDOT:
            static_cast<Label *>(widget)->SetText(aText);
            // The empty text that Fill shows after a failure counts as not above zero, so it hides
            // the dot too.
            if (Transform *dot = widget->Transform().Parent()) dot->Owner().SetActive(IsAboveZero(aText));
        }
    }
    bool IsLocalized() const override { return mTextId > 0; }
    // Only for an input field fed by sources and not localized; Fill then empties it with ShowText
    // instead of Show.
    InputField *Field() const override
    {
        const bool isField = mType == ETextType::INPUT_FILED && !IsLocalized() && !Sources.empty();
        return isField ? static_cast<InputField *>(mWidget.Get()) : nullptr;
    }

protected:
    std::string Ask(const IBindData &aData) const override
    {
        if (IsLocalized()) return aData.GetLocalized(mTextId, mSourceIds);
        if (!Sources.empty()) return BoundWidget::Ask(aData);
        Log::Fatal("Invalid TextDataSourceInfo BindCompnent : " + mWidget->Name() + "!");
        return {};
    }

private:
    const ETextType mType;
    const int32_t mTextId;
    LuaTable mSourceIds; // of a localized text
};

class BoundImage : public BoundWidget
{
public:
    // An image is looked for at the place; for other kinds of asset the place itself serves as the
    // widget.
    BoundImage(const AssetSource &aSource, Component *aPlace)
        : BoundWidget(aSource.AssetType == EAssetType::IMAGE ? BoundPlace::FindAt<Image>(aPlace) : aPlace,
                      EBindType::IMAGE, {aSource.SourceId}),
          mType(aSource.AssetType), mHasNativeSize(aSource.SettingTag == SourceSettingTag::NATIVE_SIZE)
    {
    }

    /// Where the object can't be seen now, an `AssetDelayLoader` does it later.
    void Show(const std::string &aPath) override
    {
        // mCurrent has no value at first, so even an empty path gets through once. Later the same
        // path does nothing, which spares loading it again at each Fill.
        if (!mWidget || mCurrent == aPath) return;
        mCurrent = aPath;
        if (mType != EAssetType::IMAGE) return;
        // Merely a warning; the path is still passed on.
        if (!aPath.empty() && AssetMgr::Instance && !AssetMgr::Instance->AssetExist(aPath))
            Log::Warn("there is no \"" + aPath + "\" for " + mWidget->ToText());
        SceneObject &object = mWidget->Owner();
        auto *later = object.Get<AssetDelayLoader>();
        if (!object.IsActiveInScene())
        {
            if (!later)
            {
                later = object.Add<AssetDelayLoader>();
                later->Initialize(nullptr, EAssetType::IMAGE, mWidget.Get(), mHasNativeSize);
            }
            // A loader already there is used again, and its path overwritten: if "a" and then "b"
            // arrive while the object is hidden, only "b" is loaded when it appears.
            return later->SetAssetPath(aPath);
        }
        if (later)
        {
            // Both are needed so that no older path replaces the new sprite: the first stops a
            // load on its way, the second keeps the loader from starting one.
            later->SetCancleLoader(true);
            later->SetEnabled(false);
        }
        mSprite.Show(static_cast<Image &>(*mWidget), aPath, mHasNativeSize);
    }

private:
    const EAssetType mType;
    const bool mHasNativeSize;
    std::optional<std::string> mCurrent;
    LoadedSprite mSprite;
};

/// The colours of a text's shadow and outline.
struct TextEffect
{
    Color ShadowColor{0, 0, 0, 0}, OutlineColor{0, 0, 0, 0};
};

/// Of "Shadow,r,g,b,a,Outline,r,g,b,a" or a part of that. None if it is blank, or has something else for a number.
std::optional<TextEffect> ParseEffect(const std::string &aEffect)
{
    if (Trimmed(aEffect).empty()) return {};
    std::vector<std::string_view> parts;
    for (std::string_view rest = aEffect;;)
    {
        const size_t comma = rest.find(',');
        // When no comma is left, substr takes the whole rest, and the loop ends after this part.
        // Empty parts are kept, so the positions stay right.
        parts.push_back(rest.substr(0, comma));
        if (comma == rest.npos) break;
        rest.remove_prefix(comma + 1);
    }
    constexpr size_t GROUP = 5; // the name of a colour and its parts
    // A colour that isn't named stays fully transparent: "Shadow,1,0,0,1" gives a red shadow and
    // an outline that can't be seen.
    TextEffect effect;
    // Goes by whole groups of five: of 12 parts, those at 0 and 5 begin groups and the last two
    // are ignored. A group with another name is skipped, and names must match exactly, without
    // spaces.
    for (size_t at = 0; at + GROUP <= parts.size(); at += GROUP)
    {
        const bool isShadow = parts[at] == "Shadow";
        if (!isShadow && parts[at] != "Outline") continue;
        std::array<float, GROUP - 1> color{};
        for (size_t i = 0; i < color.size(); ++i)
        {
            const std::string_view part = parts[at + 1 + i];
            const auto channel = ParseNumber<float>(part);
            if (!channel)
            {
                Log::Warn("\"" + aEffect + "\" is no text effect: \"" + std::string(part) + "\" is no number");
                // One bad number discards the whole effect, including a colour already read, so
                // colours are never changed by halves.
                return {};
            }
            color[i] = *channel;
        }
        (isShadow ? effect.ShadowColor : effect.OutlineColor) = {color[0], color[1], color[2], color[3]};
    }
    return effect;
}

class BoundTextEffect : public BoundWidget
{
public:
    BoundTextEffect(const TextEffectSource &aSource, Component *aPlace)
        : BoundWidget(aPlace, EBindType::TEXT_EFFECT, {aSource.SourceId})
    {
    }

    void Show(const std::string &aEffect) override
    {
        const std::optional<TextEffect> effect = ParseEffect(aEffect);
        // A blank text leaves the colours alone, so a failed Fill changes nothing here.
        if (!effect || !mWidget) return;
        bool hasOutline = false;
        // An outline is also a Shadow, so it has to be tested for first or it would get the
        // shadow's colour. Only the first outline is coloured, further ones are left as they are;
        // shadows are all coloured.
        for (Component *component : mWidget->Owner().Components())
            if (auto *outline = dynamic_cast<Outline *>(component))
            {
                if (!std::exchange(hasOutline, true)) outline->SetColor(effect->OutlineColor);
            }
            else if (auto *shadow = dynamic_cast<Shadow *>(component)) shadow->SetColor(effect->ShadowColor);
    }
};
}

std::unique_ptr<BoundWidget> TextSource::Attach(Component *aPlace) const
{
    return std::make_unique<BoundText>(*this, aPlace, EBindType::TEXT);
}

// REDDOT makes BoundText disregard the localization id; which widget it writes into still depends
// on TextType.
std::unique_ptr<BoundWidget> ReddotSource::Attach(Component *aPlace) const
{
    return std::make_unique<BoundText>(*this, aPlace, EBindType::REDDOT);
}

std::unique_ptr<BoundWidget> AssetSource::Attach(Component *aPlace) const
{
    return std::make_unique<BoundImage>(*this, aPlace);
}

std::unique_ptr<BoundWidget> TextEffectSource::Attach(Component *aPlace) const
{
    return std::make_unique<BoundTextEffect>(*this, aPlace);
}

// An empty result means that Attach will find its widget there. The lack of data is reported
// before the lack of a widget, and the place must not be null, as its name goes into the message.
BindFault TextSource::FindFault(Component *aPlace) const
{
    if (!HasSources && !IsLocalized()) return {"SourceIdArr", "there is none, and no LocalizationId"};
    if (FindTextWidget(TextType, aPlace)) return {};
    const char *wanted = TextType == ETextType::INPUT_FILED ? "input field"
                         : TextType == ETextType::RICHTEXT  ? "QMRichText"
                                                            : "label";
    return {"TextType", aPlace->Name() + " has no " + wanted};
}

// Only images need a certain component; other kinds of asset pass unchecked.
BindFault AssetSource::FindFault(Component *aPlace) const
{
    if (AssetType != EAssetType::IMAGE || BoundPlace::FindAt<Image>(aPlace)) return {};
    return {"AssetType", aPlace->Name() + " has no image"};
}

BindFault TextEffectSource::FindFault(Component *aPlace) const
{
    // Finds outlines too, since they are Shadows, and looks at this object alone, as
    // BoundTextEffect does when it sets the colours.
    if (aPlace->Owner().Get<Shadow>()) return {};
    return {"SourceId", aPlace->Name() + " has neither a shadow nor an outline"};
}
}
