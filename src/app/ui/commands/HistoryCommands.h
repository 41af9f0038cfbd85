#pragma once

#include "app/ui/commands/Command.h"
#include "document/model/HistoryManager.h"

namespace app {

// Steps back in the open project's changes. Made while a project is open; the project says when it has steps to go.
class Undo : public Command {
public:
    // Takes the step, and keeps in sight what it changes. `isBack`: it has selected that.
    static inline auto& Shown = *new Hook<void(const std::function<void()>& step, bool isBack)>(
        "Undo::Shown", [](const std::function<void()>& step, bool) { step(); });
    // Where it makes no sense, it hides: while a photo is taken, and while measuring.
    bool Visible() const override;
    void Click() override;

protected:
    void Init() override;
    virtual bool CanStep(const document::HistoryManager& history) const { return history.CanUndo(); }
    virtual void Step(document::HistoryManager& history) { history.Undo(); }
    virtual bool IsBack() const { return true; }
};

// Steps forward again. On a phone it only shows when it can.
class Redo final : public Undo {
public:
    bool Visible() const override;

private:
    bool CanStep(const document::HistoryManager& history) const override { return history.CanRedo(); }
    void Step(document::HistoryManager& history) override { history.Redo(); }
    bool IsBack() const override { return false; }
};

}  // namespace app
