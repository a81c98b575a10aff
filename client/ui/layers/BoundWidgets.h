#pragma once

#include "client/ui/layers/DataSourceInfo.h"
#include "client/ui/layers/LoadedSprite.h"
#include "engine/lua/LuaTable.h"

#include <deque>

namespace Quillmark::Framework::UI
{
/// Where bound widgets have their data from.
class IBindData
{
public:
    virtual ~IBindData() = default;
    virtual std::string Get(int32_t aSourceId, EBindType aBindType) const = 0;
    /// A text in the player's language. Without a table, it has no sources.
    virtual std::string GetLocalized(int32_t aTextId, const Engine::LuaTable &aSourceIds) const = 0;
    /// The screen has closed meanwhile.
    virtual bool IsOver() const = 0;
};

/// A text or a red dot's number.
struct BoundText
{
    BoundText(Engine::Component *aWidget, const TextSource &aSource, EBindType aBindType);
    /// What such a text is written into, there; or none.
    static Engine::Component *FindWidget(ETextType aType, Engine::Component *aPlace);

    bool IsLocalized() const { return TextId > 0; }
    std::string Ask(const IBindData &aData) const;
    void Show(const std::string &aText) const;

    Engine::Ref<Engine::Component> Widget; // of the type's class
    ETextType Type;
    EBindType BindType;
    bool HasSource;
    int32_t SourceId, TextId;
    Engine::LuaTable SourceIds; // of a localized text
};

struct BoundImage
{
    BoundImage(Engine::Component *aWidget, const AssetSource &aSource);

    std::string Ask(const IBindData &aData) const { return aData.Get(Source.SourceId, EBindType::IMAGE); }
    /// Where the object can't be seen now, an `AssetDelayLoader` does it later.
    void Show(const std::string &aPath);

    Engine::Ref<Engine::Component> Widget;
    AssetSource Source;
    std::optional<std::string> Current;
    LoadedSprite Sprite;
};

/// The colours of a text's shadow and outline.
struct TextEffect
{
    Engine::Color ShadowColor{0, 0, 0, 0}, OutlineColor{0, 0, 0, 0};
};

struct BoundTextEffect
{
    BoundTextEffect(Engine::Component *aWidget, const TextEffectSource &aSource)
        : Widget(aWidget), SourceId(aSource.SourceId)
    {
    }

    std::string Ask(const IBindData &aData) const { return aData.Get(SourceId, EBindType::TEXT_EFFECT); }
    void Show(const std::string &aEffect) const;
    /// Of "Shadow,r,g,b,a,Outline,r,g,b,a" or a part of that. None if it is blank, or has something else for a number.
    static std::optional<TextEffect> Parse(const std::string &aEffect);

    Engine::Ref<Engine::Component> Widget;
    int32_t SourceId;
};

/// All of a screen, or of one item of a list.
struct BoundWidgets
{
    std::vector<BoundText> Texts, Reddots;
    /// Localized ones without sources, which are filled only once.
    std::vector<BoundText> LastingTexts;
    std::deque<BoundImage> Images; // they stay where they are
    std::vector<BoundTextEffect> TextEffects;

    void Fill(const IBindData &aData);
    void FillLocalizedTexts(const IBindData &aData);
    /// Data that can't be had is logged, and the widget stays as it is.
    template <class Widget>
    static void Fill(Widget &aWidget, const IBindData &aData)
    {
        if (!aWidget.Widget || aData.IsOver()) return;
        Engine::Guard([&] { return "the data of " + aWidget.Widget->ToText(); },
                      [&] { aWidget.Show(aWidget.Ask(aData)); });
    }
};
}
