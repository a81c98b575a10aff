#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/lists/items/ItemPool.h"
#include "client/ui/lists/rows/Filling.h"

#include <memory>
#include <vector>

namespace Quillmark::Framework::UI_v2
{
/// Adds copies of a template to a content, one at a time. Where they go is up to the content's layout, and all of them
/// stay alive: for short lists.
class ScrollViewBase : public Engine::Component
{
public:
    using UpdateItemFunction = LuaIntegration::Callback<void(int32_t aIndex, Engine::SceneObject *aItem)>;

    /// Its first child is the template.
    Engine::Ref<Engine::RectTransform> mContent;

    /// The function fills the new item, and later all of them: it gets their places, from 1.
    void AddItem(const UpdateItemFunction &aFunc);
    void RemoveItem(Engine::SceneObject *aItem);
    void UpdateItem();
    void Clear();
    /// Forgets what fills them, too.
    bool Clean();

    void OnCreate() override { IsReady(); }

private:
    bool IsReady();
    void Fill(const Engine::Ref<Engine::SceneObject> &aItem) const;

    Quillmark::UI::Filling mFilling{*this};
    std::unique_ptr<ItemPool> mItemPool;
    std::vector<Engine::Ref<Engine::SceneObject>> mItemList;
    UpdateItemFunction mUpdateItemFunc;
};

/// The same, with settings of a grid that nobody reads.
class ScrollViewNormalGrid : public ScrollViewBase
{
public:
    bool mDragHoriztonal = false;
    bool mDragVertical = false;
    Engine::Vector2 mCellSize{100, 100};
    Engine::Vector2 mSpacing{10, 10};
};
}
