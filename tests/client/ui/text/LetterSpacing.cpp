#include "client/ui/text/LetterSpacing.h"

#include "client/ui/ScriptDesk.h"

using namespace Engine;
using Quillmark::UI::LetterSpacing;

namespace
{
class Spacings : public ScriptDesk
{
protected:
    /// How far each character moves to the right.
    std::vector<int> Move(const std::string &aText, ETextAnchor aAnchor, float aSpacing)
    {
        auto *label = AddPart<Label>({0, 0}, {200, 60});
        label->SetText(aText);
        label->SetSize(20);
        label->SetAnchor(aAnchor);
        auto *spacing = label->Owner().Add<LetterSpacing>();
        UIMesh mesh;
        mesh.AddQuads(label->Layout().Quads());
        const std::vector<Vertex> before = mesh.Vertices;
        spacing->SetSpacing(aSpacing);
        spacing->Change(mesh, false);
        std::vector<int> moves;
        for (size_t i = 0; i < before.size(); i += 4)
            moves.push_back(int(std::lround(mesh.Vertices[i].Position.x - before[i].Position.x)));
        return moves;
    }
};
}

TEST_F(Spacings, KeepEachLineInItsPlace)
{
    using Moves = std::vector<int>;
    EXPECT_EQ(Move("abcde", ETextAnchor::UPPER_LEFT, 10), Moves({0, 2, 4, 6, 8}));
    EXPECT_EQ(Move("abcde", ETextAnchor::UPPER_CENTER, 10), Moves({-4, -2, 0, 2, 4}));
    EXPECT_EQ(Move("abc\nd", ETextAnchor::UPPER_RIGHT, 10), Moves({-4, -2, 0, 2, 0}));
    EXPECT_EQ(Move("<b>ab</b>", ETextAnchor::UPPER_LEFT, 10), Moves({0, 0, 0, 0, 2, 4, 4, 4, 4}));
    EXPECT_EQ(Move("ab\ncd\nef", ETextAnchor::UPPER_LEFT, 10), Moves(6)) << "lines were left out";
}
