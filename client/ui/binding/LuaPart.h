#pragma once

#include "client/core/IForgetful.h"
#include "engine/lua/LuaTable.h"
#include "engine/scene/IReused.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// A widget that scripts know by a name.
struct LuaPartItem
{
    std::string PartName;
    Engine::Ref<Engine::SceneObject> ObjPart;
    /// One of `BhPartable`, or "SceneNode" for the object itself.
    std::string PartType;
    /// The widget; found by its type, unless the template gives it.
    Engine::Ref<Engine::Object> ObjComponent;

    /// Removes what was added to its listeners.
    void RemoveListeners();
    /// If it is a toggle.
    void SwitchOff();
    /// What it has begun isn't for whoever uses it next.
    void EndUse();
};

/// Hands the widgets of its object to scripts, as a table by their names. "sceneNode" is the object itself.
class LuaPart : public Engine::Component, public Quillmark::IForgetful, public Engine::IReused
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
    /// Clears all items, if scripts have ever had them, and what is in them if they are parts. What was begun for
    /// another entry ends, too.
    void ClearItems();
    void ForgetListeners() override;
    void OnReused() override;
    /// Its object is a row of a list, which is about to be filled for that entry, and goes on with what it has begun
    /// for it. Lists that show something else by now are in another use. Without this, each clearing is for another.
    void ShowEntry(int64_t aEntry, int32_t aUse = 0);

    void OnCreate() override;
    void OnPack(const Complaints &aTell) const override;

private:
    /// Parts may name each other, but each widget is told once.
    template <class F>
    void EachItem(const F &aCall);

    Engine::LuaTable mTableParts;
    std::optional<std::pair<int64_t, int32_t>> mEntry; // with its use
    bool mIsForAnother = true, mIsClearing = false;
};
}
