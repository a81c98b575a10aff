#pragma once

namespace Quillmark::Game
{
/// The gate at the app's start.
class ObbHandle
{
public:
    /// True if an update screen has taken over: it restarts the game in the end. Otherwise the resources are as they
    /// should be.
    static bool CheckObb();
};
}
