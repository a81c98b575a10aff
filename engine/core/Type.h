#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

/// What the program knows of its own types while it runs. `TypeOf.h` has the description of any C++ type, `Describe.h`
/// fills in those of our classes; templates, Lua, events, animation and configuration all work from them.
namespace Engine
{
class Class;
class Object;
class Value;

enum class EKind : uint8_t
{
    NONE,
    BOOL,
    INT8,
    UINT8,
    INT16,
    UINT16,
    INT32,
    UINT32,
    INT64,
    UINT64,
    FLOAT,
    DOUBLE,
    ENUM,      // its numbers are those of Element
    TEXT,      // std::string
    TEXT_VIEW, // std::string_view, for parameters
    BYTES,
    VALUE,   // whatever `Value` can hold
    TYPE,    // const Class *
    CLASS,   // a described class or record itself
    POINTER, // T *, T being the class Element; so below
    REF,     // Ref<T>
    SHARED,  // std::shared_ptr<T>, to be used as one of void
    LIST,    // std::vector and its like, of Item
    MAP,     // from Key to Item
    DELEGATE,
    FUNCTION, // std::shared_ptr<const Callable>
};

/// A type as such. Each exists once, so types are compared by address.
struct Type
{
    EKind Kind = EKind::NONE;
    /// Copied as bytes, and ended by forgetting it.
    bool IsPlain = false;
    uint32_t Size = 0;

    /// Enumerations, records and objects: the description. Containers and delegates have an empty one, plain kinds
    /// none.
    const Class *Element = nullptr;
    /// Lists and maps.
    const Type *Key = nullptr;
    const Type *Item = nullptr;
    /// `ListOperations`, `MapOperations` or `DelegateOperations`, by kind.
    const void *Operations = nullptr;

    /// The life of a value of this type in raw memory; none where the type can't do it.
    void (*Construct)(void *aTo) = nullptr;
    void (*Copy)(void *aTo, const void *aFrom) = nullptr;
    void (*Assign)(void *aTo, const void *aFrom) = nullptr;
    void (*Destruct)(void *aValue) = nullptr;
};

struct ListOperations
{
    size_t (*Count)(const void *aList);
    void (*Resize)(void *aList, size_t aCount);
    void *(*At)(void *aList, size_t aIndex);
};

struct MapOperations
{
    size_t (*Count)(const void *aMap);
    /// None when the key is not there, unless it is to be added.
    void *(*Find)(void *aMap, const void *aKey, bool aAdd);
    bool (*Remove)(void *aMap, const void *aKey);
    /// The key that follows the given one, the first one for none, none after the last; and its item.
    const void *(*Next)(const void *aMap, const void *aKey, void **aItem);
};

/// What `AnyDelegate` can't do by itself.
struct DelegateOperations
{
    const struct Signature *Signature;
    void (*Set)(void *aDelegate, std::shared_ptr<const class Callable> aFunction);
    void (*Call)(const void *aDelegate, void *const *aArguments, void *aResult);
};

enum class EPass : uint8_t
{
    VALUE,     // the argument, or a constant reference to it
    REFERENCE, // the very object: never none
    OUT,       // filled in by the function: a further result for scripts
    REST,      // all further arguments: `Rest`
    VIEW,      // a result that stays where it is: the function gives its address
};

struct Parameter
{
    const Engine::Type *Type = nullptr;
    EPass Pass = EPass::VALUE;
    /// Of a result that stays where it is: it may only be read.
    bool IsConstant = false;
};

struct Signature
{
    /// No function may have more parameters.
    static constexpr size_t MOST = 16;

    std::span<const Parameter> Parameters;
    Parameter Result;
};

/// A function of any signature: calls it with the addresses of the arguments, each of exactly its parameter's type. The
/// result is constructed at the given address; of one passed by REFERENCE or as VIEW, the address is stored there.
using Invoker = void (*)(void *aSelf, void *const *aArguments, void *aResult);

/// Something callable that learns only with the call what its arguments are, such as a Lua function.
class Callable
{
public:
    virtual ~Callable() = default;
    /// As an `Invoker`, but a result is already there, a neutral one, to be written over.
    virtual void Call(const Signature &aSignature, void *const *aArguments, void *aResult) const = 0;
    virtual bool Equals(const Callable &aOther) const = 0;
    /// Its scripts have ended: a call does nothing any more.
    virtual bool IsGone() const { return false; }
};

/// A function as its type tells it.
struct FunctionForm
{
    const Engine::Signature *Signature = nullptr;
    Engine::Invoker Invoker = nullptr;
    bool Static = false;
};

struct Function : FunctionForm
{
    /// Values of the last parameters where the caller leaves them out.
    std::vector<Value> Defaults;
};

enum class EMember : uint8_t
{
    FIELD,
    PROPERTY, // a getter, and a setter where it can be written
    METHOD,   // one or more overloads
    STATIC_FIELD,
    STATIC_PROPERTY,
    STATIC_METHOD,
    CONSTANT, // a member of an enumeration
};

/// A member without its functions.
struct MemberForm
{
    std::string_view Name;
    EMember Kind = EMember::FIELD;
    /// Part of what an object is, so that copies take it over: true of fields, and of properties unless they only show
    /// other members in another way.
    bool Stored = true;
    bool IsConstant = false;            // fields
    const Engine::Type *Type = nullptr; // fields and properties
    const Class *Owner = nullptr;
    size_t Offset = 0;       // FIELD
    void *Address = nullptr; // STATIC_FIELD
    int64_t Number = 0;      // CONSTANT
};

struct Member : MemberForm
{
    std::vector<Function> Functions{}; // overloads; or getter and setter

