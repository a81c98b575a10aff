#include "client/video/VideoPlayMessagePort.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::GD::Video
{
using Normal = NormalPlayerMessagePort;

static const auto description = Describe<VideoPlayMessagePort>("Quillmark.GD.Video.VideoPlayMessagePort")
                                    .Constructor<>()
                                    .Members<&VideoPlayMessagePort::OnVideoEvent>();
static const auto normal = Describe<Normal, VideoPlayMessagePort>("Quillmark.GD.Video.NormalPlayerMessagePort")
                               .Constructor<Normal::FinishedCallback, Normal::EventCallback>()
                               .Members<&Normal::funcCB, &Normal::funcDefault>();
static const auto lua = Describe<NormalLuaPlayerMessagePort, Normal>("Quillmark.GD.Video.NormalLuaPlayerMessagePort")
                            .Constructor<Normal::FinishedCallback, Normal::EventCallback>();

void Normal::OnVideoEvent(MoviePlayer *aPlayer, EMovieNews aKind, EMovieFault aFault)
{
    const EventCallback all = funcDefault; // the first function may end this
    if (aKind == EMovieNews::FinishedPlaying) funcCB();
    all(aPlayer, aKind, aFault);
}
}
