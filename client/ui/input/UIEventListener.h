#pragma once

#include "client/ui/widgets/QuillButton.h"
#include "engine/lua/LuaTable.h"
#include "engine/ui/Slider.h"

namespace Quillmark::Lua
{
/// Tells scripts what the player does with an object: one function for each kind of event, which gets the object and
/// what the event is about. Clicks come at most twice a second, and not after a long press.
class UIEventListener : public Engine::Component,
                        public Engine::IPointerEnter,
                        public Engine::IPointerExit,
                        public Engine::IPointerDown,
                        public Engine::IPointerUp,
                        public Engine::IPointerClick,
                        public Engine::IBeginDrag,
                        public Engine::IDrag,
                        public Engine::IEndDrag,
                        public Engine::ISelect,
                        public Engine::IDeselect,
                        public Engine::IUpdateSelected,
                        public Engine::ISubmit
{
public:
    using Event = std::shared_ptr<Engine::PointerEvent>;
    template <class... Args>
    using Callback = Engine::Delegate<void(Engine::SceneObject *go, Args...)>;
    using VoidDelegate = Callback<>;
    using BoolDelegate = Callback<bool>;
    using FloatDelegate = Callback<float>;
    using IntDelegate = Callback<int32_t>;
    using StringDelegate = Callback<const std::string &>;
    using PointerEventDataDelegate = Callback<const Event &>;
    using PositionDelegate = Callback<const Event &>;
    using Vector2Delegate = Callback<const Engine::Vector2 &>;

    enum class CustomUIEventTriggerType : int32_t
    {
        None,
        OnSubmit,
        OnClick,
        onClickPosition,
        OnHover,
        OnToggleChanged,
        OnSliderChanged,
        OnScrollbarChanged,
        OnDrapDownChanged,
        OnInputFieldChanged,
        OnLongPress,
        OnPointerDown,
        OnPointerUp,
        OnDrag,
        OnBeginDrag,
        OnEndDrag,
        OnScrollRectChanged,
        OnGlyphInputValueChanged,
    };
    using Function = std::shared_ptr<const Engine::Callable>;

    /// The object's listener, made if need be; none without an object.
    static UIEventListener *Get(Engine::SceneObject *aObj);
    /// Only one that is there, on an object with something to be seen.
    static UIEventListener *getListener(Engine::SceneObject *aObj);

    /// In place of the function for that kind of event, one of `CustomUIEventTriggerType`; others are nothing.
    static void SetLuaEvent(Engine::SceneObject *aObj, const Function &aFunc, int32_t aType);
    /// The same for one kind.
    template <CustomUIEventTriggerType Kind>
    static void SetEvent(Engine::SceneObject *aObj, const Function &aFunc)
    {
        SetLuaEvent(aObj, aFunc, int32_t(Kind));
    }
    /// Clicks of several: a list of pairs, each an object and its function.
    static void SetGroupOnClickLuaEvent(const Engine::LuaTable &aTabEvent);

    // Beside whatever else listens to the control itself.
    static void SetLuaButtonClick(QuillButton *aButton, const VoidDelegate &aFunc);
    static void ClearButtonCB(QuillButton *aButton);
    static void SetLuaSliderValueChange(Engine::Slider *aSlider, const Engine::Delegate<void(float)> &aFunc);
    static void ClearSliderCB(Engine::Slider *aSlider);

    static void ClearPointerUp(Engine::SceneObject *aObj);
    /// All but the beginning of drags.
    static void ClearListener(Engine::SceneObject *aObj);
    static void ClearDragListener(Engine::SceneObject *aObj);
    /// Has no effect.
    static void SetEffectFinishLuaEvent(Engine::SceneObject *, const Function &) {}

    /// Seconds until a press is a long one.
    float durationThreshold = 0.15f;
    /// Clicks may follow each other at any pace.
    bool allowClickingSuccession = false;
    /// Otherwise it hears no clicks.
    bool bEnable = true;

    VoidDelegate onSubmit, onClick, onLongPress, onPointerDown, onPointerUp;
    PositionDelegate onClickPosition;
    BoolDelegate onHover, onToggleChanged;
    FloatDelegate onSliderChanged, onScrollbarChanged;
    IntDelegate onDrapDownChanged;
    StringDelegate onInputFieldChanged, onGlyphInputValueChanged;
    PointerEventDataDelegate onDrag, onBeginDrag, onEndDrag;
    Vector2Delegate onScrollRectChanged;

    bool CheckCanClick() const;
    bool CheckCanClickPos() const { return bool(onClickPosition); }
    bool CheckCanToggleChanged() const { return bool(onToggleChanged); }
    void OnScrollRectChanged(const Engine::Vector2 &aVec2) { onScrollRectChanged(&Owner(), aVec2); }

    void OnPointerEnter(Engine::PointerEvent &aEvent) override;
    void OnPointerExit(Engine::PointerEvent &aEvent) override;
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnPointerClick(Engine::PointerEvent &aEvent) override;
    void OnBeginDrag(Engine::PointerEvent &aEvent) override;
    void OnDrag(Engine::PointerEvent &aEvent) override;
    void OnEndDrag(Engine::PointerEvent &aEvent) override;
    void OnSelect() override;
    void OnDeselect() override { OnUpdateSelected(); }
    void OnUpdateSelected() override;
    void OnSubmit() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void TellSlider();

    bool mIsPointerDown = false, mLongPressTriggered = false;
    double mTimePressStarted = 0, mLastClickTime = 0;
    std::vector<Engine::PointerEvent> mDrags; // under way, each with the event that began it
};
}
