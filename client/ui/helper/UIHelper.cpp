/*
 * Registers one table of functions for scripts, gathered from the helper classes and from small
 * functions defined here. Those here check for null or for a missing instance and then pass the
 * call on, so a script's call at a bad moment does nothing instead of crashing. The two at the end
 * throw instead. Registration happens while the program's static objects are built, and nothing
 * else in here has to be called for it.
 */
#include "client/objects/EngineExtension.h"
#include "client/ui/backdrops/MainCityDrag.h"
#include "client/ui/backdrops/ScreenCaptureAgent.h"
#include "client/ui/binding/CreateLuaPartHelper.h"
#include "client/ui/helper/ImageSprites.h"
#include "client/ui/helper/PlayerDevice.h"
#include "client/ui/helper/Rects.h"
#include "client/ui/helper/ScreenObjects.h"
#include "client/ui/helper/TextCuts.h"
#include "client/ui/helper/UnderPointer.h"
#include "client/ui/sprites/AtlasSprites.h"
#include "client/ui/sprites/LocalizationAltas.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::LocalizationAltas;

namespace Quillmark::UI
{
/// What scripts need for their screens, under one name.
struct UIHelper
{
};

namespace
{
LuaTable CreateTempObj(SceneObject *aTemplate, Transform *aParent, const Delegate<void()> &)
{
    return CreateLuaPartHelper::CreateTempLuaPart(aTemplate, aParent);
}

void ClearLuaItemListner(LuaPart *aPart)
{
    // A null part is passed over, so scripts may clear one that they never made.
    if (aPart) aPart->ClearItems();
}

void RemoveLuaItemEvent(const LuaPart::Item &aItem)
{
    // Items can be empty, so each is tested before its listeners are removed.
    if (aItem) aItem->RemoveListeners();
}

void ClearSpecialComponentState(const LuaPart::Item &aItem)
{
    if (aItem) aItem->SwitchOff();
}

// The agent both makes the routine and starts it; making it alone wouldn't run it. Without an
// agent nothing is started, and the callback isn't called from here.
void ScreenCapture(const Vector2 &aCenter, const Vector2 &aSize, const std::string &aPhotoName,
                   const ScreenCaptureAgent::PhotoCallback &aCallback)
{
    // It runs the routine itself: photos are taken while all screens are switched off, too.
    if (auto *agent = ScreenCaptureAgent::Instance())
        agent->Start(agent->ScreenCapture(aCenter, aSize, aPhotoName, aCallback));
}

void SetTexture(RawImage *aRawImage, const std::string &aPhotoName)
{
    // Without an agent the image keeps what it shows.
    if (const auto *agent = ScreenCaptureAgent::Instance()) agent->SetTexture(aRawImage, aPhotoName);
}

void SaveTexture(const std::string &aPhotoName, const ScreenCaptureAgent::PathCallback &aCallback)
{
    // Without an agent the callback is never called, so a script that waits for it would wait
    // forever.
    if (auto *agent = ScreenCaptureAgent::Instance()) agent->SaveTexture(aPhotoName, aCallback);
}

void SetDragPosition(float aPosition)
{
    // Without a current city the position is dropped, not kept for the next one.
    if (MainCityDrag *city = MainCityDrag::Current()) city->SetDragPosition(aPosition);
}

/// Of 4.0 it is "4": numbers become texts for players on their way from Lua.
std::string NumberText(const std::string &aNumber) { return aNumber; }

// Scripts of this family name these two, and have other ways to what they would do.
void SetUILock(bool) { throw std::logic_error("SetUILock isn't implemented: switch UIProxy.Instance.system off"); }

// Throws whatever it is given, so a script learns of it at the call instead of going on with a
// wrong point.
void ScreenPointToLocalPointInRectangle(const Value &, const Value &)
{
    throw std::logic_error("ScreenPointToLocalPointInRectangle isn't implemented: take Engine.ScreenPoint.ToRect");
}

// The variable exists for what its initialisation does; nothing reads it. A function has to be
// listed here before scripts can reach it under this type. `GetCheck` gets a name of its own, as
// does the current city, which is a property and so is asked for anew at each access. The defaults
// at the end stand for the last parameter of their functions, the callback.
const auto description =
    Describe<UIHelper>("Quillmark.UI.UIHelper")
        .Members<&AtlasSprites::LoadAtlas, &AtlasSprites::LoadAtlasSprite, &AtlasSprites::baseLocal,
                 &AtlasSprites::currentLocal, &LocalizationAltas::LocalChange>()
        .Members<&ImageSprites::SetImage, &ImageSprites::SetImageByPath, &ImageSprites::SetSprite,
                 &ImageSprites::SetRawImage, &ImageSprites::GetSprite>()
        .Method<&EngineExtension::GetCheck>("GetObjComponent")
        .Members<&ScreenObjects::CreateObj, &ScreenObjects::SetParent, &ScreenObjects::GetTweener>()
        .Members<&Rects::SetSizeWithCurrentAnchors, &Rects::SetInsetAndSizeFromParentEdge, &Rects::SetBackground,
                 &Rects::LayoutForceReBuild, &Rects::GetWorldCorners, &Rects::GetAnchoredPositionByLocalPosition>()
        .Members<&UnderPointer::IsPointerOnUI, &UnderPointer::GetPointerUISceneNode>()
        .Members<&TextCuts::InterceptTextLength, &TextCuts::InterceptLength, &TextCuts::FlipOver, &NumberText>()
        .Members<&PlayerDevice::GetKeyboardHeight, &PlayerDevice::AndroidGetKeyboardHeight,
                 &PlayerDevice::IOSGetKeyboardHeight, &PlayerDevice::GetNowMillisecond, &PlayerDevice::Copy>()
        .Members<&CreateLuaPartHelper::CreatePart, &CreateTempObj, &ClearLuaItemListner, &RemoveLuaItemEvent,
                 &ClearSpecialComponentState>()
        .Members<&ScreenCapture, &SetTexture, &SaveTexture, &SetDragPosition>()
        .Property<&MainCityDrag::Current>("mainCity")
        .Members<&SetUILock, &ScreenPointToLocalPointInRectangle>()
        .Defaults<&CreateTempObj>({Value()})
        .Defaults<&ScreenCapture>({Value()})
        .Defaults<&SaveTexture>({Value()});
}
}
