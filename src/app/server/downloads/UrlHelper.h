#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace app {

// Addresses: reading and extending their queries, and trying several in turn.
class UrlHelper {
public:
    // Begins with "http", in any letter case.
    static bool IsUrl(std::string_view path);
    // In the browser or the mail program.
    static void OpenUrl(const std::string& url);

    // Names and values in their order; a name may come twice.
    using Query = std::vector<std::pair<std::string, std::string>>;
    // Of a link or a bare query, not unescaped. A pair has a value when it has exactly one "=".
    static Query ParseQueryString(std::string_view link);
    // `query` is escaped already.
    static std::string AppendQueryToUrl(std::string_view url, std::string_view query);
    // So that no cache on the way answers.
    static std::string AppendRandomParamToUrl(std::string_view url);

    // What one address gave.
    struct DownloadInfo {
        std::string responseText;  // empty after a failure
        bool isHttpError = false, isNetworkError = false;
        int64_t responseCode = 0;  // 0 from the cache
    };
    // Hands the answers to `handler` in the list's order until it accepts one, and tells whether it did. With
    // `useCache` an address is asked once in two weeks.
    using Handler = std::function<bool(const std::string& url, const DownloadInfo& answer)>;
    static void EnumerateUrls(std::vector<std::string> urls, Handler handler, std::function<void(bool)> callback,
                              bool useCache);
};

}  // namespace app
