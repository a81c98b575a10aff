#pragma once

#include "client/core/IOverPage.h"
#include "engine/ui/Dropdown.h"

/// A dropdown whose open list stays right above its page's canvas: other pages can cover it.
class UIDropDownExtension : public Engine::Dropdown, public Quillmark::IOverPage
{
public:
    void FollowPage() override;

protected:
    Engine::SceneObject *CreateList(Engine::SceneObject &aTemplate) override;
    Engine::SceneObject *CreateBlocker(Engine::Canvas &aOutermost) override;

private:
    Engine::Ref<Engine::SceneObject> mDropDownListObj, mBlockerObj;
};
