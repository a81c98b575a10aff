#pragma once

#include "engine/core/Value.h"

/// The native library's cipher for whole byte arrays and texts. Scripts, which can't change a text in place, get the
/// changed one as the result.
class EncryptHelper
{
public:
    static Engine::Bytes EncryptCodeStr(const Engine::Bytes &aCodeStr);
    /// Deciphers a script in place. The array keeps its length: what the deciphered text leaves over becomes blank
    /// lines.
    static void DecryptCodeStrNoCopy(Engine::Bytes &aEncodedCodeStr);

    /// Enciphers data in place, by the cipher of bundles.
    static void EncryptBundleNoCopy(Engine::Bytes &aData);
    static void DecryptBundleNoCopy(Engine::Bytes &aData);

    /// The result holds any bytes, and so is no text to show.
    static std::string EncodeStr(const std::string &aStr);
    static std::string DecodeStr(const std::string &aStr);
};
