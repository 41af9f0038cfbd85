#pragma once

#include <memory>

#include "service/Service.h"

namespace backend {

// HTTP before the service, on 127.0.0.1 only. It reads each request whole, on a thread of its own, before the service
// sees it; so one that is slow or endless holds up nobody.
class Front {
public:
    // Bytes of a body, as it comes and also unpacked.
    static constexpr size_t kLargestBody = 96u << 20;

    // Whether a service answers at that address.
    static bool IsAt(const std::string& address);

    explicit Front(Service& service);
    ~Front();

    // Takes that port, or any free one for 0, and tells the service its address. The port; 0 when it can't be had.
    int Open(int port);
    // Answers until another thread calls Stop.
    void Run();
    void Stop();

private:
    class Server;
    Service& service_;
    std::unique_ptr<Server> server_;
};

}  // namespace backend
