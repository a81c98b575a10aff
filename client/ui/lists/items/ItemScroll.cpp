/*
 * Common ground for lists that make items as the view moves. IsReady has the derived class set
 * itself up once; after that, ShowRows and the scripts' calls lead to UpdateContent, which runs
 * the derived Show inside mFilling and asks for another pass if scripts have cut it short. The
 * view noted by NoteView is what HasMoved compares with, and Forget makes that comparison succeed
 * whatever the distance.
 */
#include "client/ui/lists/items/ItemScroll.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI_v2
{
static const auto arrangements = Describe<ArrangeType>("Quillmark.Framework.UI_v2.ArrangeType")
                                     .Members<ArrangeType::Horizontal, ArrangeType::Vertical>();
// The cast picks the overload that takes a float, as the base class has a function of the same
// name.
static const auto description =
    Describe<ItemScroll, ScrollRect>("Quillmark.Framework.UI_v2.ItemScroll")
        .Members<&ItemScroll::GetContentPosition,
                 static_cast<void (ItemScroll::*)(float)>(&ItemScroll::SetContentPosition)>();

float ItemScroll::GetContentPosition() const
{
    if (!Content) return 0;
    // A list to the right counts downwards: a view that starts at 300 gives -300. Taking it from 0
    // keeps the start at 0, where a plain minus would give -0.
    return mAxis.IsVertical() ? ViewStart() : 0 - ViewStart();
}

void ItemScroll::SetContentPosition(float aPosition)
{
    if (!IsReady()) return;
    MoveTo(aPosition);
    UpdateContent(false);
}

void ItemScroll::MoveTo(float aPosition)
{
    const float start = mAxis.IsVertical() ? aPosition : -aPosition;
    if (!std::isfinite(start)) Log::Warn(CallName("SetContentPosition") + " got no number");
    else if (mAxis.CanGo(*this, start)) MoveView(start);
}

void ItemScroll::ShowRows()
{
    // mIsSetUp is asked first because IsReady would otherwise try SetUp again, and log its failure
    // again, at every call.
    if (mIsSetUp && IsReady() && HasMoved(0)) UpdateContent(false);
}

RectTransform *ItemScroll::FindTemplate(const Engine::Transform *aContent, int32_t aChild)
{
    Engine::Transform *child = aContent ? aContent->Child(aChild) : nullptr;
    if (!Log::Assert(child, "The Content must have a child as templete !")) return nullptr;
    child->Owner().SetActive(false);
    Log::Assert(child->AsRect(), "The templete must have a rect transform !");
    return child->AsRect();
}

bool ItemScroll::IsReady()
{
    if (!mIsSetUp) mIsSetUp = SetUp();
    // Scripts can destroy the content or viewport later, so a list that was set up can still be
    // unready; SetUp isn't repeated then.
    return mIsSetUp && Content && Viewport;
}

bool ItemScroll::HasContent() const
{
    return Log::Assert(Content && Viewport, "The ScrollView must have a content and a viewport !");
}

Vector2 ItemScroll::Pin(RectTransform &aTemplate, const Vector2 &aSpacing, float aLeast) const
{
    Axis(true).Pin(aTemplate);
    Axis(false).Pin(aTemplate);
    Vector2 room = aTemplate.Size() + aSpacing;
    for (int axis : {0, 1})
        if (!(room[axis] > aLeast) || !std::isfinite(room[axis]))
        {
            constexpr float USUAL = 100;
            Log::Warn(CallName("SetUp") + ": \"" + aTemplate.Name() + "\" with its spacing takes no room");
            room[axis] = USUAL;
        }
    return room;
}

void ItemScroll::Run(ArrangeType aType, const Vector2 &aContentSize)
{
    mAxis = Axis(aType == ArrangeType::Vertical);
    mAxis.Prepare(*this);
    RectTransform &content = Content->MakeRect();
    content.SetPivot({0, 1});
    content.SetSize(aContentSize);
}

int32_t ItemScroll::Checked(int32_t aCount, const char *aMember, int32_t aLeast, int32_t aMost) const
{
    const int32_t count = std::clamp(aCount, aLeast, aMost);
    if (count != aCount)
        Log::Warn(CallName(aMember) + " got a count of " + std::to_string(aCount) + ", and takes " +
                  std::to_string(count));
    return count;
}

void ItemScroll::MoveView(float aStart)
{
    StopMovement();
    mAxis.SetViewStart(*this, aStart);
}

void ItemScroll::ShowNothing()
{
    if (!Content) return;
    MoveView(0);
    mAxis.SetLength(Content->MakeRect(), 0);
    mRoomBehind = 0;
}

void ItemScroll::UpdateContent(bool aForce)
{
    mFilling.Do(
        [this, aForce]
        {
            // Asked again after Show, as scripts that it runs may have destroyed the list or its
            // content.
            if (IsGone() || Show(aForce) || IsGone()) return;
            Forget(); // it has ended early, and some items aren't filled
            // Without force, or the new pass would outdate what the first one has already filled.
            UpdateContent(false);
        });
}

void ItemScroll::NoteView()
{
    mLastStart = ViewStart();
    mLastLength = ViewLength();
}

bool ItemScroll::HasMoved(float aLeast) const
{
    const float way = std::abs(ViewStart() - mLastStart);
    // The test for more than 0 keeps a view at rest from counting as moved when aLeast is 0. A
    // change of length counts however small it is, as more items may fit.
    return way > 0 && way >= aLeast ? true : ViewLength() != mLastLength;
}

void ItemScroll::Place(SceneObject &aItem, const Vector2 &aPosition)
{
    RectTransform &rect = aItem.MakeRect();
    if (rect.AnchoredPosition() != aPosition) rect.SetAnchoredPosition(aPosition);
}

void ItemScroll::Place(SceneObject &aItem, float aStart) const
{
    // Anchored positions have y pointing up, while distances across count downwards: an item at y
    // = -40 in a list to the right lies 40 across, and keeps that.
    const float across = mAxis.Across(aItem.MakeRect().AnchoredPosition() * Vector2(1, -1));
    Place(aItem, mAxis.PositionOf(aStart, across));
}

void ItemScroll::Switch(SceneObject &aItem, bool aIsOn)
{
    if (aItem.Active() != aIsOn) aItem.SetActive(aIsOn);
}

void ItemScroll::Extend(Engine::Rect &aReach) const
{
    const Vector2 room = mAxis.Size(mRoomBehind, 0);
    aReach.Size += room;
    // The rect grows downwards: with 600 more room its lower edge sinks by 600 and the upper one
    // stays. In a list to the right, room.y is 0 and it grows at the far side.
    aReach.Position.y -= room.y;
}
}
