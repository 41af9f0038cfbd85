/*
 * Leads each call to its handler and wraps the work in a transaction. Handle asks Find for the
 * route, which also fills the call's parts, then runs the handler within Transaction and turns
 * exceptions into answers. One mutex puts requests and the jobs' database work in a single line,
 * and the files follow the outcome of the database.
 */
#include "service/Service.h"

namespace backend {

namespace {

const Path& Made(const Path& folder) {
    if (!MakeFolder(folder)) throw std::runtime_error("The data folder can't be made");
    return folder;
}

using Parts = std::map<std::string, std::string>;

std::optional<Parts> Match(const std::vector<std::string>& pattern, const std::vector<std::string>& steps) {
    Parts parts;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (i == steps.size()) return {};
        if (pattern[i] == "*") {
            parts["*"] = Join({steps.begin() + long(i), steps.end()}, "/");
            return parts;
        }
        if (pattern[i].starts_with(':')) parts[pattern[i].substr(1)] = steps[i];
        else if (pattern[i] != steps[i]) return {};
    }
    if (pattern.size() != steps.size()) return {};
    return parts;
}

Answer Refused(const Refusal& refusal) {
    Answer answer(refusal.why);
    answer.status = refusal.status;
    return answer;
}

}  // namespace

Service::Service(const Path& folder)
    : folder(Made(folder)), db(folder / "backend.sqlite"), files(folder / "files"), jobs(*this) {}

void Service::On(const std::string& method, const std::string& pattern, Handler handler) {
    routes_.push_back({method, Split(pattern, "/", false), std::move(handler)});
}

const Service::Route* Service::Find(Call& call) const {
    // Cut first, unescaped then: an escaped "/" stays within its step.
    std::vector<std::string> steps = Split(call.path, "/", false);
    // A "+" in a path is meant literally, so it is escaped first to come out unchanged.
    for (std::string& step : steps) step = UriUnescaped(Replaced(step, "+", "%2B"));
    const Route* best = nullptr;
    for (const Route& route : routes_) {
        const auto parts = route.method == call.method ? Match(route.steps, steps) : std::nullopt;
        // Steps less parts are the fixed ones: "projects/new" has 2 and beats "projects/:id" with
        // 1. On a tie the route added first stays.
        if (!parts || (best && route.steps.size() - parts->size() <= best->steps.size() - call.parts.size())) continue;
        best = &route;
        call.parts = *parts;
    }
    return best;
}

Answer Service::Handle(Call& call) {
    const Route* route = Find(call);
    if (!route) return Refused({404, "There is nothing here"});
    try {
        Answer answer;
        Transaction([&] { answer = route->handler(call); });
        return answer;
    } catch (const Refusal& refusal) {
        return Refused(refusal);
    } catch (const std::exception& exception) {
        // The pattern, since the path and its query may hold secrets.
        Log::Error(call.method + " /" + Join(route->steps, "/") + ": " + exception.what());
        return Refused({500, "That went wrong here"});
    }
}

void Service::Transaction(const std::function<void()>& work) {
    // The mutex isn't recursive: work must not call Transaction again.
    const std::lock_guard lock(mutex_);
    db.Run("BEGIN");
    try {
        work();
        // A COMMIT that fails is rolled back like failed work. Removed files are deleted only
        // after it succeeds, as that can't be undone.
        db.Run("COMMIT");
    } catch (...) {
        files.EndTransaction(false);
        db.RollBack();
        throw;
    }
    files.EndTransaction(true);
}

}  // namespace backend
