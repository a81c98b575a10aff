#pragma once

#include "client/ui/lists/groups/LayoutScrollRect.h"
#include "client/ui/pages/ILayerPlugin.h"

namespace Quillmark::Framework::UI
{
/// Names the effects of a screen after it, also those in items that its lists make later: so scripts know whose effect
/// begins or stops. Effects on pages and sections have that name without it: a game's native code makes it for others.
class UILayerEffect : public ILayerPlugin
{
public:
    /// Only the first time.
    void PluginAwake() override;

    void InitSvUIEffect(LayoutScrollRect *aLayoutSv, const std::shared_ptr<LayoutScrollRect::Item> &aItem,
                        int32_t aGroupStyle) const;

private:
    bool mInitSuccess = false;
};
}
