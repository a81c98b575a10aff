#include "client/gamecode/QMPrefs.h"

#include "client/ciphers/Secrets.h"
#include "client/gamecode/CryptoUtility.h"
#include "engine/core/Preferences.h"

#include <gtest/gtest.h>

using Engine::Preferences;
using Quillmark::Secrets;
using Quillmark::Prefs::QMPrefs;

class GuardedPreferences : public testing::Test
{
protected:
    void SetUp() override { Preferences::DeleteAll(); }
    void TearDown() override { Preferences::DeleteAll(); }
};

TEST_F(GuardedPreferences, GiveWhatWasStoredAndNothingEdited)
{
    QMPrefs::SetInt("int", -3, true);
    QMPrefs::SetFloat("float", 0.1f, true);
    QMPrefs::SetString("text", "Zoë", true);
    EXPECT_EQ(QMPrefs::GetInt("int", 7, true), -3);
    EXPECT_EQ(QMPrefs::GetFloat("float", 7, true), 0.1f);
    EXPECT_EQ(QMPrefs::GetString("text", "none", true), "Zoë");

    Preferences::SetInt("int", 4);
    Preferences::SetFloat("float", 0.2f);
    Preferences::SetText("text", "Zoe");
    EXPECT_EQ(QMPrefs::GetInt("int", 7, true), 7);
    EXPECT_EQ(QMPrefs::GetInt("int", true), 0);
    EXPECT_EQ(QMPrefs::GetInt("int"), 4);
    EXPECT_EQ(QMPrefs::GetFloat("float", true), 0);
    EXPECT_EQ(QMPrefs::GetString("text", true), "");
    EXPECT_EQ(QMPrefs::GetString("text", "none", true), "none");

    QMPrefs::SetInt("plain", 5);
    EXPECT_EQ(QMPrefs::GetInt("plain", 7, true), 7);
    EXPECT_EQ(QMPrefs::GetInt("missing", 7), 7);
}

TEST_F(GuardedPreferences, KeepADigestBesideTheValue)
{
    QMPrefs::SetFloat("size", 1.2345f, true);
    const int32_t used = Preferences::GetInt("size_used_key", -1);
    const std::string secret = Secrets::EncryptionKeys.at(size_t(used));
    EXPECT_EQ(Preferences::GetText("size_encryption_check"),
              Quillmark::Utils::CryptoUtility::Md5Sum("float_" + Secrets::PRIVATE_KEY + "_" + secret + "_1234"));
    for (const int32_t other : {(used + 1) % 5, 7, -1})
    {
        Preferences::SetInt("size_used_key", other);
        EXPECT_EQ(QMPrefs::GetFloat("size", 7, true), 7) << other;
    }
    QMPrefs::DeleteKey("size");
    for (const char *key : {"size", "size_used_key", "size_encryption_check"}) EXPECT_FALSE(QMPrefs::HasKey(key));
}

TEST_F(GuardedPreferences, HoldSetsOfNumbers)
{
    for (const int32_t number : {5, 5, 8, -1, 8}) QMPrefs::SetIntArray("set", number, true);
    EXPECT_EQ(QMPrefs::GetString("set", true), "5|8|-1");
    EXPECT_EQ(QMPrefs::GetIntArray("set", true), (std::vector<int32_t>{5, 8, -1}));
    EXPECT_TRUE(QMPrefs::GetIntArray("missing").empty());
    for (const char *broken : {"5|", "a", "5|8.5", "99999999999"})
    {
        Preferences::SetText("set", broken);
        EXPECT_THROW(QMPrefs::SetIntArray("set", 1), std::invalid_argument) << broken;
        EXPECT_EQ(Preferences::GetText("set"), broken);
    }
}
