#pragma once

#include "client/ui/lists/rows/RowLengths.h"
#include "engine/lua/LuaTable.h"
#include "engine/ui/ScrollRect.h"

namespace Quillmark::Lobby::UI
{
/// Where a row joins those in view.
enum class AddItemPos : int32_t
{
    HEAD,
    TAIL,
};

/// A row's object, and which row it shows.
struct QuillTableViewCell
{
    int32_t index = 0;
    Engine::Ref<Engine::RectTransform> item;
};

/// Rows of different heights beside a scroll rect, which begin at their end, as messages do. A script tells the heights
/// and fills the rows; towards it, they count from 1.
class QuillTableView : public Engine::Component
{
public:
    /// Gives a number, or one as a text.
    using GetHeight = Engine::Delegate<Engine::Value(int32_t aNumber)>;
    using Fill = Engine::Delegate<void(int32_t aNumber, const Engine::LuaTable &aWidgets)>;

    /// Without one, that on the same object.
    Engine::Ref<Engine::ScrollRect> scrollRect;
    /// Its own, unless set.
    Engine::Ref<Engine::RectTransform> content, viewport;
    /// Templates set it; nothing comes of it.
    bool enableLog = false;
    /// Of rows whose height the script can't tell.
    int32_t minHeight = 100;
    int32_t totalCount = 120;

    /// Begins the table, at its end.
    void SetParam(Engine::SceneObject *aItem, int32_t aTotalCount, int32_t aMinHeight, const Fill &aFillItemCB,
                  const GetHeight &aGetHeightCB);

    void OnCreate() override { FindView(); }

private:
    void FindView();
    /// A script may have begun the table anew meanwhile, or ended it.
    bool IsCurrent(int32_t aPass) const { return aPass == mPass && !IsEnding(); }
    /// False if that is so.
    bool AskHeights(const GetHeight &aGetHeight);
    void OnScrolled(Engine::Vector2) { Show(); }
    void Show();
    void Add(int32_t aIndex, AddItemPos aPlace);
    void FillRow(int32_t aIndex, Engine::SceneObject &aItem);
    Engine::Ref<Engine::RectTransform> TakeItem(int32_t aIndex);
    /// All rows but those from the first to the last.
    void PutAway(int32_t aFirst, int32_t aLast);

    Engine::Ref<Engine::SceneObject> mTemplate;
    Fill mFill;
    Quillmark::UI::RowLengths mHeights;
    std::vector<QuillTableViewCell> mUsed; // by index
    std::vector<Engine::Ref<Engine::RectTransform>> mUnused;
    int32_t mFirst = 0, mLast = -1;
    int32_t mPass = 0;
};
}
