#pragma once

#include "engine/lua/LuaTable.h"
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
class LuaPart : public Engine::Component, public IPartHolder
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
    /// Clears all items on its object and below, if scripts have ever had them, and what is in them if they are parts.
    /// What was begun with them ends, too, unless its object is a row that still shows the same entry.
    void ClearItems();
    std::vector<const LuaPart *> Parts() const override { return {this}; }
    /// Its object is a row, which is about to be filled for that entry. The same number is another entry in another use
    /// of the list, and in a row around it that shows another one.
    void ShowEntry(int64_t aEntry, int32_t aUse = 0);
    /// Switches a row off whose entry may go: another one may get its number. What players do to it ends, too.
    static void PutAway(Engine::SceneObject &aRow);
    /// How often it has come to serve another entry. Then all that is below it does, too.
    int32_t UseCount() const { return mUseCount; }

    void OnCreate() override;
    void OnPack(const Complaints &aTell) const override;

private:
    /// Those on its object and below, also of parts there.
    std::vector<Item> OwnItems() const;

    Engine::LuaTable mTableParts;
    std::optional<std::pair<int64_t, int32_t>> mEntry; // with its use
    int32_t mUseCount = 0, mClearedCount = 0;          // now, and when it was last cleared
    bool mIsClearing = false;
};
}
