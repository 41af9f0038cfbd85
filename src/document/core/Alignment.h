#pragma once

namespace document {

// Where something stands within, or just outside of, what is around it.
enum class HorizontalAlign { None, OuterLeft, Left, Center, Right, OuterRight };
enum class VerticalAlign { None, OuterTop, Top, Middle, Bottom, OuterBottom };

}  // namespace document
