#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Files.h"

struct sqlite3;
struct sqlite3_stmt;

namespace backend {

using namespace engine;

// What a "?" of a statement is bound to, and what a column holds. Flags are the numbers 0 and 1.
using Value = std::variant<std::nullptr_t, int64_t, double, std::string>;
using Values = std::vector<Value>;

// One row of an answer, by the names of its columns. NULL reads as "" or 0.
class Row {
public:
    std::string Text(const std::string& column) const;
    int64_t Number(const std::string& column) const;
    double Real(const std::string& column) const;
    bool Flag(const std::string& column) const { return Number(column) != 0; }

private:
    friend class Database;
    std::map<std::string, Value> columns_;
};

// SQLite. Whatever comes from outside is bound, never written into a statement. Failures throw, which ends the request
// and takes back all that it changed.
//
//     db.Upgrade("projects", {"CREATE TABLE projects (id, title)", "ALTER TABLE projects ADD linked DEFAULT 0"});
//     db.Run("INSERT INTO projects (id, title) VALUES (?, ?)", {id, title});  // name the columns: others may follow
//     if (const auto row = db.One("SELECT title FROM projects WHERE id = ?", {id})) return row->Text("title");
class Database {
public:
    explicit Database(const Path& file);
    ~Database();
    Database(const Database&) = delete;

    // One step in the life of a family of tables: statements, or what they can't say.
    using Step = std::variant<const char*, void (*)(Database&)>;
    // Takes the steps that this database hasn't had yet, in their order. A data folder may be of any earlier version: a
    // step that people have had stays as it is, and every change of the tables is a further one.
    void Upgrade(const std::string& family, std::initializer_list<Step> steps);

    // Takes back what was done since "BEGIN". After some failures, such as a full disk, SQLite has done so itself.
    void RollBack();

    // Any number of statements without values.
    void Script(const std::string& statements);
    // How many rows it changed.
    int Run(const std::string& statement, const Values& values = {});
    std::vector<Row> All(const std::string& statement, const Values& values = {});
    std::optional<Row> One(const std::string& statement, const Values& values = {});
    // The first column of the first row; 0 without one.
    int64_t Count(const std::string& statement, const Values& values = {});

private:
    Database(const Path& file, sqlite3* connection) : file_(file), connection_(connection) {}
    sqlite3_stmt* Prepared(const std::string& statement);
    [[noreturn]] void Fail(const std::string& statement) const;

    const Path file_;
    sqlite3* connection_;
    std::map<std::string, sqlite3_stmt*> prepared_;
};

}  // namespace backend
