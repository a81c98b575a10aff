#pragma once

#include <string>
#include <vector>

/// A family of lists to be measured. All show the same rows, which are 60 units high and hold an icon and three texts,
/// in a view of 400 x 600.
struct Family
{
    /// "slidewell": as it stands in the names of the works.
    std::string Name;
    /// The list as an object template, with `ROW` where the row's template belongs.
    std::string Template;
    /// The row's place in there, below the outermost object.
    std::string RowPath;
    /// The component that scripts drive.
    std::string Class;
    /// Gets `list`; `write(object, index)` and `writeParts(widgets, index)` fill a row. Returns a function that opens
    /// the list with a number of rows, and one that shows it from a place on, in units from its start.
    std::string Script;

    static std::vector<Family> &All();
    /// In a source file of its own: `static const bool added = Family::Add({...});`
    static bool Add(Family aFamily);
};
