#pragma once

namespace Quillmark::Game
{
/// The same update for packages with the file "OBB800MCheck": it comes again with every new version of the package.
class ObbLayer800M
{
public:
    /// Shows the screen, unless the package doesn't want it or has been updated. True if it has taken over the start.
    static bool ShowObbLayer800M();
};
}
