/*
 * Gives the effects below a screen's root the screen's asset path as their owner name, and hooks
 * into its lists so that items made later get it too.
 */
#include "client/ui/effects/UILayerEffect.h"

#include "client/ui/effects/UIEffect.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
void NameEffects(const Transform &aRoot, const std::string &aOwnerName)
{
    for (UIEffect *effect : aRoot.Owner().GetAllBelow<UIEffect>(true)) effect->Initialize(aOwnerName);
}
}

void UILayerEffect::PluginAwake()
{
    Engine::Transform *root = mLayer ? mLayer->Root() : nullptr;
    // Without a root nothing is marked as done, so a later call can still do it. Once done, a
    // second run would add the delegate to each list twice.
    if (!root || mInitSuccess) return;
    NameEffects(*root, mLayer->AssetPath());
    // The lists may outlive this plug-in.
    const auto name = [path = mLayer->AssetPath()](LayoutScrollRect *, const auto &aItem, int32_t)
    {
        if (aItem && aItem->Trans) NameEffects(*aItem->Trans, path);
    };
    for (LayoutScrollRect *list : root->Owner().GetAllBelow<LayoutScrollRect>(true))
        list->mCreateNewItemDelegate += name;
    mInitSuccess = true;
}

void UILayerEffect::InitSvUIEffect(LayoutScrollRect *, const std::shared_ptr<LayoutScrollRect::Item> &aItem,
                                   int32_t) const
{
    if (mLayer && aItem && aItem->Trans) NameEffects(*aItem->Trans, mLayer->AssetPath());
}
}
