/*
 * Stores numbers and texts in the engine's preferences and, if asked, puts two companions beside
 * each: the index of a key drawn at random, and a digest of the type, the value and that key. The
 * value itself is stored as it is. A guarded getter makes the digest again from what it has read
 * and falls back to the default where the two differ. Setter and getter must therefore turn a
 * value into the very same text.
 */
#include "client/gamecode/QMPrefs.h"

#include "client/ciphers/Secrets.h"
#include "client/gamecode/CryptoUtility.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Preferences.h"

#include <algorithm>
#include <cmath>
#include <random>

using namespace Engine;

namespace Quillmark::Prefs
{
namespace
{
// These texts go into the digest, and changing their form would make every guarded number already
// stored fail its check. As floats, 1.2345 and 1.2349 both count as 1234.
std::string TextOf(int32_t aValue) { return std::to_string(aValue); }
/// A number is kept in thousandths, since the last digits say little.
std::string TextOf(float aValue) { return Value(std::floor(aValue * 1000)).ToText(); }

int32_t ToInt(std::string_view aText, const std::string &aKey)
{
    if (const std::optional<int32_t> number = ParseNumber<int32_t>(aText)) return *number;
    throw std::invalid_argument("the preference \"" + aKey + "\" holds \"" + std::string(aText) +
                                "\" where a whole number should be");
}
}

void QMPrefs::SetInt(const std::string &aKey, int32_t aValue, bool aEncrypt)
{
    if (aEncrypt) SaveEncryption(aKey, "int", TextOf(aValue));
    Preferences::SetInt(aKey, aValue);
}

void QMPrefs::SetFloat(const std::string &aKey, float aValue, bool aEncrypt)
{
    if (aEncrypt) SaveEncryption(aKey, "float", TextOf(aValue));
    // The full float is stored; only the digest is limited to thousandths.
    Preferences::SetFloat(aKey, aValue);
}

void QMPrefs::SetString(const std::string &aKey, const std::string &aValue, bool aEncrypt)
{
    if (aEncrypt) SaveEncryption(aKey, "string", aValue);
    Preferences::SetText(aKey, aValue);
}

int32_t QMPrefs::GetInt(const std::string &aKey, int32_t aDefaultValue, bool aEncrypted)
{
    const int32_t value = Preferences::GetInt(aKey, aDefaultValue);
    // A missing key has already been read as the default, so the outcome of the check makes no
    // difference then.
    return !aEncrypted || CheckEncryption(aKey, "int", TextOf(value)) ? value : aDefaultValue;
}

float QMPrefs::GetFloat(const std::string &aKey, float aDefaultValue, bool aEncrypted)
{
    const float value = Preferences::GetFloat(aKey, aDefaultValue);
    return !aEncrypted || CheckEncryption(aKey, "float", TextOf(value)) ? value : aDefaultValue;
}

std::string QMPrefs::GetString(const std::string &aKey, const std::string &aDefaultValue, bool aEncrypted)
{
    const std::string value = Preferences::GetText(aKey, aDefaultValue);
    return !aEncrypted || CheckEncryption(aKey, "string", value) ? value : aDefaultValue;
}

std::vector<int32_t> QMPrefs::GetIntArray(const std::string &aKey, bool aEncrypt)
{
    const std::string text = GetString(aKey, aEncrypt);
    std::vector<int32_t> numbers;
    // In "3|5|8" the pieces begin at 0, 2 and 4; the last ends at 5, the size, so the next would
    // begin at 6 and the loop stops. An empty text gives no numbers, but "3|" has an empty last
    // piece, which goes to ToInt as well.
    for (size_t begin = 0, end; !text.empty() && begin <= text.size(); begin = end + 1)
    {
        end = std::min(text.find('|', begin), text.size());
        numbers.push_back(ToInt(std::string_view(text).substr(begin, end - begin), aKey));
    }
    return numbers;
}

void QMPrefs::SetIntArray(const std::string &aKey, int32_t aValue, bool aEncrypt)
{
    const std::vector<int32_t> numbers = GetIntArray(aKey, aEncrypt);
    // A number that is there already causes no write. Otherwise it goes to the end: 8 added to
    // "3|5" gives "3|5|8".
    if (std::ranges::find(numbers, aValue) != numbers.end()) return;
    std::string text;
    for (const int32_t number : numbers) text += TextOf(number) + "|";
    SetString(aKey, text + TextOf(aValue), aEncrypt);
}

bool QMPrefs::HasKey(const std::string &aKey) { return Preferences::Has(aKey); }

void QMPrefs::DeleteKey(const std::string &aKey)
{
    // The companions go with the value, so that no digest is left for a value that is gone.
    for (const char *suffix : {"", USED_KEY_SUFFIX, ENCRYPTION_CHECK_SUFFIX}) Preferences::Delete(aKey + suffix);
}

void QMPrefs::DeleteAll() { Preferences::DeleteAll(); }

std::string QMPrefs::Md5SumCheck(const std::string &aType, const std::string &aValue, const std::string &aSecretKey)
{
    // The type takes part so that the number 5 and the text "5" have different digests.
    return Utils::CryptoUtility::Md5Sum(aType + "_" + Secrets::PRIVATE_KEY + "_" + aSecretKey + "_" + aValue);
}

void QMPrefs::SaveEncryption(const std::string &aKey, const std::string &aType, const std::string &aValue)
{
    static std::random_device chance;
    // Both bounds are included, hence the 1 taken off. There must be at least one key, or the
    // upper bound would wrap round.
    const auto index = std::uniform_int_distribution<size_t>(0, Secrets::EncryptionKeys.size() - 1)(chance);
    Preferences::SetInt(aKey + USED_KEY_SUFFIX, int32_t(index));
    Preferences::SetText(aKey + ENCRYPTION_CHECK_SUFFIX, Md5SumCheck(aType, aValue, Secrets::EncryptionKeys[index]));
}

bool QMPrefs::CheckEncryption(const std::string &aKey, const std::string &aType, const std::string &aValue)
{
    // A negative index becomes a huge one here, so the single comparison below keeps out both
    // kinds before the key is looked up.
    const auto index = size_t(Preferences::GetInt(aKey + USED_KEY_SUFFIX));
    return Preferences::Has(aKey + ENCRYPTION_CHECK_SUFFIX) && index < Secrets::EncryptionKeys.size() &&
           Preferences::GetText(aKey + ENCRYPTION_CHECK_SUFFIX) ==
               Md5SumCheck(aType, aValue, Secrets::EncryptionKeys[index]);
}
}
