#include "client/net/LookUp.h"

using asio::ip::tcp;

namespace Quillmark::Framework::Net
{
void LookUp(tcp::resolver &aResolver, const std::string &aHost, int32_t aPort, std::optional<tcp> aFamily,
            const OnLookedUp &aOnDone)
{
    if (aPort < 0 || aPort > UINT16_MAX) return aOnDone(asio::error::invalid_argument, {}); // a resolver would cut it
    asio::error_code isName;
    const tcp::endpoint place(asio::ip::make_address(aHost, isName), uint16_t(aPort));
    if (!isName && (!aFamily || *aFamily == place.protocol())) // so it need not queue behind slow look-ups
        return aOnDone({}, tcp::resolver::results_type::create(place, aHost, {}));
    const std::string port = std::to_string(aPort);
    if (aFamily) aResolver.async_resolve(*aFamily, aHost, port, aOnDone);
    else aResolver.async_resolve(aHost, port, aOnDone);
}
}
