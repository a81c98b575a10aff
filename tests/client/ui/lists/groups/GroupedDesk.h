#pragma once

#include "tests/client/ui/lists/ListDesk.h"

/// A list of groups: 0 is a title of 40, 1 has rows of 100 with 10 between them and 5 around them, 2 a grid of cells of
/// 80 x 50 with 4 between lines, and 3 rows as long as their texts say. Between groups there are 20.
class GroupedDesk : public ListDesk
{
protected:
    /// Of that class, as high as the desk; or as wide, if it runs to the right.
    Engine::ScrollRect &AddGrouped(const std::string &aClass, bool aIsVertical = true);
    /// Groups of that style and count, each shown as "group.item".
    static void Refit(const std::string &aGroups);
    /// From `Refresh` on, without any animation.
    static void Open(const std::string &aGroups, int32_t aGroup = 0, int32_t aItem = 0);

    struct Group
    {
        int32_t Style, Count;
        bool IsFolded = false;
        int32_t FirstId = 0;
    };
    /// How long the items of the fourth style are, by their ids.
    static float LengthOf(int32_t aId) { return float(30 + aId * 37 % 120); }
    static void Open(const std::vector<Group> &aGroups, int32_t aGroup = 0, int32_t aItem = 0);
    /// What is seen are the rows of these groups that belong into the view together, each once and in its place. Gives
    /// the place along the whole list at which the view begins.
    static double Check(const Engine::ScrollRect &aView, const std::vector<Group> &aGroups, bool aIsVertical = true);
    /// Drags, throws and runs these scripts in a wild mixture, in which `any(9)` is a number from 0 to 8.
    void Wander(const Engine::ScrollRect &aView, std::vector<Group> aGroups, bool aIsVertical,
                const std::vector<std::string> &aScripts);
    /// What is seen moves as far as the finger in each frame, over rows that are alive and others; and then it flies on
    /// ever more slowly.
    void ExpectToFollowTheFinger(const Engine::ScrollRect &aView, const std::vector<Group> &aGroups);
    /// Objects of items, whether they are seen or not.
    static int32_t CountAlive(const Engine::ScrollRect &aView);

private:
    /// As the list has them by now: some changes it lets pass.
    static void Reread(std::vector<Group> &aGroups);
    /// How far a row has moved that is seen now as it was before.
    static float MoveSince(const std::vector<SeenRow> &aBefore, const Engine::ScrollRect &aView);
};
