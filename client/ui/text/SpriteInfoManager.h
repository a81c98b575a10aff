#pragma once

#include "client/ui/text/SpriteInfo.h"
#include "engine/render/SpriteAtlas.h"

#include <map>

/// The emoji that players can use in their texts. Scripts fill it once, and turn what players have written into text
/// for a `SpriteText`:
///
///   SpriteInfoManager.Instance:LoadFromJson(list, atlas)
///   line.text = SpriteInfoManager.Instance:ConvertShowText("Land ho! [smile]", 32)
class SpriteInfoManager
{
public:
    static std::shared_ptr<SpriteInfoManager> Instance();
    /// None: there will be a new one.
    static void SetInstance(std::shared_ptr<SpriteInfoManager> aInstance);

    /// Adds to what it knows.
    void LoadFromJson(const SpriteInfoList *aInfoList, const Engine::SpriteAtlas *aAtlas);

    /// None if there is no such one.
    std::shared_ptr<SpriteInfo> GetSpriteInfoByID(int32_t aId) const;
    Engine::Sprite *GetSprite(const std::string &aName) const;

    /// Puts a tag, `<quad id=3 size=32 />`, in the place of each code, "[smile]". One that nobody knows loses its
    /// brackets, unless it is `Label::Plain`. Without a size above 0, the emoji are as large as the letters.
    std::string ConvertShowText(const std::string &aText, int32_t aSize);
    /// What takes the place of one code, which may stand in its brackets.
    std::string ConvertMatch(const std::string &aMatch) const;

    std::map<int32_t, std::shared_ptr<SpriteInfo>> spriteInfoDict;
    std::map<std::string, Engine::Ref<Engine::Sprite>> spriteDict;
    std::map<std::string, int32_t> showDict;
    /// While a text is converted; otherwise -1.
    int32_t imageSize = -1;
};
