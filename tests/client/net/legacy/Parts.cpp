/*
 * Checks the building blocks of the older client one at a time, without a connection: the buffer
 * and byte functions that lay out numbers, the serializer, the type registry and the recorder of
 * calls. Most cases sit at a limit, where input is one byte too long or too short, and also check
 * that a refused operation leaves its target as it was. The registry and the application folder
 * are static and outlive a test.
 */
#include "client/net/legacy/ByteArrayFunc.h"
#include "client/net/legacy/NetBuffer.h"
#include "client/net/legacy/PBTypeManager.h"
#include "client/net/legacy/PbSerializer.h"
#include "client/net/legacy/SocketMsgRecorder.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "protocol/Reader.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Quillmark::Net;
using Engine::Bytes;

TEST(NetBuffer, GrowsToOneMegabyte)
{
    NetBuffer buffer;
    EXPECT_EQ(buffer.Length(), 1024);
    buffer.WriteInt64(0x0102030405060708);
    EXPECT_EQ(Bytes(buffer.Bytes.begin(), buffer.Bytes.begin() + 8), (Bytes{1, 2, 3, 4, 5, 6, 7, 8}));
    // Expand adds to the length: 1024 and the rest make exactly 1048576, which is still allowed.
    // One more is refused, and the line reports the length that was asked for.
    EXPECT_TRUE(buffer.Expand(NetBuffer::MAX_NUMBER - 1024));
    const ExpectedLine refused("网络模块错误: 消息长度超过最大值 当前值为1048577");
    EXPECT_FALSE(buffer.Expand(1));
    EXPECT_EQ(buffer.Length(), 1048576);
    EXPECT_EQ(buffer.Size, 8);
    // Size counts the bytes written, Length those there are. With 3 left, an integer of 4 does not
    // fit, and the failed write uses up none of them.
    buffer.Size = buffer.Length() - 3;
    EXPECT_THROW(buffer.WriteInt(1), std::out_of_range);
    EXPECT_EQ(buffer.Space(), 3);
}

TEST(ByteArrayFunc, PutsTheHighestByteFirst)
{
    // Each character gives one byte, its lowest: U+0142 becomes 0x42.
    EXPECT_EQ(ByteArrayFunc::string2ByteArray("a\u0142"), (Bytes{'a', 0x42}));
    // A length of 0 takes the whole text; other lengths cut it or fill it up with zeros.
    EXPECT_EQ(ByteArrayFunc::ByteWriteString("abc", 0), (Bytes{'a', 'b', 'c'}));
    EXPECT_EQ(ByteArrayFunc::ByteWriteString("abc", 2), (Bytes{'a', 'b'}));
    EXPECT_EQ(ByteArrayFunc::ByteWriteString("abc", 5), (Bytes{'a', 'b', 'c', 0, 0}));
    EXPECT_EQ(ByteArrayFunc::ByteGetInt({0xFF, 0xFF, 0xFF, 0xFF}, 0), -1);
    EXPECT_EQ(ByteArrayFunc::ByteGetInt({7, 0, 0, 1, 0}, 1), 256);
    EXPECT_THROW(ByteArrayFunc::ByteGetInt({0, 0, 1, 0}, 1), std::out_of_range);
    Bytes bytes(5);
    // Bytes 2 to 5 would be needed, but 4 is the last. As -1 consists of 0xFF bytes, even a partly
    // done write would show in the comparison.
    EXPECT_THROW(ByteArrayFunc::ByteWriteInt(bytes, 2, -1), std::out_of_range);
    EXPECT_EQ(bytes, Bytes(5));

    ReadBuffer reader({1, 0, 0, 1, 0, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFE});
    EXPECT_EQ(reader.ReadByte(), 1);
    EXPECT_EQ(reader.ReadInt(), 256);
    EXPECT_EQ(reader.ReadInt64(), -2);
    EXPECT_THROW(reader.ReadByte(), std::out_of_range);
}

TEST(PbSerializer, ForgetsWhatTheLastMessageHad)
{
    PbSerializer serializer;
    pb_vesper::TResponse response;
    response.set_seq(7);
    // The token is the exception: the serializer keeps it from an answer and puts it into later
    // requests, even after a message without one.
    response.set_token("T");
    EXPECT_EQ(serializer.Deserialize(PbSerializer::Serialize(response)).Seq, 7u);
    const Message empty = serializer.Deserialize("");
    EXPECT_TRUE(empty.IsWhole && !empty.Seq && empty.Token.empty() && empty.Payload.empty());
    EXPECT_EQ(PbSerializer::Deserialize<pb_vesper::TRequest>(serializer.Serialize(1, "m", "")).token(), "T");
    // 0x0A announces field 1 with a length, but the length is missing.
    EXPECT_THROW(PbSerializer::Deserialize<pb_vesper::TRequest>("\x0A"), Protocol::Malformed);
}

TEST(PBTypeManager, KeepsTheFirstOfAName)
{
    PBTypeManager::RegisterType("call", pb_vesper::TRequest::descriptor());
    PBTypeManager::RegisterType("call", pb_vesper::TResponse::descriptor());
    EXPECT_EQ(PBTypeManager::getType("call"), pb_vesper::TRequest::descriptor());
    EXPECT_FALSE(PBTypeManager::hasKey("answer"));
    EXPECT_THROW(PBTypeManager::getInstance("answer"), std::out_of_range);
}

TEST(SocketMsgRecorder, WritesCallsWithoutTheToken)
{
    const Folder folder;
    std::filesystem::create_directory(folder / "app");
    // The record is written beside the application folder, not into it, so a subfolder keeps it
    // within the temporary one. The setting is global and cleared at the end.
    Engine::Folders::App = folder / "app";
    SocketMsgRecorder recorder;
    recorder.BeginRecord();
    pb_vesper::TRequest request;
    request.set_method("User.Login");
    request.set_token("a secret");
    recorder.RecordTRequest(request);
    recorder.EndRecord();
    EXPECT_FALSE(recorder.Recording());
    const std::string text = Engine::Files::ReadText(folder / "msgRecord.json");
    EXPECT_NE(text.find("\"Method\": \"User.Login\""), text.npos) << text;
    EXPECT_EQ(text.find("secret"), text.npos);
    EXPECT_TRUE(text.ends_with("#\n"));
    Engine::Folders::App.clear();
}
