#pragma once

#include "tests/client/assets/Shop.h"

/// A packed game whose bank has two sounds of a second, "Splash" and "Creak". Tests have it as a member.
class Noises : public Shop
{
public:
    explicit Noises(Content aContent = {});
    ~Noises() override;
    void TestBody() override {}

    /// "Splash", "Creak", "both" or "", as it is heard in a frame that this runs.
    static const char *Heard();
};
