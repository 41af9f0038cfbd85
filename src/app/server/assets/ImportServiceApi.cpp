/*
 * Talks to the import service about conversion tasks and to the backend about the account's list
 * of models. Task requests go out as the account or as this device, and their answers reach the
 * callback as tasks, or as none after a failure. Requests about the account's models need an
 * authorized sender; once they succeed, the stored copy of the list is changed to match.
 * ParseAssets turns such a list into the records that AssetInfoStorage shares with the rest of the
 * application.
 */
#include "app/server/assets/ImportServiceApi.h"

#include <nlohmann/json.hpp>
#include <set>

#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "document/core/CacheProvider.h"
#include "document/core/Device.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace document;

namespace {

std::string TaskUrl(const std::string& serverId) {
    return ImportServiceApi::TasksUrl() + "/" + ServerApi::PathPart(serverId);
}
std::string ModelsUrl() { return ServerApi::BackendUrl() + "/accounts/models/"; }

// As the account, or else as this device.
Routine Sending(Ref<WebRequest> request, std::function<void(bool success)> callback) {
    // The url must not have a query yet, for this one begins with its own question mark. Request
    // and callback are taken by value, since the routine outlives the call that started it.
    if (UserProfile::UserToken().empty()) request->url += "?device=" + UriEscaped(Device::UniqueIdentifier());
    else ServerApi::SetAuthorizationHeader(*request);
    co_await request->Send();
    callback(!ErrorHelper::ProcessWebError(*request, "Import service request failed", {404}));
}

void SendTask(const std::string& method, const std::string& url, const Form& form,
              ImportServiceApi::TaskCallback callback) {
    const auto request = WebRequest::Post(url, form);
    // Post builds the request with its form; the method is put in afterwards, so that a PUT can
    // carry a form too.
    request->method = method;
    StartRoutine(ServerApi::Host(), Sending(request, [request, url, callback](bool success) {
                     auto task = success ? ConversionTask::Read(ParseJson(request->Answer())) : std::nullopt;
                     // ConversionTask::Read accepts an empty id, but a task without one can't be
                     // asked for again, so it counts as no answer.
                     if (task && task->id.empty()) task.reset();
                     if (success && !task) ErrorHelper::LogError("The import service answered no task, url:" + url);
                     callback(task);
                 }));
}

// One unreadable task makes the whole answer unreadable, so the caller never takes a part of it
// for the complete list.
std::optional<ImportServiceApi::Tasks> ReadTasks(const Json& answer) {
    if (!answer.is_object()) return {};
    ImportServiceApi::Tasks tasks;
    for (const auto& [id, json] : answer.items()) {
        auto task = ConversionTask::Read(json);
        if (!task) return {};
        tasks.Set(id, std::move(*task));
    }
    return tasks;
}

// Ids whose submission is still unanswered. The same id can be under way twice, so it is held once
// for each request.
std::multiset<std::string>& Submitting() {
    static PerRun<std::multiset<std::string>> ids;
    return *ids;
}

// The next run may begin without the service. No status: the model has left the account.
void ChangeStoredList(const std::string& id, std::optional<AssetStatus> status) {
    const std::string key = AssetInfoStorage::StoredListKey;
    Json models = ParseJson(CacheProvider::Exists(key) ? CacheProvider::GetItem(key).value_or("") : "");
    if (!models.is_array()) return;  // nobody is signed in any more
    auto& list = models.get_ref<Json::array_t&>();
    auto entry = std::ranges::find(list, id, [](const Json& model) { return JsonText(model, "id"); });
    // A model that isn't listed gets an empty entry at the end, so both cases below have one to
    // fill or to erase.
    if (entry == list.end()) entry = list.emplace(entry);
    if (status) *entry = {{"id", id}, {"status", NameOf(*status)}, {"updated", ToRoundTripText(Clock::LocalNow())}};
    else list.erase(entry);
    CacheProvider::SaveItem(key, WriteJson(models), true);
}

}  // namespace

