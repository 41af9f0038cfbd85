#pragma once

#include "service/Service.h"

// What people do with each other's designs. Only what is public can be liked, commented on or reported.
//
//     likes (project, account, created)
//     comments (id, project, account, text, lang, created)
//     follows (follower, followed, created)
namespace backend::Social {

// Adds "comments", oldest first, and "likesCount" and "liked" below "visibility". `asking` may be "".
void AddToProject(Service& service, const std::string& project, const std::string& asking, Json& json);

// An account's public record; who never signed in has a name in it too.
Json Person(Service& service, const std::string& account);

// Keeps a person's report of a "project", a "comment" or an "account" for whoever runs the service.
Answer Report(Call& call, const std::string& kind, const std::string& id);

}  // namespace backend::Social

// What an account is to be told. The application words it, in its own language.
namespace backend::Mailbox {

// `type` is the application's name for it, `subject` the project, comment or person that it is about. The same deed is
// told once, and nobody is told of their own.
void Post(Database& db, const std::string& to, const std::string& type, const std::string& sender,
          const std::string& subject, const std::string& project = "");
// The deed was undone.
void Withdraw(Database& db, const std::string& type, const std::string& sender, const std::string& subject);

}  // namespace backend::Mailbox
