#include "tools/pack/Publish.h"
#include "engine/core/Console.h"
#include "engine/web/WebRequest.h"
#include "tools/pack/Progress.h"

#include <cstdio>
#include <exception>

int main(int aCount, char **aArguments)
{
    if (aCount != 3)
    {
        std::fputs("usage: publish PACKAGE-FOLDER SERVER-FOLDER\n", stderr);
        return 2;
    }
    Engine::Console::Shown = Engine::ELine::WARNING;
    try
    {
        const std::filesystem::path folder = std::filesystem::absolute(aArguments[2]).lexically_normal() / "";
        const Published published = [&]
        {
            Progress progress("Publishing");
            return Publish(aArguments[1], folder, std::ref(progress));
        }();
        std::printf("Version %s is in %s, files: %zu, new: %zu\n"
                    "The platform's answer that leads clients there:\n"
                    "\"getVersionInfo\": [{ \"type\": 5, \"tells\": { \"errornu\": \"0\",\n"
                    "  \"static_url\": \"http://127.0.0.1:8000\", \"spare_static_url\": \"http://127.0.0.1:8000\",\n"
                    "  \"script\": { \"path\": \"%s\", \"file\": \"%s\" } } }],\n",
                    published.Version.c_str(), aArguments[2], published.Files, published.NewFiles,
                    Engine::WebRequest::Escape(folder.parent_path().filename().string()).c_str(),
                    published.List.c_str());
        std::fflush(stdout);
        for (const std::string &doubt : published.Doubts) std::fprintf(stderr, "Note: %s.\n", doubt.c_str());
        return 0;
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
