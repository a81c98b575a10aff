#pragma once

#include "client/assets/update/ObbLayer.h"

namespace Quillmark::Game
{
/// The update screen of packages with the file "OBB800MCheck": it comes again with every new version of the package.
class ObbLayer800M : public ObbLayer
{
public:
    static bool ShowObbLayer800M();

protected:
    std::string LogName() const override { return "ObbLayer800M"; }
    /// The package's list, by which the client sees after the next change what came with this one.
    std::string KeepPackageList() const override;
};
}
