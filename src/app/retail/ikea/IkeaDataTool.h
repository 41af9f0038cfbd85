#pragma once

#include <functional>
#include <string>

#include "app/ui/commands/Command.h"
#include "document/retail/IkeaRecords.h"
#include "engine/base/Files.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

// For the catalog's makers: looks the retailer's items up in its stores, and writes numbers, prices, texts and the
// countries that sell them into their definition files. Where a store doesn't answer, its country stays as it is.
class IkeaDataTool {
public:
    // Asks at which model to begin, and runs on the authoring folder.
    static void DownloadAndSaveFurnitureInfo();
    // On the items that have a file below `root`. One that can't be read or written ends the run with an exception.
    static Routine DownloadAndSaveFurnitureInfo(IkeaParserParams parameters, Path root,
                                                std::function<void(const std::string& item)> modelParseCallback,
                                                std::function<void()> callback);
};

// Only while authoring.
class DebugCheckIkeaFurnitureOnSale final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
