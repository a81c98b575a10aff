/*
 * Answers scripts' questions about the device's name, network address and clock, and about the
 * game's version. Nothing is kept between calls: each answer is worked out anew.
 */
#include "client/objects/Utils.h"

#include "client/core/LocalTime.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <memory>
#include <net/if_arp.h>
#include <netpacket/packet.h>
#include <string_view>

using namespace Engine;

namespace Quillmark::Framework
{
static const auto description =
    Describe<Utils>("Quillmark.Framework.Utils")
        .Members<&Utils::GetComputerName, &Utils::GetInternalIP, &Utils::GetTime, &Utils::GetYear>();

std::string Utils::GetComputerName() { return Device::Name(); }

std::string Utils::GetInternalIP()
{
    ifaddrs *first = nullptr;
    if (getifaddrs(&first) != 0) return "";
    // Frees the list on every way out. The names and addresses used below point into it, so it
    // must live until the text is made.
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs *)> all(first, freeifaddrs);
    // An entry may come without an address, so that is checked before its family.
    const auto isOf = [](const ifaddrs &aEntry, int aFamily)
    { return aEntry.ifa_addr && aEntry.ifa_addr->sa_family == aFamily; };

    // The system lists an interface once for its hardware and again for each address. The outer
    // loop finds hardware entries of the Ethernet kind, the inner one an IPv4 entry of the same
    // name. With "lo" and "wlan0", "lo" is passed over for its type, and the address of "wlan0" is
    // returned. A link without an IPv4 address just leads on to the next.
    for (const ifaddrs *link = first; link; link = link->ifa_next)
    {
        if (!isOf(*link, AF_PACKET)) continue;
        if (reinterpret_cast<const sockaddr_ll *>(link->ifa_addr)->sll_hatype != ARPHRD_ETHER) continue; // wireless too
        for (const ifaddrs *address = first; address; address = address->ifa_next)
        {
            if (!isOf(*address, AF_INET) || std::string_view(address->ifa_name) != link->ifa_name) continue;
            char text[INET_ADDRSTRLEN] = "";
            inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in *>(address->ifa_addr)->sin_addr, text, sizeof text);
            return text;
        }
    }
    return "";
}

std::string Utils::GetTime() { return LocalTime("%Y-%m-%d %H:%M"); }
std::string Utils::GetYear() { return LocalTime("%Y"); }
}

namespace Quillmark::Game
{
static const auto description =
    Describe<Version>("Quillmark.Game.Version")
        .Members<&Version::mMajor, &Version::mMinor, &Version::mRevision, &Version::GetVersion>();

std::string Version::GetVersion()
{
    return std::to_string(mMajor) + "." + std::to_string(mMinor) + "." + std::to_string(mRevision);
}
}
