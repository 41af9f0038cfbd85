#pragma once

#include <string>
#include <vector>

namespace document {

// What may be said when the application is started:
//     --edition all|livingroom|bedroom|kitchen|bathroom|kids
//     --device desktop|tablet|phone
//     --language CODE                     instead of the system's, such as "he" or "pt-BR"
//     --picture FILE.png                  opens a first home, saves a picture of the window and ends
// and a link of the application or an address, which it opens.
struct StartValues {
    std::string link;
    std::string picture;
    std::string error;  // what can't be understood; empty when all is well

    // Takes the arguments without the program's name, and sets what they say.
    static StartValues Apply(const std::vector<std::string>& arguments);
};

}  // namespace document
