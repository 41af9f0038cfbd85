#pragma once

#include <map>
#include <string>
#include <vector>

#include "service/Database.h"
#include "service/FileStore.h"
#include "service/Values.h"

namespace backend {

class Service;

// Thrown by a handler: the request ends with that status, and all that it changed is taken back.
struct Refusal {
    int status;
    std::string why;
};

// What a handler returns: a text, JSON, or {body, type}.
struct Answer {
    Answer(std::string text = "", std::string type = "text/plain; charset=utf-8")
        : body(std::move(text)), type(std::move(type)) {}
    Answer(const char* text) : Answer(std::string(text)) {}
    Answer(const Json& json) : Answer(json.dump(-1, ' ', false, Json::error_handler_t::replace), "application/json") {}
    static Answer Redirect(std::string location);

    std::string body, type, location;
    int status = 200;
};

// One request, read whole and unpacked, within its transaction.
class Call {
public:
    explicit Call(Service& service);

    Service& service;
    Database& db;
    FileStore& files;

    // What stands for ":name" in the path, unescaped.
    const std::string& Part(const std::string& name) const { return parts.at(name); }
    // The same for an id or a file's name: anything but a plain name is refused.
    const std::string& Id(const std::string& name = "id") const;

    // From the query or the form, texts and files alike: the first of that name, "" without one.
    const std::string& Field(const std::string& name) const;
    bool Has(const std::string& name) const { return fields.contains(name); }
    // "true" in any case, or "1".
    bool Flag(const std::string& name) const;
    int64_t Number(const std::string& name) const;
    std::vector<std::string> Fields(const std::string& name) const;
    static constexpr size_t kMostFields = 1000;
    // Those of a query: "name=value&...". What is beyond the most is left out.
    void AddFields(std::string_view query);
    // The body of a request that isn't a form; refused unless it is a JSON object.
    const Json& Object();

    // As the front has read it.
    std::string method, path, token, body;
    std::multimap<std::string, std::string> fields;
    std::map<std::string, std::string> parts;

private:
    Json object_;
};

}  // namespace backend
