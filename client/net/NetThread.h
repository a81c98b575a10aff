#pragma once

#include <asio/io_context.hpp>

namespace Quillmark::Framework::Net
{
/// The thread that waits for all sockets of the client, from the first use to the end of the program.
class NetThread
{
public:
    static asio::io_context &Context();
};
}
