#pragma once

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/native/Process.h"

// Exported files, as programs read them that nobody here wrote.
namespace app::test {

// What the program writes; it must be there, and content.
inline std::string OutputOf(const std::vector<std::string>& arguments) {
    const auto process = engine::Process::Start(arguments);
    if (!process) return ADD_FAILURE() << arguments[0] << " isn't installed", "";
    while (!process->HasEnded()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_EQ(process->Result(), 0) << arguments[0] << ": " << process->Output();
    return process->Output();
}

// The text of each page of a sound PDF, without the reader's marks for its direction.
inline std::vector<std::string> HeadingsOf(const engine::Path& pdf) {
    OutputOf({"qpdf", "--check", pdf});
    std::string text = OutputOf({"pdftotext", pdf, "-"});
    for (const char* mark : {"\u202A", "\u202B", "\u202C"}) text = engine::Replaced(text, mark, "");
    std::vector<std::string> pages = engine::Split(text, "\f");
    pages.pop_back();
    for (std::string& page : pages) page = engine::Trimmed(page);
    return pages;
}

inline std::vector<std::string> NamesIn(const engine::Path& folder) {
    std::vector<std::string> names;
    if (engine::FolderExists(folder))
        for (const auto& file : engine::ListFiles(folder, true)) names.push_back(file.lexically_relative(folder));
    return names;
}

}  // namespace app::test
