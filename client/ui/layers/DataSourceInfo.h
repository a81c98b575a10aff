#pragma once

#include "client/ui/layers/BindId.h"
#include "client/ui/layers/BindingKinds.h"
#include "client/ui/lists/groups/LayoutScrollRect.h"

/// What a template says of bound widgets: where they are, and what they show. In place of a whole record, it may have a
/// list of both: `["@Coins", "coins"]`, or `["@Ships", "Name", "name"]` in the items of a list. A list of names in the
/// last place is a text in the player's language with the sources that are filled in: `["@Buy/Text", ["buy", "cost"]]`.
namespace Quillmark::Framework::UI
{
class BoundWidget;

/// What is wrong with an entry of a template, and in which of its fields.
struct BindFault
{
    const char *Field = nullptr;
    std::string Reason{};
};

/// A widget of the screen itself: that component, or what fits on its object if it is the transform.
struct BoundPlace
{
    Engine::Ref<Engine::Component> BindComponent;

    template <class T>
    static T *FindAt(Engine::Component *aComponent)
    {
        const bool isPlace = aComponent && &aComponent->Transform() == aComponent;
        return isPlace ? aComponent->Owner().Get<T>() : dynamic_cast<T *>(aComponent);
    }
};

/// A widget in each item of a list.
struct SvBoundPlace
{
    Engine::Ref<LayoutScrollRect> BindScrollView;
    /// The style of the groups whose items have the widget.
    int32_t GroupStyle = 0;
    /// Its path below the item; empty for the item itself.
    std::string BindObjectName;

    /// Gives it in the template of those items, or tells why there is none.
    BindFault FindPlace(Engine::Transform *&aPlace) const;
};

// The kinds of sources. `Attach` makes what shows one at a place, `FindFault` tells what is wrong there.

struct TextSource
{
    /// Above 0 for a text in the player's language, in which the sources are filled in.
    BindId LocalizationId = -1;
    /// Its sources. Without a localized text, only the first counts.
    std::vector<BindId> SourceIdArr;
    ETextType TextType = ETextType::TEXT;
    /// The template has a list of sources, be it an empty one.
    bool HasSources = false;

    bool IsLocalized() const { return LocalizationId > 0; }
    void Use(BindId aSource)
    {
        SourceIdArr = {aSource};
        HasSources = true;
    }
    /// The text, and then its sources.
    void Use(const std::vector<BindId> &aLocalized)
    {
        if (aLocalized.empty()) throw std::invalid_argument("names no text");
        LocalizationId = aLocalized.front();
        SourceIdArr.assign(aLocalized.begin() + 1, aLocalized.end());
        HasSources = !SourceIdArr.empty();
    }
    std::unique_ptr<BoundWidget> Attach(Engine::Component *aPlace) const;
    BindFault FindFault(Engine::Component *aPlace) const;
};

struct ReddotSource : TextSource
{
    ReddotSource() { TextType = ETextType::REDDOT; }
    std::unique_ptr<BoundWidget> Attach(Engine::Component *aPlace) const;
};

struct AssetSource
{
    BindId SourceId = -1;
    EAssetType AssetType = EAssetType::IMAGE;
    SourceSettingTag SettingTag{};

    void Use(BindId aSource) { SourceId = aSource; }
    std::unique_ptr<BoundWidget> Attach(Engine::Component *aPlace) const;
    BindFault FindFault(Engine::Component *aPlace) const;
};

struct TextEffectSource
{
    BindId SourceId;

    void Use(BindId aSource) { SourceId = aSource; }
    std::unique_ptr<BoundWidget> Attach(Engine::Component *aPlace) const;
    BindFault FindFault(Engine::Component *aPlace) const;
};

/// An entry for the screen itself, or for the items of a list.
template <class Place, class Source>
struct DataSourceInfo : Place, Source
{
    // Of texts:
    const std::vector<BindId> &Sources() const { return this->SourceIdArr; }
    void SetSources(const std::vector<BindId> &aSources)
    {
        this->SourceIdArr = aSources;
        this->HasSources = true;
    }
};
}
