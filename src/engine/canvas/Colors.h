/*
 * Holds the interface's palette as compile-time constants, given in bytes from 0 to 255 for red,
 * green and blue.
 */
#pragma once

#include "engine/base/Maths.h"

// The interface's colours. Templates use them by name: "accent", "secondText".
namespace engine::Colors {

inline constexpr Color kAccent = Color::Bytes(18, 139, 240);
inline constexpr Color kText = Color::Bytes(40, 46, 51);
inline constexpr Color kSecondText = Color::Bytes(141, 141, 141);
inline constexpr Color kIcon = Color::Bytes(93, 105, 118);
inline constexpr Color kSelection = Color::Bytes(60, 145, 200);
inline constexpr Color kDanger = Color::Bytes(255, 85, 76);
inline constexpr Color kSuccess = Color::Bytes(9, 178, 45);
inline constexpr Color kCanvas = Color::Bytes(246, 247, 249);
inline constexpr Color kHairline = Color::Bytes(225, 228, 232);
inline constexpr Color kField = Color::Bytes(238, 240, 244);  // chips, search fields
inline constexpr Color kWhite = Color::Bytes(255, 255, 255);
inline constexpr Color kBlack = Color::Bytes(0, 0, 0);
// White with no opacity instead of black: a fade between this and white changes the opacity alone,
// without passing through grey.
inline constexpr Color kClear = Color::Bytes(255, 255, 255, 0);

}  // namespace engine::Colors
