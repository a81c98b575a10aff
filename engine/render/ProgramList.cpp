/*
 * Has programs compiled ahead of their first use. Reading a list puts its entries into a queue,
 * and at the end of a drawn frame one of them is passed to Programs::Get, which compiles and keeps
 * it. The queue holds the sources weakly and so doesn't keep them alive.
 */
#include "engine/render/ProgramList.h"

#include "engine/core/Describe.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"

#include <deque>

namespace Engine
{
using Entry = ProgramList::Entry;

static const auto entries =
    Describe<Entry>("Engine.ProgramList.Entry").Members<&Entry::Shader, &Entry::Pass, &Entry::Form, &Entry::Keywords>();
static const auto description = Describe<ProgramList, Asset>("Engine.ProgramList").Members<&ProgramList::Programs>();

namespace
{
std::deque<std::pair<std::weak_ptr<Programs>, Entry>> waiting;

void MakeNext()
{
    // Without a surface the entries stay in the queue.
    if (waiting.empty() || !Surface::Current()) return;
    const auto [owner, entry] = std::move(waiting.front());
    waiting.pop_front();
    const std::shared_ptr<Programs> programs = owner.lock(); // none if the game has ended meanwhile
    // A negative Pass becomes a huge size_t and is dropped here as well.
    if (!programs || size_t(entry.Pass) >= programs->Text().Passes.size()) return;
    ShaderValues values;
    values.Keywords = entry.Keywords;
    programs->Get(size_t(entry.Pass), uint32_t(entry.Form), {&values});
}

const bool registered = (Frame::On(EPhase::DRAWN, &MakeNext), true);
}

void ProgramList::OnRead()
{
    for (const Entry &entry : Programs)
        waiting.emplace_back(entry.Shader ? entry.Shader->Programs() : Engine::Programs::Standard(), entry);
}
}
