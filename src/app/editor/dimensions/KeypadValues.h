#pragma once

#include <array>
#include <string>
#include <vector>

#include "app/editor/dimensions/ChangeDimensionBase.h"

namespace app {

// What the keypad does, without its look: a copy of up to three lengths a tab, the texts of their fields in the user's
// unit, and the keys that edit them. The plan changes only with Apply().
class KeypadValues {
public:
    static constexpr int kRows = 3;
    // Metric units use the first, inches the last two, feet the last three.
    enum Field { Plain, Feet, Inches, Part, FieldCount };

    explicit KeypadValues(std::vector<SizePickerTab> tabs, bool keepAspectRatio = false);

    // ---- What is shown ----
    // Of the first tab.
    int RowCount() const;
    document::Caption RowTitle(int row) const;
    static bool IsShown(Field field);
    const std::string& Text(int row, Field field) const { return texts_[size_t(row)][field]; }
    // Keys go there. None is while a fraction is being chosen.
    bool IsActive(int row, Field field) const { return hasActive_ && row == row_ && field == ActiveField(); }
    // The next key replaces the texts that are selected: the active field's, or all of its row from where one enters
    // that, since 13 feet instead of 12' 3" are 13' 0". Without any it goes behind the active one.
    bool IsSelected(int row, Field field) const {
        return isSelected_ && (IsActive(row, field) || (hasActive_ && isRowSelected_ && row == row_));
    }
    void Select() { isSelected_ = hasActive_, isRowSelected_ = false; }
    void SelectRow();

    // ---- Keys and taps ----
    void Digit(int digit);
    void Point();
    // As feet and inches are written by hand, 12' 7 3/8": "'" or a space ends the feet, a space and "/" make the
    // fraction, and '"' behind a number alone, 32", says that it was no feet.
    void Mark(char mark);
    // "m", "cm" or "mm" behind a length say what it was written in: it turns into the user's unit, and so do feet and
    // inches.
    void UnitLetter(char letter);
    void Clear();
    void Activate(int row, Field field);
    // Or the one before. It is selected.
    void NextField(bool isBack = false);
    // Before the fraction of a row is chosen, and when it is.
    void BeginFraction(int row);
    void SetFraction(int row, const std::string& fraction);
    void ClearRow(int row);
    void ChangeTab(int index);
    // The user works in another unit.
    void ShowValues();
    // Something else has changed the lengths: what was typed is dropped.
    void ReadValues();

    // ---- Keeping the proportions: the other rows follow the one that is typed ----
    bool KeepsAspectRatio() const { return keepsRatio_; }
    void SetKeepAspectRatio(bool keep);

    // ---- Into the plan, each as one undo step ----
    // Lengths below their least are left alone, those above their most get that. False when a row holds zero. One that
    // was typed is set also when it is what it was, since that locks it; `alsoUnchanged`: so are all. With kept
    // proportions all are set or none.
    bool Apply(bool alsoUnchanged = false);
    // All of them get their original values.
    void Reset();
    bool IsOriginalSize() const;

private:
    const std::vector<Ref<ChangeDimensionBase>>& Dims() const { return tabs_[tab_].dims; }
    int Count() const { return int(Dims().size()); }
    double& Value(int row) { return values_[tab_][size_t(row)]; }
    Field ActiveField() const;
    const std::string& ActiveText() const { return Text(row_, ActiveField()); }
    // What stands before the text that the keys change: "5'" while it is the inches.
    std::string Before() const { return isInch_ ? Text(row_, Feet) + "'" : ""; }
    // What the next key is added to.
    std::string Typed() const;
    double TypedLength(int row) const;
    double Meant(int row) const;
    void Write(const std::string& typed);
    void FillIn();
    void ShowValue(int row);
    void LoseFocus(int row, int nextRow);
    void CarryOver(size_t to);
    // The most that the first tab's lengths can be multiplied by.
    double MaxFactor() const;
    bool HasProportions() const;
    void Scale(double factor);

    std::vector<SizePickerTab> tabs_;
    std::vector<std::vector<double>> values_;  // metres
    std::array<std::array<std::string, FieldCount>, kRows> texts_;
    std::vector<std::array<bool, kRows>> isTyped_;
    // All of the row as it was typed: "12' 7", "380cm". Its fields show what that means, or less of it where kept
    // proportions end. Empty when they have been filled otherwise since.
    std::string typed_;
    bool isUnitWritten_ = false;  // in it, or in what it was when the row was left
    size_t tab_ = 0;
    int row_ = 0;
    bool isInch_ = false;  // in feet: the second field of the row
    bool hasActive_ = true, isSelected_ = true, keepsRatio_;
    bool isRowSelected_ = true;  // rather than one field
};

}  // namespace app
