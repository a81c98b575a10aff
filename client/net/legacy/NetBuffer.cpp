#include "client/net/legacy/NetBuffer.h"

#include "engine/core/Console.h"

using Engine::Console;

namespace Quillmark::Net
{
bool NetBuffer::Expand(int32_t aLength)
{
    const int64_t capacity = int64_t(Capcity()) + aLength;
    if (capacity > MAX_NUMBER)
    {
        Console::Error("网络模块错误: 消息长度超过最大值 当前值为" + std::to_string(capacity) + Console::StackTrace());
        return false;
    }
    try
    {
        ExpandTo(int32_t(capacity));
        return true;
    }
    catch (const std::bad_alloc &error)
    {
        Console::Error("网络模块错误: 创建array时遇到异常 当前值为" + std::to_string(capacity) + error.what());
        return false;
    }
}
}
