/*
 * Keeps an index into a vector of options, shows that option in a caption, and builds a list from
 * a template each time it opens. Open copies the template, makes a row for each option, arranges
 * and places the list, and lays a blocker under it; a changed toggle leads to Choose, a click
 * beside the list to Close. The value is changed only in ShowValue, which clamps it in silence;
 * SetValue and Choose compare it with the former one and announce a difference. The list must be
 * stored before the blocker is made.
 */
#include "engine/ui/Dropdown.h"

#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Toggle.h"

#include <algorithm>

namespace Engine
{
static const auto option = Describe<Dropdown::Option>("Engine.Dropdown.Option")
                               .Constructor<>()
                               .Members<&Dropdown::Option::Text, &Dropdown::Option::Picture>();
static const auto description =
    Describe<Dropdown, Selectable>("Engine.Dropdown")
        .Members<&Dropdown::Template, &Dropdown::Caption, &Dropdown::ItemText, &Dropdown::CaptionImage,
                 &Dropdown::ItemImage, &Dropdown::OnChanged, &Dropdown::AddOption, &Dropdown::ClearOptions,
                 &Dropdown::ShowValue, &Dropdown::Open, &Dropdown::Close>()
        .Defaults<&Dropdown::AddOption>({nullptr})
        .Property<&Dropdown::Options, &Dropdown::SetOptions>()
        .Property<&Dropdown::Value, &Dropdown::SetValue>()
        .Derived<&Dropdown::IsOpen>();

namespace
{
constexpr int32_t LIST_ORDER = 30000; // over all that a page has

/// What stands in the copy where the given component is in the original.
template <class T>
T *InCopy(const Ref<T> &aPart, const SceneObject &aOriginal, const SceneObject &aCopy)
{
    // Sibling indices are gathered from the part upwards and followed backwards in the copy: the
    // second child of the first child gives {1, 0}, walked as 0, then 1. A part that is missing or
    // not below the original yields null. The copy must still have its children in the same order.
    std::vector<int32_t> path;
    const Transform *above = aPart ? &aPart->Transform() : nullptr;
    for (; above && above != &aOriginal.Transform(); above = above->Parent()) path.push_back(above->SiblingIndex());
    const Transform *place = above ? &aCopy.Transform() : nullptr;
    for (auto index = path.rbegin(); index != path.rend() && place; ++index) place = place->Child(*index);
    return place ? place->Owner().Get<T>() : nullptr;
}

void ShowOption(const Dropdown::Option *aOption, Label *aLabel, Image *aImage)
{
    if (aLabel) aLabel->SetText(aOption ? aOption->Text : "");
    if (!aImage) return;
    Sprite *sprite = aOption ? aOption->Picture.Get() : nullptr;
    aImage->SetSprite(sprite);
    aImage->SetEnabled(sprite != nullptr);
}

/// Gives it a canvas that lies over the given one, for the same cameras.
void PutOver(SceneObject &aObject, const Canvas &aLower, int32_t aOrder)
{
    aObject.SetLayer(aLower.Owner().Layer());
    auto *canvas = aObject.GetOrAdd<Canvas>();
    canvas->SetSortingLayer(aLower.SortingLayer());
    canvas->Order = aOrder;
    canvas->SetSortedAlone(true);
    aObject.GetOrAdd<GraphicRaycaster>();
}

/// How far it reaches beyond the room along an axis.
float Beyond(const RectTransform &aRect, const RectTransform &aRoom, int aAxis)
{
    const Rect &room = aRoom.Rect();
    float beyond = 0;
    for (const Vector3 &corner : aRect.Corners())
    {
        const float place = aRoom.PointFromWorld(corner)[aAxis];
        beyond = std::max({beyond, room.Position[aAxis] - place, place - room.Max()[aAxis]});
    }
    return beyond;
}

/// To the other side of the parent's middle.
void Mirror(RectTransform &aRect, int aAxis)
{
    Vector2 min = aRect.AnchorMin(), max = aRect.AnchorMax(), pivot = aRect.Pivot(), place = aRect.AnchoredPosition();
    // Anchors 0 and 0.25 become 0.75 and 1, a pivot of 1 becomes 0, and a place of 5 becomes -5.
    // Doing it twice leads back to the old place, which is how KeepInside undoes it.
    min[aAxis] = 1 - std::exchange(max[aAxis], 1 - min[aAxis]);
    pivot[aAxis] = 1 - pivot[aAxis];
    place[aAxis] = -place[aAxis];
    aRect.SetAnchorMin(min);
    aRect.SetAnchorMax(max);
    aRect.SetPivot(pivot);
    aRect.SetAnchoredPosition(place);
}

void KeepInside(RectTransform &aRect, const RectTransform &aRoom)
{
    for (int axis : {0, 1})
    {
        const float beyond = Beyond(aRect, aRoom, axis);
        if (beyond <= 0) continue;
        Mirror(aRect, axis);
        // The other side is kept only if it is better: 30 too far becoming 10 stays, 30 becoming
        // 30 or more is turned back.
        if (Beyond(aRect, aRoom, axis) >= beyond) Mirror(aRect, axis);
    }
}
}

void Dropdown::SetOptions(std::vector<Option> aOptions)
{
    mOptions = std::move(aOptions);
    ShowValue(mValue);
}

void Dropdown::AddOption(const std::string &aText, Sprite *aPicture)
{
    mOptions.push_back({aText, aPicture});
    ShowValue(mValue);
}

void Dropdown::SetValue(int32_t aValue)
{
    const int32_t before = mValue;
    ShowValue(aValue);
    // Compared after clamping: with three options and the last one shown, 9 becomes 2 again and no
    // listener hears of it.
    if (mValue != before) Announce(OnChanged, mValue);
}

void Dropdown::ShowValue(int32_t aValue)
{
    if (!mOptions.empty()) mValue = std::clamp(aValue, 0, int32_t(mOptions.size()) - 1);
    else mValue = std::max(aValue, 0); // the options may be set after it
    ShowOption(size_t(mValue) < mOptions.size() ? &mOptions[size_t(mValue)] : nullptr, Caption.Get(),
               CaptionImage.Get());
}

void Dropdown::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) Open();
}

