/*
 * Gives handlers typed access to what a request brought: parts of its path, fields and a JSON
 * body. A field that is missing or unreadable gives an empty text, false or zero, whereas a bad id
 * or body throws a Refusal. The JSON is parsed when it is first asked for, and then kept.
 */
#include "service/Call.h"

#include "service/Service.h"

namespace backend {

namespace {

// Copying and writing JSON goes as deep into the stack as its brackets do.
int Nesting(const std::string& json) {
    int depth = 0, deepest = 0;
    bool isInText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        // The character after a backslash is skipped, so that an escaped quote doesn't end the
        // text.
        if (isInText && json[i] == '\\') ++i;
        else if (json[i] == '"') isInText = !isInText;
        else if (!isInText && (json[i] == '[' || json[i] == '{')) deepest = std::max(deepest, ++depth);
        else if (!isInText && (json[i] == ']' || json[i] == '}')) --depth;
    }
    return deepest;
}

}  // namespace

Answer Answer::Redirect(std::string location) {
    Answer answer;
    answer.status = 302;
    answer.location = std::move(location);
    return answer;
}

Call::Call(Service& service) : service(service), db(service.db), files(service.files) {}

const std::string& Call::Id(const std::string& name) const {
    if (!IsPlainName(Part(name))) throw Refusal{400, "That is no id"};
    return Part(name);
}

const std::string& Call::Field(const std::string& name) const {
    static const std::string kNone;
    // Equal names keep the order in which they were added, and lower_bound gives the first, while
    // find may give any of them.
    return Has(name) ? fields.lower_bound(name)->second : kNone;
}

bool Call::Flag(const std::string& name) const { return Field(name) == "1" || EqualIgnoringCase(Field(name), "true"); }

int64_t Call::Number(const std::string& name) const { return ParseInt(Field(name)).value_or(0); }

std::vector<std::string> Call::Fields(const std::string& name) const {
    std::vector<std::string> all;
    for (auto [each, end] = fields.equal_range(name); each != end; ++each) all.push_back(each->second);
    return all;
}

void Call::AddFields(std::string_view query) {
    while (!query.empty() && fields.size() < kMostFields) {
        const std::string_view pair = query.substr(0, query.find('&'));
        query.remove_prefix(std::min(pair.size() + 1, query.size()));
        const size_t sign = std::min(pair.find('='), pair.size());
        // Only the first "=" divides: "a=b=c" gives "a" and "b=c", and "a" alone gets an empty
        // value.
        fields.emplace(UriUnescaped(pair.substr(0, sign)), UriUnescaped(pair.substr(std::min(sign + 1, pair.size()))));
    }
}

const Json& Call::Object() {
    constexpr int kDeepest = 32;
    // A body that is nested too deeply stays null, and is refused below just like broken JSON,
    // which here parses without an exception.
    if (object_.is_null() && Nesting(body) <= kDeepest) object_ = Json::parse(body, nullptr, false);
    if (!object_.is_object()) throw Refusal{400, "The body is no JSON object"};
    return object_;
}

}  // namespace backend
