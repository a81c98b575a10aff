/*
 * Measures the client's Link against bare sockets on this machine: messages that go there and back
 * one at a time, and a stream of 100,000. Two Echo servers answer from threads of their own, one
 * for each kind of client. Client counts its answers down in an atomic that the measuring thread
 * waits on. The clients live in an inner scope of main and are gone before the servers are
 * destroyed, as an Echo can join its thread only after its connection has ended.
 */
#include "client/net/Frame.h"
#include "client/net/Link.h"
#include "client/net/NetworkMgr.h"
#include "support/Compare.h"

#include <asio/io_context.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <cstdio>
#include <thread>

using asio::ip::tcp;
using namespace Quillmark::Framework::Net;

namespace
{
constexpr int32_t SIZE = 200; // a message of the usual kind, with its header
constexpr int32_t TRIPS = 2000, STREAMED = 100'000;

/// Sends back whatever it reads, as the other side of a connection on this machine.
class Echo
{
public:
    /// Bare: as it came. Otherwise as a server writes frames, whose length counts the header too.
    explicit Echo(bool aIsBare) : mIsBare(aIsBare), mThread([this] { Run(); }) {}
    ~Echo() { mThread.join(); } // once the client has gone
    int32_t Port() const { return mListener.local_endpoint().port(); }

private:
    void Run()
    {
        // Takes a single connection, and the thread ends with it.
        tcp::socket socket = mListener.accept();
        // Turns off the gathering of small writes, which could hold a message back until earlier
        // ones are acknowledged.
        socket.set_option(tcp::no_delay(true));
        std::vector<uint8_t> bytes(64 << 10);
        asio::error_code error;
        size_t held = 0;
        while (!error)
        {
            held += socket.read_some(asio::buffer(bytes.data() + held, bytes.size() - held), error);
            // Only whole frames are answered: of 450 bytes held, 400 go out and 50 wait for the
            // rest of their frame.
            const size_t whole = mIsBare ? held : held / SIZE * SIZE;
            // Message writes the length without the header. Setting the fourth byte, the lowest of
            // the length, is enough to make it SIZE, as long as SIZE stays below 256.
            if (!mIsBare)
                for (size_t at = 0; at < whole; at += SIZE) bytes[at + 3] = SIZE;
            if (whole) asio::write(socket, asio::buffer(bytes.data(), whole), error);
            // The incomplete frame moves to the front, where the next read adds to it.
            std::copy(bytes.begin() + long(whole), bytes.begin() + long(held), bytes.begin());
            held -= whole;
        }
    }

    const bool mIsBare;
    asio::io_context mContext;
    // Port 0 lets the system choose a free one, which Port then tells the clients.
    tcp::acceptor mListener{mContext, {asio::ip::address_v4::loopback(), 0}};
    // Has to be declared last: members are made in this order, and the thread uses the listener as
    // soon as it starts.
    std::thread mThread;
};

std::shared_ptr<Buffer> Message()
{
    auto frame = NetworkMgr::BufferObjectPool.New();
    // The length counts only the text that follows the header; Echo changes it to the full size on
    // the way back.
    frame->WriteInt(SIZE - Frame::HEAD_LEN);
    frame->WriteByte(0);
    frame->WriteBytes(std::string(SIZE - Frame::HEAD_LEN, 'x'));
    frame->Valid = true;
    return frame;
}

/// A link whose answers are counted, and answered in turn as long as trips are left.
class Client
{
public:
    explicit Client(int32_t aPort) : mLink(Link::Connect("127.0.0.1", aPort, false))
    {
        while (mLink->State() == Link::EState::CONNECTING) std::this_thread::yield();
        // For each answer the packet goes back to its pool, the next message is sent if trips are
        // left, and the last answer wakes Wait.
        mLink->Start(mQueue,
                     [this](std::unique_ptr<Packet> aPacket)
                     {
                         NetworkMgr::PacketObjectPool.Restore(std::move(aPacket));
                         // With three trips, Travel sends the first and the first two answers send
                         // one each; the third brings the count to 0 and sends nothing. While
                         // streaming the count is 0 already, so answers send nothing.
                         if (mTrips > 0 && --mTrips > 0) Send();
                         if (--mAwaited == 0) mAwaited.notify_one();
                     });
    }
    // Ending the connection is also what lets the Echo's thread finish.
    ~Client() { mLink->Close(); }

