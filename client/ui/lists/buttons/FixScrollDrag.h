#pragma once

#include "client/ui/input/UIEventListener.h"
#include "client/ui/lists/slidewell/Slidewell.h"

namespace Quillmark::UI
{
/// On a button in a list: drags that begin there move the list, and don't click the button.
class FixScrollDrag : public Engine::Component,
                      public Engine::IPotentialDrag,
                      public Engine::IBeginDrag,
                      public Engine::IDrag,
                      public Engine::IEndDrag
{
public:
    /// The list; by itself it finds the nearest one above.
    Engine::Ref<Engine::ScrollRect> scrollView;
    /// What makes the list's rows, and is to know when drags begin and end: by itself, the one on the list's object.
    Engine::Ref<SlidewellUI::Slidewell::Slidewell> slidewell;
    /// An older name for the list, which `scrollView` takes over.
    Engine::Ref<Engine::ScrollRect> draggablePanel;
    bool bEnable = true;
    /// Tells the scripts that listen to the list, too.
    bool bScrollEnable = false;
    /// The button can be clicked even so.
    bool cDragClick = false;

    void QuillButtonEnable(bool aEnable);
    void StopMove(Engine::PointerEvent &aEvent);
    Lua::UIEventListener *ScrollListener() const;

    void OnPotentialDrag(Engine::PointerEvent &aEvent) override;
    void OnBeginDrag(Engine::PointerEvent &aEvent) override;
    void OnDrag(Engine::PointerEvent &aEvent) override;
    Engine::SceneObject *LeavesTo(const Engine::PointerEvent &aEvent) const override
    {
        return Forwards() ? scrollView->LeavesTo(aEvent) : nullptr;
    }
    void OnEndDrag(Engine::PointerEvent &aEvent) override;
    void OnEnable() override { FindList(); }
    void OnParentChanged() override { FindList(); }
    void OnDisable() override;

private:
    void FindList();
    /// Also to a list that is switched off, which doesn't move: who swipes over it means no click.
    bool Forwards() const { return bEnable && scrollView; }
    Engine::Component *Rows() const;

    Engine::Ref<Engine::ScrollRect> mFound;
    bool mIsDragging = false, mIsOff = false;
    bool mWasInteractable = true; // the button's toggle, before it was switched off
};
}
