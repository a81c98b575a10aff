/*
 * Builds a stream of messages and control frames, feeds it to a FrameReader in random pieces and
 * compares the result with the text noted on the way. Copies with damaged bytes follow, which may
 * yield frames or std::runtime_error. All draws share one generator with a fixed seed, so a
 * failure repeats itself.
 */
#include "client/net/FrameReader.h"

#include "GameServer.h"

#include <cstring>
#include <gtest/gtest.h>
#include <random>

using namespace Quillmark::Framework::Net;

namespace
{
std::mt19937 chance(3);

/// What the reader makes of a stream that comes in pieces of any size, one frame a line.
std::string Read(std::string_view aStream)
{
    FrameReader reader;
    std::string read;
    while (!aStream.empty())
    {
        // FreeSpace bounds the copy, or it would run past the room that the reader offers.
        const size_t count = std::min({aStream.size(), size_t(reader.FreeSpace()), size_t(chance() % 3000 + 1)});
        std::memcpy(reader.Room(), aStream.data(), count);
        aStream.remove_prefix(count);
        reader.Take(int32_t(count),
                    [&](const std::unique_ptr<Packet> &aPacket)
                    {
                        if (!aPacket->IsPing && !aPacket->IsPong)
                            read.append(aPacket->Payload.begin(), aPacket->Payload.end());
                        read += aPacket->IsPing ? "<ping>\n" : aPacket->IsPong ? "<pong>\n" : "\n";
                    });
    }
    return read;
}
}

TEST(FrameReader, CutsAnyPiecesIntoTheSameFrames)
{
    std::string stream, expected;
    for (int frame = 0; frame < 300; ++frame)
    {
        // Every twentieth payload may have up to 8999 bytes and so span several pieces of at most
        // 3000; others may be empty.
        const std::string payload(chance() % (frame % 20 ? 100 : 9000), char('a' + frame % 26));
        stream += GameServer::Frame(payload);
        expected += payload + "\n";
        if (frame % 7 == 0)
        {
            stream += std::string(4, '\0') + char(frame % 2 ? 2 : 4);
            expected += frame % 2 ? "<ping>\n" : "<pong>\n";
        }
    }
    for (int round = 0; round < 20; ++round) ASSERT_EQ(Read(stream), expected);

    int refused = 0;
    for (int round = 0; round < 300; ++round)
    {
        std::string damaged = stream;
        for (int fault = 0; fault < 3; ++fault) damaged[chance() % damaged.size()] = char(chance());
        try
        {
            // The five bytes of a ping read as seven characters, so twice the size is room enough.
            EXPECT_LE(Read(damaged).size(), damaged.size() * 2);
        }
        catch (const std::runtime_error &)
        {
            ++refused;
        }
    }
    EXPECT_GT(refused, 0);
}
