#pragma once

namespace Quillmark::Game
{
/// The gate at the app's start.
class ObbHandle
{
public:
    /// True if a screen has taken over: it begins the game in the end. Otherwise the resources are as they should be.
    static bool CheckObb();
    /// The same once nothing is left to update: has former versions' files go, and makes the asset packs known, if the
    /// package has some.
    static bool CheckPacks();
};
}