std::string ImportServiceApi::TasksUrl() { return ServerApi::BackendUrl() + "/tasks"; }
std::string ImportServiceApi::FilesUrl() { return ServerApi::FilesServerUrl() + "/models"; }

// Sent without an id: the service's answer brings the one under which the asset is known from then
// on.
void ImportServiceApi::SubmitCreateBundleTask(std::string zipBytes, TaskCallback callback) {
    Form form;
    form.AddFile("source", std::move(zipBytes), "source.zip", "application/zip");
    SendTask("POST", TasksUrl() + "/", form, std::move(callback));
}

void ImportServiceApi::SubmitTempThumbnail(std::string jpgBytes, const std::string& serverId,
                                           const std::string& variationId, TaskCallback callback) {
    Form form;
    form.AddFile("thumb", std::move(jpgBytes));
    form.Add("name", variationId);
    SendTask("PUT", TaskUrl(serverId) + "/thumb", form, std::move(callback));
}

// The form says which thumbnails are kept or which variations are to be rendered, and the address
// says what is to be done with it. Kept thumbnails go first: if they are given, the variations to
// render aren't sent.
void ImportServiceApi::SubmitUpdateDefinitionTask(const Definition& definition, TaskCallback callback) {
    Form form;
    form.AddFile("definition", definition.xml);
    if (definition.keptThumbnails) {
        std::vector<std::string> ids;
        for (const auto& [id, bytes] : *definition.keptThumbnails) {
            // A file's number is the place of its id in the list, also when earlier ones have no
            // bytes. For a, b and c with b empty, the files are thumb0 and thumb2, and the list is
            // "a,b,c".
            if (!bytes.empty()) form.AddFile(Concat("thumb", ids.size()), bytes);
            ids.push_back(id);
        }
        form.Add("thumbs", Join(ids, ","));
        if (!definition.keptShadow.empty()) form.AddFile("shadow", definition.keptShadow);
    } else if (definition.variationIdsToRender) {
        form.Add("name", Join(*definition.variationIdsToRender, ","));
    }
    // Without rendering, only the definition is replaced, which needs a server id. With rendering,
    // an empty id creates a task and any other renews the one it has.
    if (!definition.renderThumbnails) SendTask("PUT", TaskUrl(definition.serverId) + "/definition", form, callback);
    else if (definition.serverId.empty()) SendTask("POST", TasksUrl(), form, callback);
    else SendTask("PUT", TaskUrl(definition.serverId), form, callback);
}

// Batches go one after another, and the callback comes once for each, with none for a batch that
// failed; the rest are still asked for. Without ids it isn't called at all. The ids are taken by
// value because the routine goes on after its caller has returned.
Routine ImportServiceApi::RequestTasks(std::vector<std::string> taskIds,
                                       std::function<void(const std::optional<Tasks>&)> callback) {
    std::set<std::string> seen;
    std::vector<std::vector<std::string>> batches;
    for (const std::string& id : taskIds) {
        // Repeated ids are dropped before the batches are filled. If the limit were 2, a, b, a, c
        // would go out as "a,b" and "c".
        if (!seen.insert(id).second) continue;
        if (batches.empty() || batches.back().size() == MaxIdsPerRequest) batches.emplace_back();
        batches.back().push_back(ServerApi::PathPart(id));
    }
    for (const auto& batch : batches) {
        const auto request = WebRequest::Get(TasksUrl() + "/" + Join(batch, ","));
        co_await Sending(request, [&](bool success) {
            const auto tasks = success ? ReadTasks(ParseJson(request->Answer())) : std::nullopt;
            if (success && !tasks) ErrorHelper::LogError("The import service's list of tasks is unreadable");
            callback(tasks);
        });
    }
}

void ImportServiceApi::DownloadSource(const std::string& bundlePath,
                                      std::function<void(std::optional<std::string>)> callback) {
    // Who is asking is told to nobody else.
    if (!ServerAddresses::Current().IsOurs(bundlePath)) return callback({});
    // The source lies beside the bundle, and only the last ending is exchanged: "abc.model.glb"
    // becomes "abc.model.zip".
    const auto request = WebRequest::Get(bundlePath.substr(0, bundlePath.rfind('.')) + ".zip");
    StartRoutine(ServerApi::Host(), Sending(request, [request, callback](bool success) {
                     callback(success ? std::optional(request->Answer()) : std::nullopt);
                 }));
}

