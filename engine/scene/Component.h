#pragma once

#include "engine/core/Console.h"

#include <array>
#include <memory>

namespace Engine
{
class Routine;
class SceneObject;
class Transform;

/// The hooks that the frame loop calls for many components at once. A class that has none of them costs nothing there.
enum class EFrameHook : uint8_t
{
    START,
    STEP,
    UPDATE,
    LATE_UPDATE,
    COUNT,
};

/// Further hooks that are called often, and only where a class has them.
enum class ECameraHook : uint8_t
{
    VIEW = uint8_t(EFrameHook::COUNT), // OnVisible, OnInvisible
    DRAW,
};

/// A piece of behaviour on a scene object. Classes override the hooks they need, publicly, and are made known by
/// `Describe`; what the description lists can be set in templates before `OnCreate` runs.
///
/// An exception that leaves a hook is logged, ends that call alone, and nothing else.
class Component : public Object
{
public:
    /// The scene object it is on. Its name is the component's name too.
    SceneObject &Owner() const { return *mOwner; }
    Engine::Transform &Transform() const { return *mTransform; }
    const std::string &Name() const override;
    void SetName(std::string aName) override;

    bool Enabled() const { return mEnabled; }
    void SetEnabled(bool aEnabled);
    /// Enabled, on an object that is active together with all above it.
    bool IsActive() const { return mActive; }

    /// Runs the routine's first step at once and the others as their waits end. It ends with the component, and when
    /// the object is deactivated; on an inactive object it does not start. The number stops it.
    int64_t Start(Routine aRoutine);
    /// Stops a routine, or a call that was to come later.
    static void Stop(int64_t aNumber);
    void StopRoutines();

    /// Calls the function after so many seconds of game time, and then again and again if aEvery is above 0: at most
    /// once a frame, and in step with the first time. It ends with the component. The number stops it.
    int64_t CallLater(Delegate<void()> aFunction, double aDelay, double aEvery = 0);
    /// The same for a described method without parameters.
    int64_t CallLater(const std::string &aMethod, double aDelay, double aEvery = 0);

    /// Once, when the object is first active, inside the call that adds the component.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    /// Once, before the first frame hook.
    virtual void OnStart() {}
    /// Every physics step, at a fixed rate of game time.
    virtual void OnStep() {}
    virtual void OnUpdate() {}
    /// After all updates and animations.
    virtual void OnLateUpdate() {}
    /// Only if `OnCreate` ran.
    virtual void OnDestroy() {}

    virtual void OnPause(bool) {}
    virtual void OnFocus(bool) {}
    virtual void OnQuit() {}
    virtual void OnLowMemory() {}

    /// The object, or one above it, has another parent.
    virtual void OnParentChanged() {}
    /// Another child, one less, or another order.
    virtual void OnChildrenChanged() {}
    /// The object's rect has another size, or lies elsewhere around its pivot.
    virtual void OnResized() {}
    /// A child was switched on or off, or its rect was given another size.
    virtual void OnChildChanged() {}
    /// An animation has written fields of this object's components.
    virtual void OnAnimated() {}

    /// A renderer of the object came into some camera's view, or the last one left the last camera's. One that has
    /// heard that it is visible hears of the end too, also when that comes from being switched off.
    virtual void OnVisible() {}
    virtual void OnInvisible() {}
    /// A camera is about to draw the object's renderer.
    virtual void OnDraw(Component & /*aCamera*/) {}
    /// The camera on this object is about to choose what it draws.
    virtual void OnCull() {}

    /// Hears of a field that can't work, though its value fits: "luaParts[1].PartType", and what is wrong.
    using Complaints = std::function<void(const std::string &aField, const std::string &aReason)>;
    /// Somebody packs the template that it belongs to.
    virtual void OnPack(const Complaints & /*aTell*/) const {}

    /// "Sample.Sailor.OnUpdate on "Ship"", for log lines about one of its methods.
    std::string CallName(std::string_view aMethod) const;

protected:
    Component() = default;
    void OnEnd() override;

private:
    friend class Copier;
    friend class FrameHooks;
    friend class Routines;
    friend class SceneObject;
    friend class Transform;

    enum class EStage : uint8_t
    {
        NEW,
        CREATING,
        CREATED,
        STARTED,
        DESTROYED,
    };

    template <auto Hook>
    void Run();
    void Create();
    /// Enables or disables it, as its switch and its object say.
    void Settle();
    void SayGoodbye();

    using Places = std::array<uint32_t, size_t(EFrameHook::COUNT)>;

    bool mEnabled = true;
    bool mActive = false;
    bool mHasRoutines = false;
    EStage mStage = EStage::NEW;
    SceneObject *mOwner = nullptr;
    Engine::Transform *mTransform = nullptr; // of the owner
    std::unique_ptr<Places> mPlaces;         // in the lists of FrameHooks, from 1
};

template <class T, class M>
T *HookOwner(M T::*);

/// Calls the hook of each component that is active and has it: one of Component's, or of an interface that some
/// components implement. A hook may end any of them; what one throws is logged. False if none has it.
template <auto Hook, class... Args>
bool Tell(const std::vector<Component *> &aComponents, Args &&...aArgs)
{
    bool told = false;
    for (Component *component : aComponents)
    {
        if (!component->IsActive()) continue;
        auto *listener = dynamic_cast<decltype(HookOwner(Hook))>(component);
        if (!listener) continue;
        Guard([&] { return component->CallName(NameOf<Hook>()); }, [&] { (listener->*Hook)(aArgs...); });
        told = true;
    }
    return told;
}

/// The frame and camera hooks that T or a class between it and Component overrides, a bit each.
template <class T>
uint32_t MarksOf(const Component *)
{
    using Hook = void (Component::*)();
    using CameraHook = void (Component::*)(Component &);
    auto bit = [](bool aOverridden, auto aHook) { return uint32_t(aOverridden) << int(aHook); };
    return bit(!std::is_same_v<decltype(&T::OnStart), Hook>, EFrameHook::START) |
           bit(!std::is_same_v<decltype(&T::OnStep), Hook>, EFrameHook::STEP) |
           bit(!std::is_same_v<decltype(&T::OnUpdate), Hook>, EFrameHook::UPDATE) |
           bit(!std::is_same_v<decltype(&T::OnLateUpdate), Hook>, EFrameHook::LATE_UPDATE) |
           bit(!std::is_same_v<decltype(&T::OnVisible), Hook> || !std::is_same_v<decltype(&T::OnInvisible), Hook>,
               ECameraHook::VIEW) |
           bit(!std::is_same_v<decltype(&T::OnDraw), CameraHook>, ECameraHook::DRAW);
}
}
