#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <sys/socket.h>
#include <vector>

/// Measures how long datagrams take to some hosts and back: each of them returns what it gets. One thread at a time.
class Pings
{
public:
    /// It stays as long as the program.
    static Pings *Make();

    /// Looks the host up; false if it can't be reached. One that is known already gets the new port.
    bool Add(const std::string &aHost, int32_t aPort);
    /// Sends so many to each host, so many milliseconds apart. Gives how many came back.
    int32_t Run(int32_t aCount, int32_t aInterval);
    /// Of the latest run, with times in milliseconds:
    /// "host=example.com|_|sent=10|_|received=9|_|min=20.125|_|avg=24.500|_|max=31.000". Empty for an unknown host.
    std::string Report(const std::string &aHost) const;

private:
    using Clock = std::chrono::steady_clock;
    using Times = std::vector<std::chrono::duration<double, std::milli>>;
    struct Target
    {
        /// False if the device has no way there.
        bool Open();
        void Close();
        void Send();
        void Hear();
        bool HasAll() const { return Took.size() == Sent.size(); }

        std::string Host;
        sockaddr_storage Address;
        socklen_t Size;
        int Socket;
        std::vector<Clock::time_point> Sent; // by the number in it; zero once that is back
        Times Took;
    };

    void Hear(Clock::time_point aEnd, bool aUntilAllAreBack);

    std::vector<Target> mTargets;
};
