/*
 * Makes a start screen by copying a template, but only after the template itself has passed every
 * check, so a faulty one throws before any copy exists.
 */
#include "client/update/StartScreen.h"

#include "client/ui/pages/UIProxy.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Quillmark::Game
{
static void CheckParts(const Component &aScreen)
{
    const auto *begin = reinterpret_cast<const std::byte *>(&aScreen);
    // Climbs to the base classes too, so a reference that a parent class declares must also be
    // filled.
    for (const Class *type = &aScreen.Type(); type; type = type->Base)
        for (const Member &member : type->Members)
            if (member.Kind == EMember::FIELD && member.Type->Kind == EKind::REF &&
                !reinterpret_cast<const Handle *>(begin + member.Offset)->Find())
                throw std::runtime_error(std::string(member.Name) + " is missing");
}

Component &MakeStartScreen(const SceneObject *aTemplate, const Class &aComponent)
{
    if (!aTemplate) throw std::runtime_error("there is no such template");
    const Component *screen = aTemplate->Get(aComponent);
    if (!screen || !aTemplate->Get<Canvas>())
        throw std::runtime_error("it needs " + std::string(aComponent.ShortName()) + " and Canvas on top");
    CheckParts(*screen);

    SceneObject *copy = SceneObject::Copy(*aTemplate);
    // Without a UIProxy instance the copy's canvas camera is left as it is.
    if (const UI::UIProxy *screens = UI::UIProxy::Instance()) copy->Get<Canvas>()->Camera = screens->uiCamera;
    return *copy->Get(aComponent);
}
}
