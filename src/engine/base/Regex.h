#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A Perl-like regular expression over characters; \w, \d, \s and \b know all scripts. A match that takes too many steps
// is logged and counts as none, so texts from outside can't hang it.
class Regex {
public:
    struct Match {
        size_t position = 0;  // in bytes
        // The whole match, then each group. A group that took no part is absent.
        std::vector<std::optional<std::string_view>> groups;

        std::string_view Text() const { return *groups[0]; }
        std::string Group(size_t index) const {
            return index < groups.size() && groups[index] ? std::string(*groups[index]) : std::string();
        }
    };
    enum Options { None = 0, IgnoreCase = 1, MultiLine = 2, DotMatchesAll = 4 };

    // A pattern that doesn't compile is logged and matches nothing.
    explicit Regex(std::string_view pattern, int options = None);

    // The groups point into `text`.
    std::optional<Match> Find(std::string_view text, size_t from = 0) const;
    std::vector<Match> FindAll(std::string_view text) const;
    bool Matches(std::string_view text) const { return Find(text).has_value(); }
    std::string Replace(std::string_view text, const std::function<std::string(const Match&)>& with) const;
    std::string Replace(std::string_view text, std::string_view with) const;

private:
    std::shared_ptr<void> code_;
};

}  // namespace engine
