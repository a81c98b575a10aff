#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
/// What something asks for its rect, along one axis. Below 0, it doesn't care.
struct Wish
{
    /// It can't do with less.
    float Least = -1;
    /// This is all it needs.
    float Preferred = -1;
    /// Its share of what is left over.
    float Flexible = -1;
};

/// The base of components that live on a canvas. It makes its object's transform a rect.
class UIPart : public Component
{
public:
    RectTransform &Rect() const { return Owner().MakeRect(); }

    // The steps of a layout, for each axis: 0 across, 1 up.
    /// From the innermost objects out, before anything is placed.
    virtual void Measure(int32_t /*aAxis*/) {}
    /// Right after that: sets its own size, which those above then measure.
    virtual void Fit(int32_t /*aAxis*/) {}
    virtual Wish Wants(int32_t /*aAxis*/) const { return {}; }
    /// The wishes with the highest count.
    virtual int32_t WishPriority() const { return 0; }
    /// From the outermost objects in: places its children.
    virtual void Arrange(int32_t /*aAxis*/) {}
    /// Whether it sets sizes or places, and needs to know when something asks for another size.
    virtual bool IsArranging() const { return false; }

    /// What it wants has changed.
    void MarkLayout() const;

    void OnCreate() override { Rect(); }
    void OnEnable() override { MarkLayout(); }
    void OnDisable() override { MarkLayout(); }
    void OnParentChanged() override { MarkLayout(); }

protected:
    /// Writes a field, and says whether that changed anything.
    template <class T>
    static bool Store(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (aField == aValue) return false;
        aField = aValue;
        return true;
    }

    /// Stores what sizes and places follow from.
    template <class T>
    void Change(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (Store(aField, aValue)) MarkLayout();
    }
};
}
