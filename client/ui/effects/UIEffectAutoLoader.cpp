/*
 * Loads an effect once, hangs it below its own object and from then on only switches it on and
 * off. The flag `show` says whether it is to be seen; LoadModel applies it to a new effect and
 * FreshState to one that is there. Switching the object off hides the effect and calls the
 * listener, and BeforeDestroy gives it back.
 */
#include "client/ui/effects/UIEffectAutoLoader.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/core/Log.h"
#include "client/objects/EngineTools.h"
#include "client/ui/effects/EffectHolder.h"
#include "client/ui/effects/PageMesh.h"
#include "client/ui/effects/UISortEffectComponent.h"
#include "client/ui/pages/UILoader.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::UI
{
static const auto description =
    Describe<UIEffectAutoLoader, UITimer>("Quillmark.UI.UIEffectAutoLoader")
        .Members<&UIEffectAutoLoader::effectPath, &UIEffectAutoLoader::guid, &UIEffectAutoLoader::effectName,
                 &UIEffectAutoLoader::onEffectFinish, &UIEffectAutoLoader::effectMould, &UIEffectAutoLoader::LoadModel,
                 &UIEffectAutoLoader::FreshState, &UIEffectAutoLoader::BeforeDestroy>();

void UIEffectAutoLoader::LoadModel()
{
    // Later calls end here. After a failed load there is still no effect, so the next call tries
    // again.
    if (effectMould) return;
    if (effectPath.empty()) return Log::Warn("effect path nil:" + Name());
    const std::string path = "Effect/UI/" + effectPath + UILoader::Ext;
    if (AssetMgr::Instance->AssetExist(path))
        effectMould = ResourceManager::AssetManager::instance()->SyncLoadObj(path, nullptr, {});
    if (!effectMould) return Log::Warn("effect auto loader error:" + effectPath);
    // The load may come before the effect is due, so it starts out as the flag says.
    effectMould->SetActive(show);
    for (const MeshRenderer *mesh : effectMould->GetAllBelow<MeshRenderer>(true)) mesh->Owner().GetOrAdd<PageMesh>();
    EngineTools::SetParent(effectMould->Transform(), &Transform());
    Framework::UI::EffectHolder::FitIn(*effectMould);
    EngineTools::SetLayer(Owner().Layer(), effectMould->Transform());
    if (Owner().Get<UISortEffectComponent>()) return; // it sorts new children by itself
    if (auto *sorting = Owner().GetAbove<UISortEffectComponent>()) sorting->FreshRenderSorrOrder(effectMould.Get());
}

void UIEffectAutoLoader::FreshState()
{
    if (effectMould) effectMould->SetActive(show);
}

void UIEffectAutoLoader::OnShowable()
{
    LoadModel();
    // LoadModel leaves an effect that is already there as it was, so the flag has to be applied
    // here.
    FreshState();
}

void UIEffectAutoLoader::OnDisable0()
{
    if (!effectMould) return;
    effectMould->SetActive(false);
    if (!onEffectFinish.IsGone()) onEffectFinish(&Owner());
}

// The field is emptied as the effect is given back, so that OnDestroy after a direct call doesn't
// return it twice.
void UIEffectAutoLoader::BeforeDestroy() { Framework::UI::EffectHolder::GiveBack(std::exchange(effectMould, nullptr)); }
}
