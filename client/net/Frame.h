#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// How messages travel between the client and its game servers: a header of 5 bytes, the first frame's tag, the
/// payload.
///
/// The header is a length, its highest byte first, and a byte of flags. Clients give the length of the payload alone,
/// servers count the header too.
namespace Quillmark::Framework::Net::Frame
{
constexpr int32_t HEAD_LEN = 5;
constexpr int32_t HASH_LEN = 16;

constexpr uint8_t TAGGED = 1;
constexpr uint8_t PING = 2; // these two have no payload
constexpr uint8_t PONG = 4;

/// What the first frame of a connection carries, so that the server knows its own clients: `HASH_LEN` bytes.
std::string Hash(std::string_view aPayload);

/// The number that a header begins with.
inline int32_t LengthAt(const uint8_t *aHeader)
{
    return int32_t(uint32_t(aHeader[0]) << 24 | uint32_t(aHeader[1]) << 16 | uint32_t(aHeader[2]) << 8 | aHeader[3]);
}
}
