/*
 * Registers, for scripts, the functions for atlases, for copies of parts and for clearing them.
 * The small functions here only adapt calls to CreateLuaPartHelper, LuaPart and LuaPartItem; the
 * three that clear do nothing for null.
 */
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
// The last argument is ignored. Its default below lets scripts leave it out.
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

const auto description =
    Describe<UIHelper>("Quillmark.UI.UIHelper")
        .Members<&AtlasSprites::LoadAtlas, &AtlasSprites::LoadAtlasSprite, &AtlasSprites::baseLocal,
                 &AtlasSprites::currentLocal, &LocalizationAltas::LocalChange>()
        .Members<&CreateLuaPartHelper::CreatePart, &CreateTempObj, &ClearLuaItemListner, &RemoveLuaItemEvent,
                 &ClearSpecialComponentState>()
        .Defaults<&CreateTempObj>({Value()});
}
}
