#pragma once

#include "client/ui/pages/UIPageBase.h"

namespace Quillmark::UI
{
/// Makes pages and sections of what the scripts' configuration says: `Meta.Get` gives the row of a key.
class UILoader
{
public:
    static constexpr const char *FOLDER = "Assets/GameResources/ui/objtpls/", *Ext = ".objtpl";

    /// None if there is no such page, which is logged.
    UIPageBase *LoadPage(int32_t aKey, UILay *aLay);
    UISectionBase *LoadSection(int32_t aKey, UIPageBase *aPage);
    /// Ends it with the frame.
    static void UnLoad(Pool::UIBase &aScreen);

    /// The scripts are others now.
    void Cleanup() { mGet = nullptr; }

private:
    Engine::LuaTable Get(const char *aTable, int32_t aKey);
    /// A copy of the template, which must have a T; none if that fails, which is logged.
    template <class T>
    T *Make(const std::string &aFile, const std::string &aShownPath, const std::string &aName,
            Engine::Transform &aParent, const char *aKind);

    Engine::Delegate<Engine::LuaTable(const std::string &aTable, int32_t aKey)> mGet;
};
}
