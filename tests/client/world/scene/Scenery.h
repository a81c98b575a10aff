#pragma once

#include "tests/client/assets/Shop.h"
#include "tests/client/ui/ScriptDesk.h"

/// A packed game with pictures, clips and what else scenes are made of; scripts find a camera in front of it. A unit of
/// the world is a pixel.
class Scenery : public ScriptDesk
{
protected:
    Scenery();
    ~Scenery() override;

    /// After a script, and all that the frame does.
    Engine::Pixel After(const std::string &aScript, Engine::Vector2 aPlace = {200, 200}) const;
    /// How many references keep it loaded.
    static int32_t HoldersOf(const std::string &aPath);

private:
    class Package : public Shop
    {
    public:
        Package();
        void TestBody() override {}
    };
    const Package mPackage;
};
