#pragma once

#include "client/ui/lists/rows/Filling.h"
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
    using Row = Engine::Ref<Engine::RectTransform>;

    void FindView();
    void Begin(const Engine::Ref<Engine::SceneObject> &aItem, const Fill &aFill, const GetHeight &aGetHeight);
    void AskHeights(const GetHeight &aGetHeight);
    void OnScrolled(Engine::Vector2)
    {
        mFilling.Do([this] { Show(); });
    }
    void Show();
    void Add(int32_t aIndex, AddItemPos aPlace);
    Row TakeItem(int32_t aIndex);
    /// All rows but those from the first to the last.
    void PutAway(int32_t aFirst, int32_t aLast);

    Quillmark::UI::Filling mFilling{*this};
    Engine::Ref<Engine::SceneObject> mTemplate;
    Fill mFill;
    Quillmark::UI::RowLengths mHeights;
    std::vector<QuillTableViewCell> mUsed; // by index
    std::vector<Row> mUnused;
    int32_t mFirst = 0, mLast = -1;
};
}
