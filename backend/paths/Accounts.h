#pragma once

#include "service/Service.h"

// Who is asking. Everything belongs to an account; a device on which nobody is signed in has one of its own, which
// isn't `signedIn`. What such an account has uploaded goes to whoever signs in on that device. A device's id is its
// only proof, so it is stored hashed and never told.
//
//     accounts (id, signedIn, username, firstName, lastName, about, avatar, skills, skillLevel, lang, created, ...)
namespace backend::Accounts {

// The name under which the package's own designs stand; nobody signs in with it.
constexpr char kOwnName[] = "Marbelvine";

// By the bearer token, or else by "device" in the query, the form or the JSON body. "" for somebody unknown, who may
// still read what is public. A token that isn't valid is refused.
std::string Asking(Call& call);
// The same for who is about to own something: a new device gets its account. Refused without token or device.
std::string Owner(Call& call);
// Refused without a token.
std::string SignedIn(Call& call);

// The account of a device; "" when it has none.
std::string OfDevice(Database& db, const std::string& device);
// The account of that name, made when there is none.
std::string Named(Database& db, const std::string& name);
// What everybody may know of an account. Refused when there is none.
Json PublicRecord(Service& service, const std::string& id);

}  // namespace backend::Accounts
