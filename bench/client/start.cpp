#include "client/app/Game.h"
#include "client/ui/pages/UIItemManager.h"
#include "engine/scene/Frame.h"

#include <cstdio>

/// Starts the client as the program itself does, and ends after its first frame; with the word "page" before the
/// options, after the first one that has a page on it. Whoever measures that waits for the line.
int main(int aCount, char **aArguments)
{
    const bool toPage = aCount > 1 && std::string_view(aArguments[1]) == "page";
    std::optional<Options> options = ReadOptions(aCount - toPage, aArguments + toPage);
    if (!options) return 1;
    options->Frames = toPage ? 600 : 1;
    std::filesystem::create_directories(options->Data);
    Game game(*options);
    const auto &pages = Quillmark::UI::UIItemManager::Instance();
    if (toPage)
        Engine::Frame::On(Engine::EPhase::ANIMATION,
                          [&]
                          {
                              if (pages.GetMainLayerPageCount()) Engine::Application::Quit();
                          });
    game.Run();
    if (toPage && !pages.GetMainLayerPageCount()) return 1;
    std::puts("first frame");
    std::fflush(stdout);
}
