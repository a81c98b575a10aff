/*
 * Lets a chest play a clip that calls methods by name, and checks what such calls change: the
 * material of its icon, the effects below it and the listeners that Lua scripts registered. The
 * fixture loads the chest, hangs effects under it and starts the clip; the tests then let time
 * pass and check the middle pixel, the Lua globals or what `hear` noted. The globals that the
 * constructor sets, such as `events`, `first` and `lid`, are shared by all scripts of a test.
 */
#include "EffectPage.h"

#include "client/ui/effects/AnimationCustomEvt.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
/// A chest that scripts know by its `events`. Its clip "open" has an event after each second.
class AnimationEvents : public EffectPage
{
protected:
    // Both the Animation and the Animator can play "open", so either may raise its events. The
    // controller enters "Open" from "Shut", which has no clip, by a trigger, and from "Idle",
    // whose clip has no events, by the trigger or by "Pull" above 0.
    AnimationEvents()
        : EffectPage(
              {{"UI/red.shader", "#pragma fragment\nvoid main() { result = vec4(1.0, 0.0, 0.0, 1.0); }"},
               {"UI/red.mat", R"({ "type": "Engine.Material", "Shader": "Assets/GameResources/UI/red.shader" })"},
               {"UI/open.anim", R"({ "type": "Engine.AnimationClip", "Events": [
                           { "Time": 1, "Method": "ChangeMaterial", "Argument": "Icon,UI/red.mat" },
                           { "Time": 2, "Method": "ChangeMaterial", "Argument": "Icon,Default" },
                           { "Time": 3, "Method": "PlayUIEffect", "Argument": "Glow" },
                           { "Time": 4, "Method": "StopUIEffect", "Argument": "Glow" },
                           { "Time": 5, "Method": "PlayChildUIEffect", "Argument": "Lid" },
                           { "Time": 6, "Method": "PlayShake", "Argument": "1,1,1,1" },
                           { "Time": 7, "Method": "CallCustomEvent", "Argument": "isOpen" }] })"},
               {"UI/chest.controller", R"({ "type": "Engine.AnimatorController", "States": [{ "Name": "Shut" },
                           { "Name": "Idle", "Clip": "Assets/GameResources/UI/idle.anim" },
                           { "Name": "Open", "Clip": "Assets/GameResources/UI/open.anim" }],
                           "Transitions": [{ "From": "Shut", "To": "Open", "Trigger": "Open" },
                                           { "From": "Idle", "To": "Open", "Trigger": "Open" },
                                           { "From": "Idle", "To": "Open", "Parameter": "Pull", "Above": 0 }] })"},
               {"UI/idle.anim", R"({ "type": "Engine.AnimationClip", "Length": 1 })"},
               {"UI/Chest.objtpl", R"({ "name": "Chest", "rect": {},
                           "components": [{ "type": "Engine.Animation", "PlaysAtStart": false,
                                            "Clips": ["Assets/GameResources/UI/open.anim"] },
                                          { "type": "Engine.Animator", "Controller": "Assets/GameResources/UI/chest.controller" },
                                          { "type": "Quillmark.Framework.UI.AnimationCustomEvt" }],
                           "children": [{ "name": "Icon", "rect": { "SizeDelta": [100, 100] },
                                          "components": [{ "type": "Engine.Image", "Color": "#0000ff" }] }] })"}})
    {
        // Three effects share the name "Glow", so that a call by name has to reach `first` and
        // `second` but not the inactive `hidden`. `hinge` lies below `lid` to show that
        // PlayChildUIEffect goes deeper.
        Run(R"lua(
            events = ResourceManager.AssetManager.instance:SyncLoadObj("UI/Chest.objtpl", page.Transform)
                :Get(UI.AnimationCustomEvt)
            function add(name, parent)
                local effect = Engine.SceneObject(name, parent):Add(UI.UIEffect)
                effect.mDefaultAssetPath = "Effect/UI/haze.objtpl"
                effect:PreviousCreateEffObject(effect.mDefaultAssetPath)
                return effect
            end
            first, second = add("Glow", events.Transform), add("Glow", events.Transform)
            hidden = add("Glow", events.Transform)
            hidden.Owner.Active = false
            lid = add("Lid", events.Transform)
            hinge = add("Hinge", lid.Transform)
            function plays(effect) return effect.mEffObject.Active end
        )lua");
        // `plays` indexes mEffObject, which is an error in Lua while that is nil, so all five must
        // have loaded before a test asks.
        Until("first.mEffObject and second.mEffObject and hidden.mEffObject and lid.mEffObject and hinge.mEffObject");
        Run("events.Owner:Get(Engine.Animation):Play('open')");
        // From here each Pass(1) ends midway between two events, at 1.5, 2.5, 3.5 seconds and so
        // on, so the short frames that Look() adds don't carry the clip over an event.
        Pass(0.5);
    }
    // This runs before the destructor of EffectPage, which expects the effects and held assets to
    // be as many as before the page opened.
    ~AnimationEvents() override { Run("ResourceManager.AssetManager.instance:DestroyObj(events.Owner)"); }
};
}

