#pragma once

namespace document {

// Joins the folders of this storey that ask one another only through hooks: the plan, the catalog, the files. Once, at
// start-up; a test that brings a catalog of its own does without.
void ConnectDocument();

}  // namespace document
