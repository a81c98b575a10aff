#pragma once

#include "client/core/Singleton.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

/// A target of the tutorial, as scripts note it.
struct GuideInfoData
{
    int32_t guideType = 0, guideGroupId = 0, guideId = 0, autoGenerateId = 0;
    std::string path;
    int32_t partIndex = -1;
    int32_t guid = 0;
};

struct GuideGroupInfo
{
    /// By the ids of their groups.
    std::map<int32_t, std::vector<std::shared_ptr<GuideInfoData>>> guideDic;
};

/// Keeps what scripts note of the tutorial.
class GuideManager : public Quillmark::Framework::Singleton<GuideManager>
{
public:
    std::shared_ptr<GuideGroupInfo> groupInfo = std::make_shared<GuideGroupInfo>();
};
