#include "client/ui/backdrops/MainCityDrag.h"
#include "client/ui/backdrops/ScreenCaptureAgent.h"
#include "client/ui/binding/CreateLuaPartHelper.h"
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
    if (aPart) aPart->ClearItems();
}

void RemoveLuaItemEvent(const LuaPart::Item &aItem)
{
    if (aItem) aItem->RemoveListeners();
}

void ClearSpecialComponentState(const LuaPart::Item &aItem)
{
    if (aItem) aItem->SwitchOff();
}

void ScreenCapture(const Vector2 &aCenter, const Vector2 &aSize, const std::string &aPhotoName,
                   const ScreenCaptureAgent::PhotoCallback &aCallback)
{
    // It runs the routine itself: photos are taken while all screens are switched off, too.
    if (auto *agent = ScreenCaptureAgent::Instance())
        agent->Start(agent->ScreenCapture(aCenter, aSize, aPhotoName, aCallback));
}

void SetTexture(RawImage *aRawImage, const std::string &aPhotoName)
{
    if (const auto *agent = ScreenCaptureAgent::Instance()) agent->SetTexture(aRawImage, aPhotoName);
}

void SaveTexture(const std::string &aPhotoName, const ScreenCaptureAgent::PathCallback &aCallback)
{
    if (auto *agent = ScreenCaptureAgent::Instance()) agent->SaveTexture(aPhotoName, aCallback);
}

void SetDragPosition(float aPosition)
{
    if (MainCityDrag *city = MainCityDrag::Current()) city->SetDragPosition(aPosition);
}

const auto description =
    Describe<UIHelper>("Quillmark.UI.UIHelper")
        .Members<&AtlasSprites::LoadAtlas, &AtlasSprites::LoadAtlasSprite, &AtlasSprites::baseLocal,
                 &AtlasSprites::currentLocal, &LocalizationAltas::LocalChange>()
        .Members<&CreateLuaPartHelper::CreatePart, &CreateTempObj, &ClearLuaItemListner, &RemoveLuaItemEvent,
                 &ClearSpecialComponentState>()
        .Members<&ScreenCapture, &SetTexture, &SaveTexture, &SetDragPosition>()
        .Defaults<&CreateTempObj>({Value()})
        .Defaults<&ScreenCapture>({Value()})
        .Defaults<&SaveTexture>({Value()});
}
}
