#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/video/MovieImage.h"

#include <limits>

using namespace Engine;

namespace Quillmark::Public
{
/// Shows what a player plays over the whole screen, and over all else. It needs no canvas around it.
class VideoOverlayDisplay : public MovieImage
{
public:
    void OnCreate() override
    {
        Owner().GetOrAdd<Engine::Canvas>()->Order = std::numeric_limits<int32_t>::max();
        MovieImage::OnCreate();
    }
};

static const auto description = Describe<VideoOverlayDisplay, MovieImage>("Quillmark.Public.VideoOverlayDisplay");
}
