#include "client/ui/layers/BoundWidgets.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/ui/layers/AssetDelayLoader.h"
#include "client/ui/text/QMRichText.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Trimmed.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Shadow.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::UI
{
namespace
{
bool IsAboveZero(std::string_view aNumber) { return ParseNumber<double>(aNumber).value_or(0) > 0; }
}

Component *BoundText::FindWidget(ETextType aType, Component *aPlace)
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

BoundText::BoundText(Component *aWidget, const TextSource &aSource, EBindType aBindType)
    : Widget(FindWidget(aSource.TextType, aWidget)), Type(aSource.TextType), BindType(aBindType),
      HasSource(!aSource.SourceIdArr.empty()), SourceId(HasSource ? aSource.SourceIdArr.front() : BindId()),
      TextId(aBindType == EBindType::TEXT ? aSource.LocalizationId : BindId())
{
}

std::string BoundText::Ask(const IBindData &aData) const
{
    if (IsLocalized()) return aData.GetLocalized(TextId, SourceIds);
    if (HasSource) return aData.Get(SourceId, BindType);
    Log::Fatal("Invalid TextDataSourceInfo BindCompnent : " + (Widget ? Widget->Name() : "none") + "!");
    return {};
}

void BoundText::Show(const std::string &aText) const
{
    Component *widget = Widget.Get();
    if (!widget) return;
    switch (Type)
    {
    case ETextType::TEXT: return static_cast<Label *>(widget)->SetText(aText);
    case ETextType::INPUT_FILED: return static_cast<InputField *>(widget)->SetText(aText);
    case ETextType::RICHTEXT: return static_cast<QMRichText *>(widget)->SetText(aText);
    case ETextType::REDDOT:
        static_cast<Label *>(widget)->SetText(aText);
        if (Transform *dot = widget->Transform().Parent()) dot->Owner().SetActive(IsAboveZero(aText));
    }
}

BoundImage::BoundImage(Component *aWidget, const AssetSource &aSource) : Widget(aWidget), Source(aSource)
{
    if (Source.AssetType == EAssetType::IMAGE) Widget = BoundPlace::FindAt<Image>(aWidget);
}

void BoundImage::Show(const std::string &aPath)
{
    if (!Widget || Current == aPath) return;
    Current = aPath;
    if (Source.AssetType != EAssetType::IMAGE) return;
    if (!aPath.empty() && AssetMgr::Instance && !AssetMgr::Instance->AssetExist(aPath))
        Log::Warn("there is no \"" + aPath + "\" for " + Widget->ToText());
    SceneObject &object = Widget->Owner();
    const bool hasNativeSize = Source.SettingTag == SourceSettingTag::NATIVE_SIZE;
    auto *later = object.Get<AssetDelayLoader>();
    if (!object.IsActiveInScene())
    {
        if (!later)
        {
            later = object.Add<AssetDelayLoader>();
            later->Initialize(nullptr, EAssetType::IMAGE, Widget.Get(), hasNativeSize);
        }
        return later->SetAssetPath(aPath);
    }
    if (later)
    {
        later->SetCancleLoader(true);
        later->SetEnabled(false);
    }
    Sprite.Show(static_cast<Image &>(*Widget), aPath, hasNativeSize);
}

std::optional<TextEffect> BoundTextEffect::Parse(const std::string &aEffect)
{
    if (Trimmed(aEffect).empty()) return {};
    std::vector<std::string_view> parts;
    for (std::string_view rest = aEffect;;)
    {
        const size_t comma = rest.find(',');
        parts.push_back(rest.substr(0, comma));
        if (comma == rest.npos) break;
        rest.remove_prefix(comma + 1);
    }
    constexpr size_t GROUP = 5; // the name of a colour and its parts
    TextEffect effect;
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
                return {};
            }
            color[i] = *channel;
        }
        (isShadow ? effect.ShadowColor : effect.OutlineColor) = {color[0], color[1], color[2], color[3]};
    }
    return effect;
}

void BoundTextEffect::Show(const std::string &aEffect) const
{
    const std::optional<TextEffect> effect = Parse(aEffect);
    if (!effect || !Widget) return;
    bool hasOutline = false;
    for (Component *component : Widget->Owner().Components())
        if (auto *outline = dynamic_cast<Outline *>(component))
        {
            if (!std::exchange(hasOutline, true)) outline->SetColor(effect->OutlineColor);
        }
        else if (auto *shadow = dynamic_cast<Shadow *>(component)) shadow->SetColor(effect->ShadowColor);
}

void BoundWidgets::Fill(const IBindData &aData)
{
    for (BoundText &text : Texts) Fill(text, aData);
    for (BoundImage &image : Images) Fill(image, aData);
    for (BoundText &dot : Reddots) Fill(dot, aData);
    for (BoundTextEffect &effect : TextEffects) Fill(effect, aData);
}

void BoundWidgets::FillLocalizedTexts(const IBindData &aData)
{
    for (BoundText &text : LastingTexts) Fill(text, aData);
    for (BoundText &text : Texts)
        if (text.IsLocalized()) Fill(text, aData);
}
}
