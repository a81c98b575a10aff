/*
 * Makes emoji tables known to the engine by their fields, and builds the sprite name for a frame
 * number.
 */
#include "client/ui/text/SpriteInfo.h"

#include "engine/core/Describe.h"

using Engine::Describe;

static const auto infos = Describe<SpriteInfo>("SpriteInfo")
                              .Members<&SpriteInfo::spriteID, &SpriteInfo::name, &SpriteInfo::show, &SpriteInfo::count,
                                       &SpriteInfo::interval, &SpriteInfo::loop>()
                              .Constructor();
static const auto lists = Describe<SpriteInfoList, Engine::Asset>("SpriteInfoList").Members<&SpriteInfoList::list>();

std::string SpriteInfo::FrameName(int32_t aNumber) const
{
    // The first frame has no number in its name; 0 and below give that name too.
    return aNumber <= 1 ? name : name + "_" + std::to_string(aNumber);
}
