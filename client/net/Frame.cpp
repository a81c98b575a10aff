/*
 * Computes a frame's tag as the MD5 of a key followed by the altered payload.
 */
#include "client/net/Frame.h"

#include "client/ciphers/Secrets.h"
#include "engine/coding/Digest.h"

namespace Quillmark::Framework::Net::Frame
{
std::string Hash(std::string_view aPayload)
{
    std::string text = Secrets::FrameKey;
    const size_t begin = text.size();
    text += aPayload;
    if (!aPayload.empty())
    {
        // Going forward, each byte is mixed with a neighbour that is still unchanged, and the last
        // with the length's low byte: 1, 2, 3 become 3, 1, 0.
        for (size_t place = begin; place + 1 < text.size(); ++place) text[place] = char(text[place] ^ text[place + 1]);
        text.back() = char(text.back() ^ char(aPayload.size()));
    }
    Engine::Digest digest("MD5");
    digest.Add(text);
    return digest.ToBytes();
}
}
