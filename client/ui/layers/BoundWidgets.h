#pragma once

#include "client/ui/layers/DataSourceInfo.h"
#include "engine/lua/LuaTable.h"

namespace Engine
{
class InputField;
}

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

/// Shows the data of a source in a widget. Each kind of binding has its own.
class BoundWidget
{
public:
    BoundWidget(Engine::Component *aWidget, EBindType aType, std::vector<BindId> aSources)
        : Type(aType), Sources(std::move(aSources)), mWidget(aWidget)
    {
    }
    virtual ~BoundWidget() = default;

    virtual void Show(const std::string &aData) = 0;
    /// Asks for its data and shows it. If that can't be had, this is logged, and it shows nothing: in a used row, it
    /// has that of another entry. A field doesn't tell then, or the script's data would be emptied too, and a text that
    /// takes no data stays as it is.
    void Fill(const IBindData &aData);
    /// It shows a text in the player's language, into which the data of its sources is filled.
    virtual bool IsLocalized() const { return false; }
    /// Where players write that data themselves, or none.
    virtual Engine::InputField *Field() const { return nullptr; }

    const EBindType Type;
    const std::vector<BindId> Sources;

protected:
    virtual std::string Ask(const IBindData &aData) const { return aData.Get(Sources.front(), Type); }

    const Engine::Ref<Engine::Component> mWidget;
};
}
