/*
 * Runs SQL on one SQLite connection and hands results back as rows of typed values. Script takes
 * whole texts without values; Run, One and Count go through All, which binds values to a prepared
 * statement and reads every row before it returns. Prepared statements are kept by their text for
 * the next call. Failures in opening, preparing and stepping end in Fail, which throws.
 */
#include "service/Database.h"

#include <sqlite3.h>

#include "engine/base/Text.h"

namespace backend {

// A real number or a NULL reads as empty text. A column that isn't in the row throws.
std::string Row::Text(const std::string& column) const {
    const Value& value = columns_.at(column);
    if (const auto* number = std::get_if<int64_t>(&value)) return std::to_string(*number);
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : "";
}

int64_t Row::Number(const std::string& column) const {
    const Value& value = columns_.at(column);
    // The fraction is cut off, so 2.9 reads as 2. Text reads as 0, even if it holds digits.
    if (const auto* real = std::get_if<double>(&value)) return int64_t(*real);
    const auto* number = std::get_if<int64_t>(&value);
    return number ? *number : 0;
}

double Row::Real(const std::string& column) const {
    const auto* real = std::get_if<double>(&columns_.at(column));
    return real ? *real : double(Number(column));
}

// It is complete before the file is opened, so that one that can't be read is closed again.
Database::Database(const Path& file) : Database(file, nullptr) {
    if (sqlite3_open(file.c_str(), &connection_) != SQLITE_OK) Fail("opening it");
    // What was confirmed is on the disk.
    Script(
        "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 10000");
    Script("CREATE TABLE IF NOT EXISTS versions (family TEXT PRIMARY KEY, steps INTEGER)");
}

Database::~Database() {
    // SQLite doesn't close a connection that still has statements, so they go first.
    for (const auto& [text, statement] : prepared_) sqlite3_finalize(statement);
    sqlite3_close(connection_);
}

void Database::Fail(const std::string& statement) const {
    const int error = sqlite3_errcode(connection_);
    const std::string where = Concat(sqlite3_errmsg(connection_), " (", file_.string(), ")");
    if (error != SQLITE_NOTADB && error != SQLITE_CORRUPT) throw std::runtime_error(where + " in " + statement);
    throw std::runtime_error(where +
                             ". It is damaged: end the backend, and put a backup of that folder in its place, or move "
                             "it away to begin anew");
}

// Steps are known only by their place: with 2 of 5 taken, those at 2, 3 and 4 run, and 5 is
// stored. So new ones belong at the end, and changing one that was taken has no effect on that
// database.
void Database::Upgrade(const std::string& family, std::initializer_list<Step> steps) {
    const size_t taken = size_t(Count("SELECT steps FROM versions WHERE family = ?", {family}));
    if (taken >= steps.size()) return;
    Script("BEGIN");  // what fails ends the start, and is taken back with the connection
    for (size_t i = taken; i < steps.size(); ++i) {
        const Step& step = steps.begin()[i];
        if (const auto* statements = std::get_if<const char*>(&step)) Script(*statements);
        else std::get<1>(step)(*this);
    }
    Run("INSERT OR REPLACE INTO versions (family, steps) VALUES (?, ?)", {family, int64_t(steps.size())});
    Script("COMMIT");
}

void Database::RollBack() {
    // Without an open transaction ROLLBACK is itself an error, and SQLite ends some transactions
    // on its own when a statement fails.
    if (!sqlite3_get_autocommit(connection_)) Script("ROLLBACK");
}

void Database::Script(const std::string& statements) {
    if (sqlite3_exec(connection_, statements.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) Fail(statements);
}

sqlite3_stmt* Database::Prepared(const std::string& statement) {
    if (const auto known = prepared_.find(statement); known != prepared_.end()) return known->second;
    // Filters can be combined in more ways than are worth keeping.
    constexpr size_t kMostKept = 500;
    if (prepared_.size() == kMostKept)
        for (const auto& [text, old] : std::exchange(prepared_, {})) sqlite3_finalize(old);
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(connection_, statement.c_str(), -1, &prepared, nullptr) != SQLITE_OK) Fail(statement);
    return prepared_[statement] = prepared;
}

std::vector<Row> Database::All(const std::string& statement, const Values& values) {
    // The reset happens on every way out, also when Fail throws: a statement left midway would
    // hold its read transaction open and couldn't be bound again.
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> running(Prepared(statement), sqlite3_reset);
    sqlite3_stmt* const each = running.get();
    if (sqlite3_bind_parameter_count(each) != int(values.size()))
        throw std::logic_error("Values don't fit " + statement);
    for (int place = 1; const Value& value : values) {
        // The text isn't copied, as `values` outlives the steps. A reset keeps old bindings, but
        // the check of the count above ensures that the next run replaces them all.
        if (const auto* text = std::get_if<std::string>(&value))
            sqlite3_bind_text64(each, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
        else if (const auto* number = std::get_if<int64_t>(&value)) sqlite3_bind_int64(each, place, *number);
        else if (const auto* real = std::get_if<double>(&value)) sqlite3_bind_double(each, place, *real);
        else sqlite3_bind_null(each, place);
        ++place;
    }

    std::vector<Row> rows;
    for (int step; (step = sqlite3_step(each)) != SQLITE_DONE;) {
        if (step != SQLITE_ROW) Fail(statement);
        Row& row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(each); ++column) {
            // Columns of the same name share one entry, so a join needs aliases to tell them
            // apart.
            Value& value = row.columns_[sqlite3_column_name(each, column)];
            const int type = sqlite3_column_type(each, column);
            if (type == SQLITE_INTEGER) value = int64_t(sqlite3_column_int64(each, column));
            else if (type == SQLITE_FLOAT) value = sqlite3_column_double(each, column);
            else if (const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(each, column)))
                value = std::string(text, size_t(sqlite3_column_bytes(each, column)));
        }
    }
    return rows;
}

int Database::Run(const std::string& statement, const Values& values) {
    All(statement, values);
    // This is the count of the last insert, update or delete; a statement of another kind leaves
    // the earlier count standing.
    return sqlite3_changes(connection_);
}

std::optional<Row> Database::One(const std::string& statement, const Values& values) {
    std::vector<Row> rows = All(statement, values);
    if (rows.empty()) return {};
    return std::move(rows.front());
}

int64_t Database::Count(const std::string& statement, const Values& values) {
    const auto row = One(statement, values);
    // The first column is looked up by whatever name SQLite gives it, such as "COUNT(*)". No row,
    // or a NULL as from a SUM over nothing, gives 0.
    return row ? row->Number(sqlite3_column_name(Prepared(statement), 0)) : 0;
}

}  // namespace backend
