#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <vector>

namespace Quillmark::Prefs
{
/// Preferences that can be guarded against editing by hand: beside a guarded value stands a digest of it, and a value
/// that doesn't match is not read. It must be stored and read in the same way, guarded or not.
class QMPrefs
{
public:
    static constexpr int32_t INT_DEFAULT = 0;
    static constexpr float FLOAT_DEFAULT = 0;
    static constexpr const char *STRING_DEFAULT = "";
    static constexpr const char *USED_KEY_SUFFIX = "_used_key";
    static constexpr const char *ENCRYPTION_CHECK_SUFFIX = "_encryption_check";

    static void SetInt(const std::string &aKey, int32_t aValue, bool aEncrypt = false);
    static void SetFloat(const std::string &aKey, float aValue, bool aEncrypt = false);
    static void SetString(const std::string &aKey, const std::string &aValue, bool aEncrypt = false);

    static int32_t GetInt(const std::string &aKey, int32_t aDefaultValue = INT_DEFAULT, bool aEncrypted = false);
    static float GetFloat(const std::string &aKey, float aDefaultValue = FLOAT_DEFAULT, bool aEncrypted = false);
    static std::string GetString(const std::string &aKey, const std::string &aDefaultValue = STRING_DEFAULT,
                                 bool aEncrypted = false);

    /// As the above, with the usual default. The parameter takes a real bool only, so that no default is mistaken for
    /// it.
    static int32_t GetInt(const std::string &aKey, std::same_as<bool> auto aEncrypted)
    {
        return GetInt(aKey, INT_DEFAULT, aEncrypted);
    }
    static float GetFloat(const std::string &aKey, std::same_as<bool> auto aEncrypted)
    {
        return GetFloat(aKey, FLOAT_DEFAULT, aEncrypted);
    }
    static std::string GetString(const std::string &aKey, std::same_as<bool> auto aEncrypted)
    {
        return GetString(aKey, STRING_DEFAULT, aEncrypted);
    }

    /// A set of numbers, kept as a text such as "3|5|8". Throw `std::invalid_argument` if that holds anything else.
    static std::vector<int32_t> GetIntArray(const std::string &aKey, bool aEncrypt = false);
    /// Adds the number to the set.
    static void SetIntArray(const std::string &aKey, int32_t aValue, bool aEncrypt = false);

    static bool HasKey(const std::string &aKey);
    static void DeleteKey(const std::string &aKey);
    /// The preferences of the whole app.
    static void DeleteAll();

    /// The guard by itself: of a value as text, with the type's name "int", "float" or "string".
    static std::string Md5SumCheck(const std::string &aType, const std::string &aValue, const std::string &aSecretKey);
    static void SaveEncryption(const std::string &aKey, const std::string &aType, const std::string &aValue);
    static bool CheckEncryption(const std::string &aKey, const std::string &aType, const std::string &aValue);
};
}
