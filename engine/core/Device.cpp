/*
 * Asks Linux about the machine, mostly through files of the kernel and the system, anew at each
 * call. A file that can't be read counts as an empty line or 0, and the methods then turn to
 * another source or a neutral answer. What must last is the made-up number behind `Id`, which is
 * kept in the preferences.
 */
#include "engine/core/Device.h"

#include "engine/coding/Digest.h"
#include "engine/core/Preferences.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <random>
#include <unistd.h>

namespace Engine
{
namespace
{
/// Empty if there is no such file.
std::string FirstLine(const std::filesystem::path &aFile)
{
    std::string line;
    std::getline(std::ifstream(aFile), line);
    return line.substr(0, line.find('\0')); // texts of the device tree end with a 0
}

/// For machines without a number of their own.
std::string MadeUpNumber()
{
    constexpr const char *KEY = "DEVICE_NUMBER";
    if (!Preferences::Has(KEY))
    {
        std::random_device random;
        std::string number;
        for (int i = 0; i < 4; ++i) number += std::to_string(random()) + " ";
        Preferences::SetText(KEY, number);
        // Saved at once: were it lost, the next run would make another number and `Id` would
        // change.
        Preferences::Save();
    }
    return Preferences::GetText(KEY);
}
}

std::optional<bool> Device::PretendedNetwork;

bool Device::HasNetwork()
{
    if (PretendedNetwork) return *PretendedNetwork;
    ifaddrs *first = nullptr;
    if (getifaddrs(&first) != 0) return false;
    // Frees the list on whichever return is taken.
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs *)> all(first, freeifaddrs);
    for (const ifaddrs *one = first; one; one = one->ifa_next)
        if (one->ifa_addr && one->ifa_flags & IFF_RUNNING && !(one->ifa_flags & IFF_LOOPBACK) &&
            (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6))
            return true;
    return false;
}

std::string Device::Name()
{
    // One byte less is offered than there is, so a name that gets cut still ends with one of the
    // zeros set here.
    char name[256] = "";
    gethostname(name, sizeof name - 1);
    return name;
}

std::string Device::Kind()
{
    const std::string chassis = FirstLine("/sys/class/dmi/id/chassis_type");
    const bool isHandheld = chassis == "11" || chassis == "30" || chassis == "32"; // hand-held, tablet, detachable
    return isHandheld ? "Handheld" : "Desktop";
}

std::string Device::Model()
{
    // Boards that start from a device tree often have no DMI table, hence the second file.
    const std::string model = FirstLine("/sys/class/dmi/id/product_name");
    return model.empty() ? FirstLine("/proc/device-tree/model") : model;
}

std::string Device::System()
{
    constexpr std::string_view KEY = "PRETTY_NAME=";
    std::ifstream file("/etc/os-release");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(KEY))
        {
            // The quotes all stand behind the key, so its length still fits: PRETTY_NAME="Debian"
            // becomes Debian.
            std::erase(line, '"');
            return line.substr(KEY.size());
        }
    return "Linux";
}

std::string Device::Id()
{
    std::string number = FirstLine("/etc/machine-id");
    // A proper number has 32 digits; a missing file gives 0 characters and "uninitialized" 13, so
    // both lead to the made-up one.
    if (number.size() != 32) number = MadeUpNumber(); // new systems may have "uninitialized" there
    // With our name, or all programs that hash it would get the same.
    return Digest::Of("SHA256", "vesper " + number).substr(0, 32);
}

int32_t Device::Memory()
{
    // Widened before multiplying, as the bytes may not fit a 32-bit `long`: 4194304 pages of 4096
    // bytes are 17179869184, which the shift makes 16384 MB.
    const int64_t bytes = int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
    return int32_t(bytes >> 20);
}

int32_t Device::GraphicsMemory()
{
    int64_t most = 0;
    std::error_code error;
    // With the error code, a missing folder gives an empty loop instead of an exception. The
    // largest card counts, not the sum.
    for (const auto &card : std::filesystem::directory_iterator("/sys/class/drm", error))
    {
        int64_t bytes = 0;
        std::ifstream(card.path() / "device/mem_info_vram_total") >> bytes; // only some drivers tell
        most = std::max(most, bytes);
    }
    return int32_t(most >> 20);
}

int32_t Device::ProcessorSpeed()
{
    const std::string most = FirstLine("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq"); // in kHz
    if (!most.empty()) return std::atoi(most.c_str()) / 1000;
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("cpu MHz")) return std::atoi(line.substr(line.find(':') + 1).c_str());
    return 0;
}

bool Device::IsDevelopment()
{
#ifdef NDEBUG
    return false;
#else
    return true;
#endif
}
}