void ImportServiceApi::SubmitUserModel(const AssetMetaInfo& assetMetaInfo, bool newModel,
                                       std::function<void()> onSuccess,
                                       std::function<void(const std::string&)> onError) {
    const std::string id = assetMetaInfo.serverId;
    Form fields;
    fields.Add("id", id);
    fields.Add("status", NameOf(assetMetaInfo.status));
    Submitting().insert(id);
    // Id and status are copied now, since the record may change before the answer comes. The count
    // of sign-outs is kept as well: if it has grown by then, the stored list may belong to
    // somebody else and is left alone, though onSuccess is still called.
    const auto answered = [=, sent = assetMetaInfo.status, asked = UserProfile::SignOuts()](bool success, int status) {
        // Takes out a single entry, where erase would take all with this id. IsSubmitting thus
        // stays true until the last request is answered.
        Submitting().extract(id);
        if (success && status == 200) {
            Log::Info("Profile updated, model id: " + id);
            if (asked == UserProfile::SignOuts()) ChangeStoredList(id, sent);
            if (onSuccess) onSuccess();
        } else if (onError) {
            onError(Concat("Unable to submit user model ", id, ". Error code: ", status));
        }
    };
    // A new model is posted to the list itself, and a known one is put at its own address.
    ServerApi::SendAuthorizedRequest(ModelsUrl() + (newModel ? "" : ServerApi::PathPart(id)),
                                     newModel ? WebRequestMethod::POST : WebRequestMethod::PUT, answered, fields);
}

bool ImportServiceApi::IsSubmitting(const std::string& id) { return Submitting().contains(id); }

void ImportServiceApi::DeleteUserModel(const std::string& id, std::function<void(bool, int)> callback) {
    const auto answered = [=](bool success, int status) {
        // The stored entry goes only after the backend has confirmed, so a failed deletion leaves
        // the model in the list.
        if (success && status == 200) ChangeStoredList(id, std::nullopt);
        if (callback) callback(success, status);
    };
    ServerApi::SendAuthorizedRequest(ModelsUrl() + ServerApi::PathPart(id), WebRequestMethod::DELETE, answered);
}

// Checks all models before it touches any record. The second loop changes records that others may
// hold, so a list that throws must do so before that. Anything but an array gives an empty table.
AssetTable ImportServiceApi::ParseAssets(const Json& models) {
    AssetTable table;
    if (!models.is_array()) return table;
    std::set<std::string> seen;
    for (const Json& model : models)
        if (const std::string id = JsonText(model, "id");
            id.empty() || !model.contains("status") || !seen.insert(id).second)
            throw std::runtime_error("A model lacks its id or status, or comes twice: " + id);
    for (const Json& model : models) {
        const auto fresh = Make<AssetMetaInfo>();
        fresh->serverId = JsonText(model, "id");
        // Usually the record that is already known, updated in place so that its holders see the
        // new status. It can't be none here, because the id isn't empty and a default is given.
        const auto info = AssetInfoStorage::Get(fresh->serverId, true, fresh);
        // An unknown status is taken as still waiting for its bundle, and an unreadable time as 0.
        info->status = ParseAssetStatus(JsonText(model, "status")).value_or(AssetStatus::BundleAwaited);
        info->lastEdited = ParseRoundTripText(JsonText(model, "updated")).value_or(0);
        table.Set(fresh->serverId, info);
    }
    return table;
}

// Undoes the escapes of "$" and "." in names, and leaves any other as it is: "%24a%2Eb" becomes
// "$a.b".
std::string ImportServiceApi::MongoUnescape(std::string_view key) {
    return Replaced(Replaced(key, "%24", "$"), "%2E", ".");
}

}  // namespace app
