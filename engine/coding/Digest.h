#pragma once

#include <memory>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace Engine
{
/// The digest of data that comes piece by piece.
class Digest
{
public:
    /// "MD5", "SHA256": as OpenSSL names them.
    explicit Digest(const char *aKind);

    /// Of data that is there as a whole.
    static std::string Of(const char *aKind, std::string_view aData);

    void Add(std::string_view aPiece);
    /// Either ends it: nothing can be added any more. The text has lower-case hexadecimal digits.
    std::string ToBytes();
    std::string ToText();

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st *)> mContext;
};
}
