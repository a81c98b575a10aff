/*
 * Moves the city up and down with the held pointer, directly and without gliding. Each frame adds
 * the pointer's way to the layer's place and then brings that back within the limits. Nothing
 * moves where the root UI is high enough for the whole city, or during a press that began while a
 * page needed the city to stay.
 */
#include "client/ui/backdrops/MainCityDrag.h"

#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::UI::UIItemManager;
using Quillmark::UI::UIProxy;

static const auto description =
    Describe<MainCityDrag, Component>("MainCityDrag")
        .Members<&MainCityDrag::layer1, &MainCityDrag::layer1Speed, &MainCityDrag::minLimit, &MainCityDrag::maxLimit,
                 &MainCityDrag::layer2, &MainCityDrag::layer3, &MainCityDrag::layer2Speed, &MainCityDrag::layer3Speed,
                 &MainCityDrag::SetDragPosition>();

// The one enabled last.
static Ref<MainCityDrag> current;

MainCityDrag *MainCityDrag::Current() { return current.Get(); }

void MainCityDrag::OnEnable() { current = this; }

/// All of the city is seen.
static bool IsScreenHigh()
{
    constexpr float CITY = 2340;
    const UIProxy *root = UIProxy::Instance();
    return root && root->rootUI && root->rootUI->Size().y >= CITY;
}

/// Some pages need the city where it is.
static bool IsCityNeeded()
{
    constexpr int32_t BATTLE = 2;
    return std::ranges::any_of(UIItemManager::Instance().m_pageMap,
                               [](const auto &aEntry)
                               {
                                   const auto &page = aEntry.second;
                                   return page && (page->ScheduleType == BATTLE || page->Name() == "NoviceGuidePage");
                               });
}

void MainCityDrag::OnUpdate()
{
    if (!mPointer.Follow(*this, layer1.Get())) return;
    // The pointer is dropped, not just ignored, so that IsDragging is false here too.
    if (IsScreenHigh()) return mPointer.LetGo();
    // Decided once for each press: a page that opens or closes during a drag changes nothing until
    // the next one.
    if (mPointer.WentDown()) mIsStill = IsCityNeeded();
    if (mIsStill || !layer1 || mPointer.Move().y == 0) return;
    layer1->SetAnchoredPosition(layer1->AnchoredPosition() + Vector2(0, layer1Speed * mPointer.Move().y));
    // At 90 with an upper limit of 100, a move of 30 units leads to 120 for a moment, and this
    // sets it to 100.
    SetDragPosition(-1);
}

void MainCityDrag::SetDragPosition(float aPos)
{
    constexpr float HOLD = -1;
    if (!layer1 || !std::isfinite(aPos)) return;
    const Vector2 place = layer1->AnchoredPosition();
    // Only the height changes. Since -1 is the sign for holding the limits, it can't be asked for
    // as a place.
    layer1->SetAnchoredPosition({place.x, aPos == HOLD ? std::max(minLimit, std::min(place.y, maxLimit)) : aPos});
}