void Dropdown::OnEnable()
{
    Selectable::OnEnable();
    ShowValue(mValue);
}

void Dropdown::OnDisable()
{
    Selectable::OnDisable();
    Close();
}

SceneObject *Dropdown::CreateList(SceneObject &aTemplate)
{
    return SceneObject::Copy(aTemplate, aTemplate.Transform().Parent());
}

SceneObject *Dropdown::CreateBlocker(Canvas &aOutermost)
{
    SceneObject *blocker = SceneObject::Make("Blocker", &aOutermost.Transform());
    blocker->MakeRect().FillParent();
    // The blocker takes its layer and sorting layer from the list's canvas, so mList must be set
    // and given its canvas before. One order lower, it leaves the rows to be clicked.
    PutOver(*blocker, *mList->Get<Canvas>(), LIST_ORDER - 1);
    blocker->Add<Image>()->SetColor({0, 0, 0, 0});
    auto *button = blocker->Add<Button>();
    button->Transition = ETransition::NONE;
    button->OnClick.Add(Bind(this, &Dropdown::Close));
    return blocker;
}

void Dropdown::Open()
{
    const Canvas *canvas = Owner().GetAbove<Canvas>();
    if (mList || !IsActive() || !CanInteract() || !Template || !canvas) return;
    auto *sample = Template->GetBelow<Toggle>(true);
    SceneObject *list = sample ? CreateList(*Template) : nullptr;
    const Toggle *first = list ? InCopy(Ref<Toggle>(sample), *Template, *list) : nullptr;
    if (!first)
    {
        Destroy(list);
        throw std::logic_error("the list of " + ToText() + " has no toggle for its options");
    }
    SceneObject &item = first->Owner();
    auto &outermost = const_cast<Canvas &>(canvas->Outermost());
    while (!canvas->IsSortedAlone() && canvas->Above()) canvas = canvas->Above();

    mList = list;
    list->SetActive(true);
    PutOver(*list, *canvas, LIST_ORDER);
    for (int32_t i = 0; i < std::ssize(mOptions); ++i)
    {
        SceneObject *copy = SceneObject::Copy(item, item.Transform().Parent());
        ShowOption(&mOptions[size_t(i)], InCopy(ItemText, sample->Owner(), *copy),
                   InCopy(ItemImage, sample->Owner(), *copy));
        auto *toggle = copy->Get<Toggle>();
        // Marked before the listener is added, so that this can't count as a choice.
        toggle->ShowOn(i == mValue);
        toggle->OnChanged.Add([self = Ref<Dropdown>(this), i](bool) { self->Choose(i); });
        copy->SetActive(true);
    }
    item.SetActive(false);
    // Arranged at once, since KeepInside measures the corners and needs the rows in place.
    Layout::Arrange(list->MakeRect());
    KeepInside(list->MakeRect(), outermost.Owner().MakeRect());
    mBlocker = CreateBlocker(outermost);
}

// Comes from a change of a row's toggle, whether it went on or off. Choosing the shown option
// again closes the list but announces nothing, as the value is the same.
void Dropdown::Choose(int32_t aValue)
{
    Close();
    const int32_t before = mValue;
    ShowValue(aValue);
    // Back from its list, before a listener selects what comes next.
    EventSystem::Select(&Owner());
    if (mValue != before) Announce(OnChanged, mValue);
}

void Dropdown::Close()
{
    Destroy(mList);
    Destroy(mBlocker);
    // IsOpen goes by mList, so it is false from here, and Open can build a new list.
    mList = mBlocker = nullptr;
}
}
