#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/base/Files.h"

namespace backend {

using namespace engine;

class Service;

// What takes long or may crash is done by another program, in a folder of its own. A job is a row in the database from
// the request that asks for it until its result is stored, so it survives a restart. Of each kind one runs at a time.
class Jobs {
public:
    // All three are called within a transaction. `subject` says what the job is about: an id.
    struct Kind {
        // Puts into the folder what the worker needs, and says how to start it. No command: there is nothing to do.
        std::function<std::vector<std::string>(const std::string& subject, const Path& folder)> prepare;
        // The worker ended well. An exception makes it a failure all the same.
        std::function<void(const std::string& subject, const Path& folder)> finish;
        // It failed, crashed or didn't end in time, or the service died of it again and again.
        std::function<void(const std::string& subject, const Path& folder)> fail;
        double seconds = 600;
    };
    explicit Jobs(Service& service);
    ~Jobs() { Stop(); }

    void AddKind(const std::string& name, Kind kind) { kinds_[name] = std::move(kind); }
    // Within a transaction.
    void Add(const std::string& kind, const std::string& subject);
    // Another limit for every kind.
    void SetSeconds(double seconds);

    void Start();
    // Ends the workers; their jobs begin anew at the next start.
    void Stop();

    // A program that lies beside this one.
    static Path Program(const std::string& name);

private:
    bool RunNext(const std::string& name, const Kind& kind);
    void WakeLanes();

    Service& service_;
    std::map<std::string, Kind> kinds_;
    std::vector<std::thread> lanes_;
    std::atomic<bool> isStopping_ = false;
    std::atomic<int> wakes_ = 0;
};

}  // namespace backend
