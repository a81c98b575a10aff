#pragma once

#include <string>

class MD5Helper
{
public:
    /// The digest of the text as 32 lower-case hexadecimal digits.
    static std::string EncryptString(const std::string &aStr);
};
