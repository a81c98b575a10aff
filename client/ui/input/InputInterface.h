#pragma once

#include "client/core/Singleton.h"
#include "client/ui/input/GestureHandlers.h"
#include "engine/core/Delegate.h"

namespace Engine
{
class GestureSystem;
class Recogniser;
}

/// Tells its listeners of the taps, drags and pinches that players make anywhere on the screen. The scene's
/// `Engine::GestureSystem` and its recognisers find them.
///
/// `fingerIndex` is the number of the gesture's first finger, places are pixels of the screen, and free events also
/// tell whether the finger is over a page.
class InputInterface : public Quillmark::Framework::Singleton<InputInterface>
{
public:
    using Point = const Engine::Vector2 &;
    using Fingers = const std::vector<Engine::Finger> &;
    template <class... Args>
    using Listeners = Engine::Delegate<void(int32_t fingerIndex, Point fingerPos, Args...)>;

    using OnClickDown = Listeners<>;
    using OnClickUp = Listeners<>;
    using OnClickMore = Listeners<>;
    using OnClick = Listeners<>;
    using OnDragBegin = Listeners<Fingers>;
    using OnDragMove = Listeners<Point, Fingers>; // how far since the last time
    using OnDragEnd = Listeners<Fingers>;
    using OnZoomBegin = Listeners<float>; // how much further apart
    using OnZoom = Listeners<float>;
    using OnZoomEnd = Listeners<>;
    using OnFreeClickDown = Listeners<bool>; // whether it is over a page
    using OnFreeClickUp = Listeners<bool>;
    using OnFreeDragBegin = Listeners<bool>;
    using OnFreeDragMove = Listeners<Point, bool>;
    using OnFreeDragEnd = Listeners<bool>;

    using Singleton::Init;
    /// Listens to the scene's recognisers; while some are missing, `Update` looks for them again. Always true.
    bool Init();
    /// Every frame.
    void Update();
    /// Whether there are gestures at all. Nothing while it has found no `GestureSystem`.
    void SetEnable(bool val);
    /// Whether the first finger, or else the mouse, is over a page. Fingers also are while an object of one is
    /// selected.
    static bool IsOnUI();
    static bool IsOnUI(const Engine::Finger &aFinger);
    /// Forgets all listeners, and the fingers that are down.
    void Clear();

    // A listener that is there twice is told twice, and taken out once at a time.
    void RegisterClickDown(const OnClickDown &aListener) { clickDown += aListener; }
    void UnRegisterClickDown(const OnClickDown &aListener) { clickDown -= aListener; }
    void RegisterClickUp(const OnClickUp &aListener) { clickUp += aListener; }
    void UnRegisterClickUp(const OnClickUp &aListener) { clickUp -= aListener; }
    void RegisterClickMore(const OnClickMore &aListener) { clickMore += aListener; }
    void UnRegisterClickMore(const OnClickMore &aListener) { clickMore -= aListener; }
    void RegisterOnClick(const OnClick &aListener) { onclick += aListener; }
    void UnRegisterOnClick(const OnClick &aListener) { onclick -= aListener; }
    void RegisterOnDragBegin(const OnDragBegin &aListener) { dragBegin += aListener; }
    void UnRegisterOnDragBegin(const OnDragBegin &aListener) { dragBegin -= aListener; }
    void RegisterOnDragEnd(const OnDragEnd &aListener) { dragEnd += aListener; }
    void UnRegisterOnDragEnd(const OnDragEnd &aListener) { dragEnd -= aListener; }
    void RegisterOnDragMove(const OnDragMove &aListener) { dragMove += aListener; }
    void UnRegisterOnDragMove(const OnDragMove &aListener) { dragMove -= aListener; }
    void RegisterOnDrag2FMove(const OnDragMove &aListener) { dragMove2F += aListener; }
    void UnRegisterOnDrag2FMove(const OnDragMove &aListener) { dragMove2F -= aListener; }
    void RegisterOnZoomBegin(const OnZoomBegin &aListener) { zoomBegin += aListener; }
    void UnRegisterOnZoomBegin(const OnZoomBegin &aListener) { zoomBegin -= aListener; }
    void RegisterOnZoomDoing(const OnZoom &aListener) { zoomDoing += aListener; }
    void UnRegisterOnZoomDoing(const OnZoom &aListener) { zoomDoing -= aListener; }
    void RegisterOnZoomEnd(const OnZoomEnd &aListener) { zoomEnd += aListener; }
    void UnRegisterOnZoomEnd(const OnZoomEnd &aListener) { zoomEnd -= aListener; }
    void RegisterFreeClickUp(const OnFreeClickUp &aListener) { freeClickUp += aListener; }
    void UnRegisterFreeClickUp(const OnFreeClickUp &aListener) { freeClickUp -= aListener; }
    void RegisterOnFreeClickDown(const OnFreeClickDown &aListener) { freeClickDown += aListener; }
    void UnRegisterOnFreeClickDown(const OnFreeClickDown &aListener) { freeClickDown -= aListener; }
    void RegisterOnFreeDragBegin(const OnFreeDragBegin &aListener) { freeDragBegin += aListener; }
    void UnRegisterOnFreeDragBegin(const OnFreeDragBegin &aListener) { freeDragBegin -= aListener; }
    void RegisterOnFreeDragEnd(const OnFreeDragEnd &aListener) { freeDragEnd += aListener; }
    void UnRegisterOnFreeDragEnd(const OnFreeDragEnd &aListener) { freeDragEnd -= aListener; }
    void RegisterOnFreeDragMove(const OnFreeDragMove &aListener) { freeDragMove += aListener; }
    void UnRegisterOnFreeDragMove(const OnFreeDragMove &aListener) { freeDragMove -= aListener; }

private:
    friend OnClickHandler;
    friend DragHandler;
    friend FreeDragHandler;
    friend OnFreeClickHandler;
    friend PinchHandler;

    using Callback = Engine::Delegate<void(const Engine::Gesture &)>;

    /// False if a recogniser is missing.
    bool Subscribe();
    void Unsubscribe();

    Engine::Ref<Engine::GestureSystem> mGestureMain;
    std::vector<std::pair<Engine::Ref<Engine::Recogniser>, Callback>> mSubscriptions;
    bool mUpdateInit = false; // recognisers are missing

    OnClickDown clickDown;
    OnClickUp clickUp;
    OnClickMore clickMore;
    OnClick onclick;
    OnDragBegin dragBegin;
    OnDragEnd dragEnd;
    OnDragMove dragMove, dragMove2F;
    OnFreeClickUp freeClickUp;
    OnFreeDragBegin freeDragBegin;
    OnFreeDragEnd freeDragEnd;
    OnFreeDragMove freeDragMove;
    OnFreeClickDown freeClickDown;
    OnZoomBegin zoomBegin;
    OnZoomEnd zoomEnd;
    OnZoom zoomDoing;

    OnClickHandler onclickHandler;
    DragHandler dragHandler, drag2FHandler;
    FreeDragHandler freeDragHandler;
    OnFreeClickHandler freeClickHandler;
    PinchHandler pinchHandler;
};
