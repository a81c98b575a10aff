/*
 * Passes a player's news on to the functions that a script gave. The base class ignores all news
 * and can be made by itself, so it serves where nobody listens. A finished movie calls funcCB
 * first and then funcDefault; other news goes to funcDefault alone.
 */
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
    // The scripts that they belong to may have ended.
    if (aKind == EMovieNews::FinishedPlaying && !funcCB.IsGone()) funcCB();
    // Tested only now, since the call of funcCB above may have ended the script that this one
    // belongs to.
    if (!funcDefault.IsGone()) funcDefault(aPlayer, aKind, aFault);
}
}
