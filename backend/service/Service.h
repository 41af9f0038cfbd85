#pragma once

#include <functional>
#include <mutex>

#include "service/Call.h"
#include "service/Jobs.h"

namespace backend {

// What one family tells the others, within its transaction. Unlike with an Event, a listener that fails ends the
// request.
template <class... Args>
class News {
public:
    void Add(std::function<void(Args...)> listener) { listeners_.push_back(std::move(listener)); }
    void Raise(Args... args) const {
        for (const auto& listener : listeners_) listener(args...);
    }

private:
    std::vector<std::function<void(Args...)>> listeners_;
};

// The service without its front: what it stores, and which handler answers which path. A family of paths adds itself:
//
//     void AddFeedback(Service& service) {
//         service.db.Upgrade("feedback", {"CREATE TABLE IF NOT EXISTS feedback (created, text)"});
//         service.On("POST", "/feedback", [](Call& call) -> Answer { ...; return "OK"; });
//     }
//
// Requests are answered one at a time, each in one transaction. So nothing in a handler needs a lock, and nothing in a
// handler may take long: that is a job (Jobs.h).
class Service {
public:
    explicit Service(const Path& folder);

    const Path folder;
    Database db;
    FileStore files;
    Jobs jobs;

    // Where it is reached, without a "/" at the end. It may be another one after a restart: store names, not addresses.
    std::string address;
    // "" for no name.
    std::string FileUrl(const std::string& name) const { return name.empty() ? "" : address + "/files/" + name; }

    // ":name" in the pattern stands for one step of the path, "*" at its end for all the rest (Part("*")). A "/" at the
    // end of a path doesn't count. Where several patterns fit, the one with the most fixed steps answers.
    using Handler = std::function<Answer(Call&)>;
    void On(const std::string& method, const std::string& pattern, Handler handler);
    Answer Handle(Call& call);

    // For work outside a request, from any thread. An exception takes all of it back, and goes on.
    void Transaction(const std::function<void()>& work);

    // ---- Between the families ----
    // A project was uploaded, anew or in part; the call has its form.
    News<Call&, const std::string& /* project */> ProjectStored;
    // Its row stays, marked as deleted.
    News<const std::string& /* project */> ProjectDeleted;
    News<const std::string& /* project */> PhotoTaken;
    // Somebody is signed in on a device: what that device's own account has goes to theirs.
    News<const std::string& /* device's account */, const std::string& /* account */> AccountJoined;
    // Listeners add their members to the answer.
    News<const std::string& /* account */, Json&> ProfileAnswered;

private:
    struct Route {
        std::string method;
        std::vector<std::string> steps;
        Handler handler;
    };
    const Route* Find(Call& call) const;

    std::vector<Route> routes_;
    std::mutex mutex_;
};

}  // namespace backend
