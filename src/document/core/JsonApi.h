#pragma once

#include <string>
#include <string_view>

#include <nlohmann/json.hpp>

namespace document {

// Records to and from JSON. A record says how by NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Record, field, ...).
class JsonApi {
public:
    // Empty when `record` was filled, else what is wrong with the text; the record is then as it was.
    template <class T>
    static std::string TryDeserialize(std::string_view text, T& record) {
        try {
            record = nlohmann::json::parse(text).get<T>();
            return "";
        } catch (const nlohmann::json::exception& exception) {
            return exception.what();
        }
    }

    template <class T>
    static std::string Serialize(const T& record) {
        // Bytes that are no UTF-8 become U+FFFD.
        return nlohmann::json(record).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
    }
};

}  // namespace document
