#pragma once

#include "client/world/sprites/SpriteAnim.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/WaitUntil.h"

/// What is seen at a place.
struct Seen
{
    int32_t Way = -1, Frame = -1;
    bool IsMirrored = false;

    bool operator==(const Seen &) const = default;
};
std::ostream &operator<<(std::ostream &aStream, const Seen &aSeen);

/// A packed game with a sailor who has pictures for five ways, and those to the left mirrored for the right. A unit of
/// the world is a pixel.
class Figures : public ScriptDesk
{
protected:
    Figures();
    ~Figures() override;

    /// Scripts know it by that name.
    static Quillmark::Framework::SpriteAsset::SpriteAnim *AddSailor(const std::string &aName = "sailor");
    /// While no time goes by.
    static bool Until(const std::function<bool()> &aCame)
    {
        return WaitUntil(aCame, [] { Engine::Frame::Run(0); });
    }
    Seen LookAt(Engine::Vector2 aPlace = {200, 200}) const;

private:
    class Package : public Shop
    {
    public:
        Package();
        using Shop::Held;
        void TestBody() override {}
    };
    const Package mPackage;
};
