#pragma once

#include <asio/ip/tcp.hpp>
#include <functional>
#include <optional>

namespace Quillmark::Framework::Net
{
using OnLookedUp = std::function<void(const asio::error_code &, const asio::ip::tcp::resolver::results_type &)>;

/// Finds the places of a host, which is a name or an address; with a family, only those of that one. Names are looked
/// up side by side, and who asks for one that is under way, or was found just now, has the same answer: it may take
/// longer than an attempt to connect. For the network thread, where the handler is called too.
void LookUp(const std::string &aHost, int32_t aPort, std::optional<asio::ip::tcp> aFamily, const OnLookedUp &aOnDone);
}
