#include "client/assets/legacy/ResourceApproach.h"

#include "client/core/QMJob.h"
#include "engine/assets/Resources.h"

using namespace Engine;

namespace Quillmark::Asset
{
static Routine AnswerLater(std::string aPath, Response aResponse)
{
    co_await NextFrame();
    co_await NextFrame();
    const bool isValid = Resources::Load(aPath, ClassOf<Object>());
    aResponse.Callback(isValid, {aPath, aResponse.State, Resources::Load(aPath, *aResponse.Type)});
}

Object *ResourceApproach::RequestSync(const std::string &aPath, const Class &aType)
{
    return Resources::Load(aPath, aType);
}

void ResourceApproach::RequestAsync(const std::string &aPath, const Response &aResponse)
{
    Job::QMJob::StartJob(AnswerLater(aPath, aResponse));
}

bool ResourceApproach::IsAssetExist(const std::string &aPath) { return Resources::Load(aPath, ClassOf<Object>()); }
}
