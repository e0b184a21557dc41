/*
 * Describes a few types by name and checks what can be done through the descriptions: finding
 * types and members, calling methods, reading and writing JSON, and copying fields. The DESCRIBE
 * blocks list fields and methods, and the tests reach them through Type::Of, FromJson and ToJson.
 * Fields are written in the order of the blocks, those of the base first, so moving a line there
 * changes the expected JSON.
 */
#include <gtest/gtest.h>

#include "base/describe.h"
#include "base/json.h"
#include "base/value_list.h"

namespace base {
namespace {

enum class Shade { Dark, Light = 5 };
struct Spot {
    float x = 0, y = 0;
    bool operator==(const Spot&) const = default;
};
struct Animal : Living {
    virtual std::string Sound() const { return "?"; }
    int legs = 4;
};
struct Dog : Animal {
    std::string Sound() const override { return "woof"; }
    std::string Fetch(int times) { return std::to_string(times); }
    std::string Fetch(const std::string& what) { return what; }
    std::string name;
    Ref<Animal> friendOf;
    std::vector<Spot> spots;
    Shade shade = Shade::Dark;
    std::optional<std::string> title;
};

DESCRIBE(Shade, "Test.Shade") {
    type.value("Dark", Shade::Dark).value("Light", Shade::Light);
}
DESCRIBE(Spot, "Test.Spot") {
    type.field("x", &Spot::x).field("y", &Spot::y);
}
DESCRIBE(Animal, "Test.Animal") {
    type.field("legs", &Animal::legs).method("Sound", &Animal::Sound);
}
DESCRIBE(Dog, "Test.Dog") {
    type.base<Animal>();
    type.field("name", &Dog::name).field("friendOf", &Dog::friendOf).field("spots", &Dog::spots);
    type.field("shade", &Dog::shade).field("title", &Dog::title);
    // A lambda picks the overload, since &Dog::Fetch alone would be ambiguous. Both go under one
    // name, and Call chooses by the arguments.
    type.method("Fetch", [](Dog& self, int times) { return self.Fetch(times); });
    type.method("Fetch", [](Dog& self, const std::string& what) { return self.Fetch(what); }).marker("Loud");
}

TEST(Ref, ReadsAsMissingOnceItsObjectIsGone) {
    auto dog = std::make_unique<Dog>();
    Ref<Dog> ref(dog.get());
    Ref<Animal> asAnimal = ref;
    EXPECT_EQ(asAnimal->Sound(), "woof");
    dog.reset();
    EXPECT_FALSE(ref);
    EXPECT_EQ(asAnimal, nullptr);
    // A reference whose object is gone equals one that never had an object, and using it throws
    // instead of reaching into freed memory.
    EXPECT_EQ(Ref<Dog>(), ref);
    EXPECT_THROW(ref->Sound(), std::logic_error);
}

TEST(Type, IsFoundByNameAndKnowsItsBases) {
    const Type* dog = Type::Find("Dog");
    ASSERT_EQ(dog, &Type::Of<Dog>());
    EXPECT_EQ(Type::Find("Test.Dog"), dog);
    EXPECT_TRUE(dog->Is(Type::Of<Animal>()));
    EXPECT_FALSE(Type::Of<Animal>().Is(*dog));
    EXPECT_EQ(dog->FindMember("legs")->owner, &Type::Of<Animal>());
    EXPECT_EQ(dog->FindMember("tail"), nullptr);
    Dog instance;
    // The pointer is to an Animal, yet the type found is that of the whole object.
    EXPECT_EQ(ObjectOf(static_cast<Animal*>(&instance)).type, dog);
}

TEST(Type, CallsTheOverloadThatFits) {
    Dog dog;
    Json arguments = {7, "stick", Json::array()};
    JsonValues values;
    int first = values.Add(arguments[0]);
    Type::Of<Dog>().Call(&dog, "Fetch", values, first, 1);
    EXPECT_EQ(values.TakePushed(), "7");
    Type::Of<Dog>().Call(&dog, "Fetch", values, values.Add(arguments[1]), 1);
    EXPECT_EQ(values.TakePushed(), "stick");
    // An empty array fits neither an int nor a string, so no overload is left.
    EXPECT_THROW(Type::Of<Dog>().Call(&dog, "Fetch", values, values.Add(arguments[2]), 1), ValueError);
    Type::Of<Dog>().Call(&dog, "Sound", values, 0, 0);
    EXPECT_EQ(values.TakePushed(), "woof");
}

TEST(Json, FillsRecordsByFieldNamesAndWritesThemBack) {
    Dog dog;
    // A Spot may be a record, where the missing y stays 0, or a list in the order of its fields.
    // Shade is read by name but written as its number, 5. The unknown name is skipped.
    FromJson(ParseJson(R"({"legs":3,"name":"Rex","spots":[{"x":1},[2,3]],"shade":"Light","unknown":1})", "dog"), dog);
    EXPECT_EQ(dog.legs, 3);
    EXPECT_EQ(dog.spots, (std::vector<Spot>{{1, 0}, {2, 3}}));
    EXPECT_EQ(dog.shade, Shade::Light);
    EXPECT_FALSE(dog.title);
    EXPECT_EQ(ToJson(dog).dump(),
              R"({"legs":3,"name":"Rex","friendOf":null,"spots":[{"x":1.0,"y":0.0},{"x":2.0,"y":3.0}],)"
              R"("shade":5,"title":null})");
}

TEST(Json, NamesWhatIsWrong) {
    Dog dog;
    try {
        // The braces make a list with one record, {"spots":[{"x":"far"}]}. Each level puts its
        // type and field in front of the message.
        FromJson(Json{{"spots", {{{"x", "far"}}}}}, dog);
        FAIL();
    } catch (const ValueError& error) {
        EXPECT_STREQ(error.what(), "Test.Dog.spots: Test.Spot.x: expected a number, got a text");
    }
    EXPECT_THROW(ParseJson("{\"a\":", "broken.json"), ValueError);
}

TEST(Json, ObjectsThatReferToEachOtherAreRefused) {
    Dog first, second;
    first.friendOf = &second;
    EXPECT_EQ(ToJson(first)["friendOf"]["legs"], 4);
    // This closes the circle. Before it, the second dog could be written out whole inside the
    // first.
    second.friendOf = &first;
    EXPECT_THROW(ToJson(first), ValueError);
}

TEST(ValueList, AValueKeptAsAnObjectIsACopy) {
    ValueList values;
    Spot spot{1, 2};
    std::vector<int> list{3};
    Object listObject;
    // std::vector<int> has no DESCRIBE here, so its Object is put together by hand.
    listObject.address = &list;
    listObject.type = &ContainerType<std::vector<int>>();
    Dog dog;
    values.PushObject(ObjectOf(&spot));
    values.PushObject(listObject);
    values.PushObject(ObjectOf(&dog));
    const Object keptSpot = Convert<Object>::Read(values, 0), keptList = Convert<Object>::Read(values, 1);
    // Changing the originals after the push shows that the kept spot and list are separate. The
    // Dog, which is a Living, comes back with its own address.
    spot.x = 0;
    list.clear();
    EXPECT_EQ(*static_cast<Spot*>(keptSpot.address), (Spot{1, 2}));
    EXPECT_EQ(*static_cast<std::vector<int>*>(keptList.address), std::vector{3});
    EXPECT_EQ(Convert<Object>::Read(values, 2).address, &dog);
}

TEST(CopyMap, LeadsReferencesIntoTheCopy) {
    Dog mother, puppy, motherCopy, puppyCopy, stranger;
    puppy.friendOf = &mother;
    CopyMap copies;
    copies.Add(mother, motherCopy);
    copies.Add(puppy, puppyCopy);
    Type::Of<Dog>().FindMember("friendOf")->copy(&puppy, &puppyCopy, copies);
    EXPECT_EQ(puppyCopy.friendOf, &motherCopy);
    // stranger isn't in the map, so the copied reference leads to stranger itself.
    puppy.friendOf = &stranger;
    Type::Of<Dog>().FindMember("friendOf")->copy(&puppy, &puppyCopy, copies);
    EXPECT_EQ(puppyCopy.friendOf, &stranger);
}

}  // namespace
}  // namespace base
