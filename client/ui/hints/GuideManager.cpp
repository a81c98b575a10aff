/*
 * Describes the tutorial's notes to scripts and drops them when the game is left. The manager only
 * holds the data; scripts reach it through its instance and make the groups and entries
 * themselves.
 */
#include "client/ui/hints/GuideManager.h"

#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;

static const auto data = Describe<GuideInfoData>("GuideInfoData")
                             .Constructor<>()
                             .Members<&GuideInfoData::guideType, &GuideInfoData::guideGroupId, &GuideInfoData::guideId,
                                      &GuideInfoData::autoGenerateId, &GuideInfoData::path, &GuideInfoData::partIndex,
                                      &GuideInfoData::guid>();
static const auto groups =
    Describe<GuideGroupInfo>("GuideGroupInfo").Constructor<>().Members<&GuideGroupInfo::guideDic>();
static const auto description =
    Describe<GuideManager>("GuideManager").Property<&GuideManager::Instance>().Members<&GuideManager::groupInfo>();
// The comma expression registers the handler and then yields true, so that this can happen in a
// static initialiser.
static const bool registered = (GameEnd::On(EGameEnd::LEFT,
                                            []
                                            {
                                                // If no manager has been made, there is nothing to
                                                // drop. Otherwise it gets a new, empty group info,
                                                // and whoever still holds the old one keeps its
                                                // contents.
                                                if (GuideManager *guide = GuideManager::Existing())
                                                    guide->groupInfo = std::make_shared<GuideGroupInfo>();
                                            }),
                                true);
