#pragma once

#include "client/core/Singleton.h"
#include "engine/core/TypeOf.h"

#include <optional>

namespace Quillmark::Framework::Config
{
/// Reads records from files of the device, never from the app package.
class JsonHelper : public Singleton<JsonHelper>
{
public:
    /// The file's text without line breaks. None if there is no such file, or if it can't be read, which the console
    /// tells.
    static std::optional<std::string> LoadJsonFile(const std::string &aFilePath);

    /// A record from a file. None without the file; an empty one gives a new record. Members that the record doesn't
    /// have are passed over. Throws `std::runtime_error` that names the file and the member if one doesn't fit.
    template <class M>
    static std::shared_ptr<M> GetJsonData(const std::string &aFilePath)
    {
        return std::static_pointer_cast<M>(GetJsonDataImp(aFilePath, Engine::TypeOf<M>()));
    }
    static std::shared_ptr<void> GetJsonDataImp(const std::string &aFilePath, const Engine::Type &aType);
};
}