    bool CanWrite() const
    {
        return ((Kind == EMember::FIELD || Kind == EMember::STATIC_FIELD) && !IsConstant) ||
               (Kind == EMember::PROPERTY && Functions.size() > 1);
    }

    /// The type that `Write` takes: a setter may want another one than the getter gives.
    const Engine::Type &Takes() const;
    /// Puts the value at that address into the thing at the other. For members that can be written.
    void Write(void *aThing, void *aValue) const;
};

/// A list that stands as long as the program. It has no destructor, which each source file that names a class would
/// else hold code to call.
template <class T>
class LastingList
{
public:
    T *begin() const { return mItems ? mItems->data() : nullptr; }
    T *end() const { return begin() + size(); }
    size_t size() const { return mItems ? mItems->size() : 0; }
    bool empty() const { return size() == 0; }
    T &operator[](size_t aIndex) const { return begin()[aIndex]; }
    T &back() const { return mItems->back(); }
    void push_back(T aItem)
    {
        if (!mItems) mItems = new std::vector<T>;
        mItems->push_back(std::move(aItem));
    }

private:
    std::vector<T> *mItems = nullptr;
};

/// What `Describe` says of a class, a record or an enumeration.
class Class
{
public:
    /// "Quillmark::UI::RedDot", as the source writes it: known even without a description.
    std::string_view SourceName;
    /// "Quillmark.UI.RedDot", as scripts and templates write it.
    std::string_view Name{};
    std::string_view ShortName() const;
    /// For messages: its name, or the source's if it has no other.
    std::string_view Label() const { return Name.empty() ? SourceName : Name; }

    const Class *Base = nullptr;
    uint32_t Size = 0;
    bool IsObject = false;
    /// A plain value such as a vector: scripts get copies of it, never the thing itself.
    bool IsValue = false;
    /// Has virtual functions: what a pointer to it shows may be of a derived class.
    bool IsPolymorphic = false;
    /// Whether two such values are equal; none where they can't tell.
    bool (*Equal)(const void *aLeft, const void *aRight) = nullptr;
    /// Tells a thing, if it still lives, that scripts hold it so many times more; none where that changes nothing.
    void (*CountKeepers)(Object *aThing, int32_t aMore) = nullptr;

    LastingList<Member> Members{}; // its own, in the order of the description
    LastingList<Function> Constructors{};

    /// Makes one by its default constructor; none where the class can't be made so.
    Object *(*Create)() = nullptr;

    /// The value of this class, for records.
    const Engine::Type *Self = nullptr;

    /// A set of bits that the class's own kind gives a meaning: for components, the hooks they answer.
    uint32_t Marks = 0;

    bool IsDescribed() const { return !Name.empty(); }

    bool Is(const Class &aOther) const
    {
        for (const Class *type = this; type; type = type->Base)
            if (type == &aOther) return true;
        return false;
    }

    /// Of an enumeration: whether it has a member of that number.
    bool HasNumber(int64_t aNumber) const;

    /// The member of that name, its own or inherited, or none.
    const Member *Find(std::string_view aName) const;

    /// The class that is known by that full name, or none.
    static const Class *Named(std::string_view aName);
    /// By all names; a class may have more than one.
    static const std::unordered_map<std::string_view, const Class *> &Known();

    /// Makes the class known by its own name, or by a further one.
    void Enter(std::string_view aName);
    void AlsoEnter(std::string_view aName);

    // For `Describe`, whose templates would else be large: each description has code of its own.
    void Add(const MemberForm &aMember);
    void AddField(std::string_view aName, const Engine::Type &aType, size_t aOffset, bool aIsConstant, bool aIsStored);
    /// A further overload, if there are functions of that name.
    void Add(std::string_view aName, const FunctionForm &aFunction);
    void AddProperty(const MemberForm &aMember, std::initializer_list<FunctionForm> aFunctions);
    void AddConstructor(const FunctionForm &aFunction);
    /// False if it has no such function.
    bool SetDefaults(Engine::Invoker aFunction, const std::vector<Value> &aDefaults);
};
}