    void Travel()
    {
        // Both counts are set before the first message goes out, because its answer may arrive at
        // once.
        mTrips = mAwaited = TRIPS;
        Send();
        Wait();
    }
    void Stream()
    {
        mAwaited = STREAMED;
        for (int32_t i = 0; i < STREAMED; ++i) Send();
        Wait();
    }

private:
    void Send()
    {
        mQueue->Add(Message());
        mLink->Flush();
    }
    void Wait()
    {
        // Sleeps only if the count is still the one just read, so a last answer that comes in
        // between is not missed.
        for (int32_t left; (left = mAwaited) != 0;) mAwaited.wait(left);
    }

    std::atomic<int32_t> mTrips = 0, mAwaited = 0;
    const std::shared_ptr<SendQueue> mQueue = std::make_shared<SendQueue>();
    const std::shared_ptr<Link> mLink;
};

/// The same with nothing but the system's own calls.
class BareClient
{
public:
    explicit BareClient(int32_t aPort)
    {
        mSocket.connect({asio::ip::address_v4::loopback(), uint16_t(aPort)});
        mSocket.set_option(tcp::no_delay(true));
    }

    void Travel()
    {
        for (int32_t i = 0; i < TRIPS; ++i)
        {
            asio::write(mSocket, asio::buffer(mMessage));
            // The answer is as long as the message and takes its place, so one buffer serves all
            // trips.
            asio::read(mSocket, asio::buffer(mMessage));
        }
    }
    void Stream()
    {
        constexpr int32_t AT_ONCE = 200;
        // Sending and reading have to overlap. 20 MB of unread answers would fill the sockets'
        // buffers, and both sides would then wait for each other.
        std::thread sender(
            [this]
            {
                // One write holds 200 messages, or 40,000 bytes, so 500 writes send them all.
                const std::string messages(size_t(SIZE) * AT_ONCE, 'x');
                for (int32_t i = 0; i < STREAMED; i += AT_ONCE) asio::write(mSocket, asio::buffer(messages));
            });
        std::vector<uint8_t> bytes(64 << 10);
        // A stream has no borders between messages, so the bytes are counted, 20,000,000 in all,
        // and not the reads.
        for (int64_t left = int64_t(SIZE) * STREAMED; left > 0;)
            left -= int64_t(mSocket.read_some(asio::buffer(bytes)));
        sender.join();
    }

private:
    asio::io_context mContext;
    tcp::socket mSocket{mContext};
    std::string mMessage = std::string(SIZE, 'x');
};

double SecondsFor(const std::function<void()> &aWork)
{
    const auto begin = std::chrono::steady_clock::now();
    aWork();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}
}

int main()
{
    Echo framed(false), bare(true);
    bool reached = true;
    {
        Client ours(framed.Port());
        BareClient bound(bare.Port());
        for (const Comparison &comparison : {Comparison{"a message there and back", [&] { ours.Travel(); }, "bare",
                                                        [&] { bound.Travel(); }, 1.5, TRIPS},
                                             Comparison{"messages sent one by one", [&] { ours.Stream(); },
                                                        "bare, 200 at once", [&] { bound.Stream(); }, 25, STREAMED}})
            reached &= Compare(comparison);
        // Seconds for all trips become microseconds for one: 0.05 s for 2,000 trips is 25 us.
        std::printf("echo_trip client %.1f us\n", SecondsFor([&] { ours.Travel(); }) / TRIPS * 1e6);
        std::printf("echo_one_by_one client %.0f messages/s\n", STREAMED / SecondsFor([&] { ours.Stream(); }));
    }
    return reached ? 0 : 1;
}
