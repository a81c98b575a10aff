/*
 * Keeps tables from emoji codes to ids, from ids to their data and from names to sprites, and
 * rewrites bracketed codes as quad tags. LoadFromJson fills the tables; ConvertShowText finds the
 * codes and asks ConvertMatch what replaces each one. The size passes between these two through
 * imageSize, so conversions on one instance mustn't overlap.
 */
#include "client/ui/text/SpriteInfoManager.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/text/Markup.h"

#include <clocale>
#include <cwctype>

using namespace Engine;

static const auto description =
    Describe<SpriteInfoManager>("SpriteInfoManager")
        .Property<&SpriteInfoManager::Instance, &SpriteInfoManager::SetInstance>()
        .Members<&SpriteInfoManager::LoadFromJson, &SpriteInfoManager::GetSpriteInfoByID, &SpriteInfoManager::GetSprite,
                 &SpriteInfoManager::ConvertShowText, &SpriteInfoManager::ConvertMatch,
                 &SpriteInfoManager::spriteInfoDict, &SpriteInfoManager::spriteDict, &SpriteInfoManager::showDict,
                 &SpriteInfoManager::imageSize>()
        .Constructor();

namespace
{
std::shared_ptr<SpriteInfoManager> instance;

/// A letter or digit of any script, or a mark of plain text.
bool IsInCode(char32_t aCode)
{
    // Made once and kept, so that letters of other scripts count whatever locale the process has
    // set; if it can't be made, the process's own decides.
    static const locale_t anywhere = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (aCode == '#' || aCode == '_' || aCode == Markup::MARK_CODE) return true;
    return aCode < NO_CHARACTER && (anywhere ? iswalnum_l(wint_t(aCode), anywhere) : std::iswalnum(wint_t(aCode)));
}
}

std::shared_ptr<SpriteInfoManager> SpriteInfoManager::Instance()
{
    if (!instance) instance = std::make_shared<SpriteInfoManager>();
    return instance;
}

void SpriteInfoManager::SetInstance(std::shared_ptr<SpriteInfoManager> aInstance) { instance = std::move(aInstance); }

void SpriteInfoManager::LoadFromJson(const SpriteInfoList *aInfoList, const SpriteAtlas *aAtlas)
{
    if (!aInfoList || !aAtlas) return;
    std::map<std::string_view, Sprite *> sprites;
    // Of several sprites with one name, the first is taken.
    for (const Ref<Sprite> &sprite : aAtlas->Sprites)
        if (sprite) sprites.emplace(sprite->Name(), sprite.Get());
    for (const std::shared_ptr<SpriteInfo> &info : aInfoList->list)
    {
        if (!info) continue;
        // A later entry with the same id replaces the earlier one, and so it is with codes and
        // sprite names below.
        spriteInfoDict[info->spriteID] = info;
        if (info->show.empty())
            Console::Warn("Sprite Table Error, 'show' is empty or repeative! ID:" + std::to_string(info->spriteID));
        else showDict[info->show] = info->spriteID;

        for (int32_t i = 1; i <= std::max(info->count, 1); ++i)
        {
            const std::string name = info->FrameName(i);
            const auto sprite = sprites.find(name);
            // A frame without a sprite is entered as none, even if an earlier atlas had one of
            // that name.
            spriteDict[name] = sprite != sprites.end() ? sprite->second : nullptr;
        }
    }
}

std::shared_ptr<SpriteInfo> SpriteInfoManager::GetSpriteInfoByID(int32_t aId) const
{
    const auto info = spriteInfoDict.find(aId);
    return info != spriteInfoDict.end() ? info->second : nullptr;
}

Sprite *SpriteInfoManager::GetSprite(const std::string &aName) const
{
    const auto sprite = spriteDict.find(aName);
    return sprite != spriteDict.end() ? sprite->second.Get() : nullptr;
}

std::string SpriteInfoManager::ConvertShowText(const std::string &aText, int32_t aSize)
{
    imageSize = aSize;
    std::string shown;
    const char *const begin = aText.data(), *const end = begin + aText.size();
    size_t last = 0;
    // Steps over the bracket, and over the mark behind it if the bracket counts as plain.
    const auto behind = [&](size_t aPlace)
    { return aPlace + 1 + (Markup::IsPlain(aText, aPlace) ? Markup::MARK.size() : 0); };
    for (size_t open = aText.find('['); open != aText.npos;)
    {
        const size_t code = behind(open);
        const char *at = begin + code, *stop = at;
        while (at != end && IsInCode(NextCharacter(at, end))) stop = at;
        const auto close = size_t(stop - begin);
        // In "Hi [smile]!" the code goes from 4 up to 9; with id 3 and size 32, the tag takes the
        // place of 3 up to 10. "[]" and a code with a blank in it stay as written.
        if (close > code && stop != end && *stop == ']')
        {
            const std::string written = aText.substr(code, close - code), made = ConvertMatch(written);
            const bool isPlain = code > open + 1;
            // An unknown code comes back unchanged: a plain one then keeps its brackets and its
            // mark, while others lose the brackets.
            if (!isPlain || made != written)
            {
                shown.append(aText, last, open - last);
                shown += made;
                last = behind(close);
            }
        }
        // From the stop, not behind it: in "[a[smile]" the second bracket ends the first attempt
        // and opens a code of its own.
        open = aText.find('[', close);
    }
    shown.append(aText, last);
    imageSize = -1;
    return shown;
}

std::string SpriteInfoManager::ConvertMatch(const std::string &aMatch) const
{
    const bool isWhole = aMatch.starts_with('[') && aMatch.ends_with(']');
    const std::string code = isWhole ? aMatch.substr(1, aMatch.size() - 2) : aMatch;
    const auto known = showDict.find(Markup::Written(code));
    if (known == showDict.end()) return code;
    const std::string size = imageSize > 0 ? " size=" + std::to_string(imageSize) : "";
    return "<quad id=" + std::to_string(known->second) + size + " />";
}
