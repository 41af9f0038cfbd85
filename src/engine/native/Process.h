#pragma once

#include <memory>
#include <string>
#include <vector>

namespace engine {

// Another program, started with an argument list and never through a shell.
class Process {
public:
    // None when there is no such program.
    static std::unique_ptr<Process> Start(const std::vector<std::string>& arguments);
    ~Process();
    Process(const Process&) = delete;

    // Takes in what it has written; true once it has ended.
    bool HasEnded();
    const std::string& Output() const { return output_; }
    // 0 when it went well.
    int Result() const { return result_; }

private:
    Process(int id, int pipe) : id_(id), pipe_(pipe) {}

    int id_, pipe_, result_ = -1;
    std::string output_;
};

}  // namespace engine
