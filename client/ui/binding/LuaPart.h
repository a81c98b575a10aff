#pragma once

#include "client/core/IForgetful.h"
#include "engine/lua/LuaTable.h"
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

    /// Removes what was added to its listeners, and switches toggles off: it is to serve another purpose.
    void Clear();
    void RemoveListeners();
    void SwitchOff();
};

/// Hands the widgets of its object to scripts, as a table by their names. "sceneNode" is the object itself.
class LuaPart : public Engine::Component, public Quillmark::IForgetful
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
    /// Clears all items, if scripts have ever had them, and what is in them if they are parts.
    void ClearItems();
    void ForgetListeners() override { ClearItems(); }

    void OnCreate() override;
    void OnPack(const Complaints &aTell) const override;

private:
    Engine::LuaTable mTableParts;
    bool mIsClearing = false;
};
}
