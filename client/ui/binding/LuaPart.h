#pragma once

#include "engine/lua/LuaTable.h"
#include "engine/scene/IReused.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
class LuaPart;

/// For widgets that hold further parts, which serve whomever the widget does.
class IPartHolder
{
public:
    virtual std::vector<const LuaPart *> Parts() const = 0;

protected:
    ~IPartHolder() = default;
};

/// A widget that scripts know by a name.
struct LuaPartItem
{
    std::string PartName;
    Engine::Ref<Engine::SceneObject> ObjPart;
    /// One of `BhPartable`, or "SceneNode" for the object itself.
    std::string PartType;
    /// The widget; found by its type, unless the template gives it.
    Engine::Ref<Engine::Object> ObjComponent;

    /// None if it is an object.
    Engine::Component *Widget() const;
    /// Whatever scripts have hung onto the widget.
    void RemoveListeners();
    /// If it is a toggle.
    void SwitchOff();
};

/// Hands the widgets of its object to scripts, as a table by their names. "sceneNode" is the object itself.
class LuaPart : public Engine::Component, public IPartHolder, public Engine::IReused
{
public:
    using Item = std::shared_ptr<LuaPartItem>;
    std::vector<Item> luaParts;

    /// Fills a new table.
    void Init();
    /// The table; made now, if the object was never active.
    Engine::LuaTable GetLuaTableParts();
    const Engine::LuaTable &TableParts() const { return mTableParts; }
    const std::vector<Item> &GetpartItems() const { return luaParts; }
    /// None, with a warning, if there is no such widget.
    Item GetpartItem(const std::string &aPartName) const;
    Engine::RectTransform *rectTransform() const { return Transform().AsRect(); }
    Engine::SceneObject *sceneNode() const { return &Owner(); }

    /// A table was made.
    bool isInit = false;
    /// Clears all items on its object and below, if scripts have ever had them, and what is in them if they are parts:
    /// their listeners go, and toggles are off. What runs there goes on.
    void ClearItems();
    std::vector<const LuaPart *> Parts() const override { return {this}; }
    /// Its object is a row, which is about to be filled for that entry. What runs in it for another one ends.
    void ShowEntry(int64_t aEntry);
    /// Switches a row off, and ends what runs in it and what players do to it: another entry may get its number.
    static void PutAway(Engine::SceneObject &aRow);
    /// Rows in a row, too, show other entries than before.
    void OnReused() override { mEntry.reset(); }

    void OnCreate() override;
    void OnPack(const Complaints &aTell) const override;

private:
    /// Those on its object and below, also of parts there.
    std::vector<Item> OwnItems() const;

    Engine::LuaTable mTableParts;
    std::optional<int64_t> mEntry; // none unless it is a row, and in use
};
}
