/*
 * Wraps an OpenSSL digest context: the constructor picks the kind, Add() feeds it, and ToBytes()
 * or ToText() finishes it, once. Of() does all of this in one call.
 */
#include "engine/coding/Digest.h"

#include "engine/coding/Hex.h"

#include <openssl/evp.h>
#include <stdexcept>

namespace Engine
{
Digest::Digest(const char *aKind) : mContext(EVP_MD_CTX_new(), EVP_MD_CTX_free)
{
    const EVP_MD *kind = EVP_get_digestbyname(aKind);
    if (!kind || !EVP_DigestInit_ex(mContext.get(), kind, nullptr))
        throw std::invalid_argument(std::string(aKind) + " digests can't be made here");
}

void Digest::Add(std::string_view aPiece) { EVP_DigestUpdate(mContext.get(), aPiece.data(), aPiece.size()); }

std::string Digest::ToBytes()
{
    uint8_t bytes[EVP_MAX_MD_SIZE];
    uint32_t count = 0;
    EVP_DigestFinal_ex(mContext.get(), bytes, &count);
    // The count is needed, as a digest may hold zero bytes and its length depends on the kind.
    return {reinterpret_cast<const char *>(bytes), count};
}

std::string Digest::ToText() { return ToHex(ToBytes()); }

std::string Digest::Of(const char *aKind, std::string_view aData)
{
    Digest digest(aKind);
    digest.Add(aData);
    return digest.ToText();
}
}