TEST_F(AnimationEvents, ChangeAndPlayWhatTheirClipsName)
{
    constexpr Pixel RED(255, 0, 0, 255), BLUE(0, 0, 255, 255);
    Run("events:RegisterEvtListener('isOpen', function() hear('wrong') end)");
    // This listener takes the place of the one before it under the same name: "wrong" must not be
    // heard at the end.
    Run("events:RegisterEvtListener('isOpen', function() hear('open') end)");
    EXPECT_EQ(Look(), BLUE);
    Pass(1);
    EXPECT_EQ(Look(), RED);
    Pass(1);
    EXPECT_EQ(Look(), BLUE);
    Pass(1);
    Run("assert(plays(first) and plays(second) and not plays(hidden) and not plays(lid))");
    Pass(1);
    Run("assert(not plays(first) and not plays(second))");
    Pass(1);
    Run("assert(plays(lid) and plays(hinge))");
    // From 5.5 to 7.5 seconds, past the shake at 6 and the custom event at 7.
    Pass(2);
    EXPECT_EQ(Heard(), "open ");
}

TEST_F(AnimationEvents, AreToldThoughTheirRowIsFilledAnewMeanwhile)
{
    auto *events = Lua().Globals().Get<Quillmark::Framework::UI::AnimationCustomEvt *>("events");
    Run(R"lua(
        clips, states = events.Owner:Get(Engine.Animation), events.Owner:Get(Engine.Animator)
        clips:Stop())lua");
    // Each entry starts "open" by another route. The one that destroys the Animator has to come
    // last, as the others still use `states`.
    for (const std::string how :
         {"states:Play('Open', 0)", "states:Play('Shut', 0) states:SetTrigger('Open')",
          "states:Play('Idle', 3) states:SetTrigger('Open')", "states:Play('Idle', 3) states:Set('Pull', 1)",
          "states:Destroy() clips:Play('open')"})
    {
        SCOPED_TRACE(how);
        const std::string open = "events:RegisterEvtListener('isOpen', function() hear('open') end) " + how;
        Run(open);
        // The listeners are forgotten after the clip has started but before its event at 7
        // seconds. That run must still tell the one it started with, and only once.
        events->ForgetListeners();
        Pass(7.5);
        EXPECT_EQ(Heard(), "open ");
        events->ForgetListeners();
        Run("events:CallCustomEvent('isOpen')");
        EXPECT_EQ(Heard(), "") << "it waits for nothing any more";

        Run("events:RegisterEvtListener('isOpen', function() hear('open') end)");
        // With OnPooled the listener stays; the plain EndUse below takes it away.
        EndUse(events->Owner(), &IReused::OnPooled);
        Run("events:CallCustomEvent('isOpen')");
        EXPECT_EQ(Heard(), "open ") << "it comes from a pool, whose scripts have added it once";
        EndUse(events->Owner());
        Run("events:CallCustomEvent('isOpen')");
        EXPECT_EQ(Heard(), "") << "the row shows another entry";
    }
}

TEST_F(AnimationEvents, LeaveCopiesTheirMaterials)
{
    // The copy is made while the icon wears its changed material. Each image must then hold a
    // material of its own, so that going back to "Default" on one side leaves the other as it is.
    Run(R"lua(
        events:ChangeMaterial("Icon,UI/red.mat")
        local copy = Engine.SceneObject.Copy(events.Owner, page.Transform)
        own = events.Transform:Find("Icon").Owner:Get(Engine.Image)
        others = copy.Transform:Find("Icon").Owner:Get(Engine.Image)
        assert(own.Material and others.Material and own.Material ~= others.Material)
        events:ChangeMaterial("Icon,Default")
        assert(not own.Material and others.Material)
        copy:Get(UI.AnimationCustomEvt):ChangeMaterial("Icon,Default")
        assert(not others.Material)
        copy:Destroy()
    )lua");
}

TEST_F(AnimationEvents, LetPassWhatNothingAnswersTo)
{
    // The argument needs two parts, as in "Icon,UI/red.mat"; these calls give one, three and none.
    Run("events:ChangeMaterial('Icon'); events:ChangeMaterial('Icon,a,b'); events:ChangeMaterial()");
    Run("events:PlayUIEffect('Sail'); events:PlayChildUIEffect('Sail'); events:PlayUIEffect3D('Glow')");
    Run("events:PlayScrollFadeIn('Icon'); events:BreakScrollFadeIn(nil); events:CallCustomEvent('sunk')");
    const ExpectedLine play("PlayUIEffect Err. Object is null!"), stop("PlayUIEffect Err. Invalid Effect Object Name!"),
        audio("PlayAudio Err. Invalid Audio Event Name!"), function("Register event error! Func is null!"),
        unknown("Register event sunk first!");
    Run("events:PlayUIEffect(''); events:StopUIEffect(''); events:PlayAudio(''); events:RegisterEvtListener('sunk', "
        "nil)");
    // The registration with nil above was refused, so "sunk" is still unknown here.
    Run("events:UnregisterEvtListener('sunk')");
}
