#include "Json/Json.h"

#include <gmock/gmock.h>

#include "Json/RecordTable.h"
#include "Json/Validator.h"
#include "support/Errors.h"

namespace Vantrel {
namespace {

ENUMERATION(Ink, Red, DarkGreen);

struct Point {
    RECORD(Point, (float, x, Needed), (float, y, Optional, 2))
};
struct Shape {
    RECORD_WITH_KINDS(Shape, (String, name, Needed))
};
struct Circle : Shape {
    RECORD_KIND(Circle, (float, radius, Needed))
};
struct Path : Shape {
    RECORD_KIND(Path, (Array<Nullable<Point>>, points, Needed))
};
struct Sheet {
    RECORD(Sheet,
        (String, title, Needed),
        (String, note, Present),
        (int32_t, version, Needed),
        (int64_t, time, Optional),
        (Ink, ink, Optional, Ink::DarkGreen),
        (Array<Shared<Shape>>, shapes, Optional),
        (Array<bool>, flags, Optional),
        (Shared<Point>, ui, Optional))
    String GetValidationResult() const { return version < 0 ? ".Version is negative" : String(); }
};
RECORDS(Point, Sheet)
KINDS(Shape, "type", ("circle", Circle), ("path", Path))

std::string SheetWith(std::string more) { return R"({"title":"a","note":null,"version":1)" + more + "}"; }

// Reads and writes a document. Returns the new text, or the error.
template <class T> std::string Again(Json::Input json) {
    std::string result;
    std::string error = ErrorOf([&] { result = Json::Serialize(Json::Deserialize<T>(json)); });
    return error + result;
}
std::string SheetAgain(std::string more) {
    std::string again = Again<Sheet>(SheetWith(more));
    size_t start = again.find(",\"version\":1");
    return start == again.npos ? again : again.substr(start + 12, again.size() - start - 13);
}

TEST(Json, KeepsWhatItReads) {
    for (std::string same : {
             R"(,"time":1700000000000,"ink":"red")",
             R"(,"time":-9223372036854775808,"ink":7)",
             R"(,"time":0,"ink":"darkGreen","shapes":[],"flags":[true,false])",
             R"(,"time":0,"ink":"darkGreen","shapes":[{"type":"circle","name":"c","radius":0.1},null,)"
             R"({"type":"path","name":"","points":[{"x":1e-45,"y":2},null]}],"ui":{"x":30,"y":3.4028235e+38})",
         }) {
        EXPECT_EQ(SheetAgain(same), same);
    }
    // A null is written if the document could not be read without its key.
    EXPECT_EQ(Again<Sheet>(SheetWith("")), SheetWith(R"(,"time":0,"ink":"darkGreen")"));
}

TEST(Json, ReadsManyForms) {
    const std::string rest = R"(,"time":0,"ink":)";
    std::pair<std::string, std::string> cases[] = {
        {R"(,"ink":"DARKGREEN")", rest + R"("darkGreen")"},
        {R"(,"ink":"0")", rest + R"("red")"},
        {R"(,"\u0069nk" : 1 , "other":[{"a":[-0.5e+3,"\u00e9",true]}],"Title":5)", rest + R"("darkGreen")"},
        {R"(,"ink":0,"ui":{"x":1},"ui":{"x":3,"y":4},"ui":null)", rest + R"("red")"},
        {R"(,"ink":0,"ui":{"x":1,"y":9},"ui":{"x":1e39})", rest + R"("red","ui":{"x":3.4028235e+38,"y":2})"},
        {R"(,"ink":0,"shapes":[{"radius":1,"name":"\ud83d\ude00\n","type":"circle"}])",
            rest + R"("red","shapes":[{"type":"circle","name":"😀\u000a","radius":1}])"},
        {R"(,"\ud83d":"\ude00","ink":0,"shapes":[{"type":"circle","name":"a\ud83d\ud83d\ude00\ud83d\u00e9\ud83d","radius":1}])",
            rest + R"("red","shapes":[{"type":"circle","name":"a�😀�é�","radius":1}])"},
    };
    for (auto& [from, to] : cases) EXPECT_EQ(SheetAgain(from), to);
}

TEST(Json, RefusesWhatIsNoSuchDocument) {
    std::pair<std::string, std::string> cases[] = {
        {"", "$: an object is expected (byte 0)"},
        {"[]", "$: an object is expected (byte 0)"},
        {R"({"Title":"a","note":null,"version":1})", "$: \"title\" is missing (byte 37)"},
        {R"({"title":"a","note":null,"version":1,})", "$: a key is expected (byte 37)"},
        {SheetWith("") + " 1", "$: there is more after the document (byte 38)"},
        {SheetWith(" /* */"), "$: a comma is expected (byte 37)"},
        {SheetWith(R"(,"version":1.0)"), "$.version: a whole number is expected (byte 50)"},
        {SheetWith(R"(,"version":"1")"), "$.version: a number is expected (byte 47)"},
        {SheetWith(R"(,"version":null)"), "$.version: a number is expected (byte 47)"},
        {SheetWith(R"(,"version":2147483648)"), "$.version: the number is out of range (byte 57)"},
        {SheetWith(R"(,"version":01)"), "$.version: a number must not begin with 0 (byte 49)"},
        {SheetWith(R"(,"ink":"blue")"), "$.ink: \"blue\" is not known here (byte 49)"},
        {SheetWith(",\"title\":\"\xff\""), "$.title: the text is no UTF-8 (byte 47)"},
        {SheetWith(",\"title\":\"\n\""), "$.title: a control character stands in a text (byte 46)"},
        {SheetWith(R"(,"flags":[true,1])"), "$.flags: true or false is expected (byte 51)"},
        {SheetWith(R"(,"shapes":[{"name":"c"}])"), "$.shapes[0]: \"type\" is missing (byte 58)"},
        {SheetWith(R"(,"shapes":[{"name":"c","type":"Circle"}])"), "$.shapes[0]: \"Circle\" is no type (byte 74)"},
        {SheetWith(R"(,"ui":{"x":"1"})"), "$.ui.x: a number is expected (byte 47)"},
        {SheetWith(R"(,"other":[1,tru])"), "$: a value is expected (byte 48)"},
    };
    for (auto& [from, error] : cases) EXPECT_EQ(Again<Sheet>(from), "Invalid JSON: " + error);
}

TEST(Json, NestsSixtyFourDeepAndNoDeeper) {
    auto nested = [](int depth) { return SheetWith(",\"other\":" + std::string(depth, '[') + std::string(depth, ']')); };
    EXPECT_EQ(ErrorOf([&] { Json::Deserialize<Sheet>(nested(63)); }), "");
    EXPECT_THAT(ErrorOf([&] { Json::Deserialize<Sheet>(nested(64)); }), testing::HasSubstr("nested too deeply"));
}

TEST(Json, ReadsEveryFloatAsTheNearest) {
    for (const char* text : {"16777217", "16777217.0000000001", "0.1", "1.17549435e-38", "1e-46", "8388609.5", "33554434.5",
             "0.000000000000000000000000000000000000000000001", "123456789012345678901234567890", "7.038531e-26"}) {
        float value = Json::Deserialize<float>(text);
        EXPECT_EQ(value, std::strtof(text, nullptr)) << text;
    }
    EXPECT_EQ(Json::Deserialize<float>("-1e999"), -std::numeric_limits<float>::max());
    EXPECT_THROW(Json::Serialize(std::numeric_limits<float>::infinity()), Json::Failure);
}

TEST(Json, LoneValuesAreWrapped) {
    EXPECT_EQ(Json::SerializeWrapped(Array<int32_t>{1, 2}), R"({"value":[1,2]})");
    EXPECT_EQ(Json::DeserializeWrapped<Array<int32_t>>(R"({"value":[1,2]})")[1], 2);
    EXPECT_EQ(Json::DeserializeWrapped<int32_t>("null"), 0);
    EXPECT_TRUE(Json::DeserializeWrapped<String>(R"({"value":null})").IsNull());
    EXPECT_THROW(Json::DeserializeWrapped<bool>(R"({"value":null})"), Json::Failure);
    EXPECT_EQ(Json::SerializeWrapped(Array<int32_t>()), "{}");
    EXPECT_THROW(Json::DeserializeWrapped<Array<int32_t>>("{}"), Json::Failure);
    EXPECT_TRUE(Json::DeserializeOrDefault<Sheet>(String()).IsNull());

    auto texts = Json::Deserialize<OrderedMap<String, String>>(R"({"B b":"1","a":"2","B b":"3"})");
    EXPECT_EQ(Json::Serialize(texts), R"({"B b":"3","a":"2"})");
}

TEST(Json, TextsThatAreNoUtf8AreMendedSoThatTheDocumentReads) {
    EXPECT_EQ(Json::Serialize(String("a\xff\xc3z\xe2\x82")), "\"a\uFFFD\uFFFDz\uFFFD\uFFFD\"");
}

TEST(Record, ComparesHashesAndPrintsItsMembers) {
    Point point{.x = 0}, same{.x = -0.0f};
    EXPECT_EQ(point, same);
    EXPECT_EQ(std::hash<Point>()(point), std::hash<Point>()(same));
    EXPECT_NE(point, Point{.x = 1});

    std::string json = SheetWith(R"(,"shapes":[{"type":"circle","name":"c","radius":1.5}],"ui":{"x":1})");
    auto a = Json::Deserialize<Sheet>(json), b = Json::Deserialize<Sheet>(json);
    EXPECT_NE(a, b);  // their arrays are different objects
    EXPECT_EQ(a->shapes[0], b->shapes[0]);
    EXPECT_EQ(ToText(a),
        "Sheet { Title = a, Note = , Version = 1, Time = 0, Ink = DarkGreen, Shapes = [Circle { Name = c, Radius = 1.5 }], "
        "Flags = , UI = Point { X = 1, Y = 2 } }");
}

TEST(Record, AKindIsMadeInOneExpressionAndKeepsItsTypeInDocuments) {
    Shared<Circle> circle = Circle({.name = "c"}, {.radius = 2});
    std::string json = R"({"type":"circle","name":"c","radius":2})";
    EXPECT_EQ(Json::Serialize(circle), json);
    EXPECT_EQ(Json::Serialize(Shared<Shape>(circle)), json);
    EXPECT_EQ(Json::Deserialize<Circle>(json), circle);
    EXPECT_EQ(Again<Path>(json), "Invalid JSON: $: a Path is expected (byte 0)");
}

TEST(Validator, NamesTheFirstFaultByItsPlace) {
    std::pair<std::string, std::string> cases[] = {
        {"null", "$ is null"},
        {SheetWith(""), ""},
        {SheetWith(R"(,"title":null,"version":-1)"), "$.Title is null"},
        {SheetWith(R"(,"version":-1)"), "$.Version is negative"},
        {SheetWith(R"(,"shapes":[{"type":"circle","name":"c","radius":1},null])"), "$.Shapes[1] is null"},
        {SheetWith(R"(,"shapes":[{"type":"path","name":"p","points":[null]}])"), "$.Shapes[0].Points[0] is null"},
        {SheetWith(R"(,"shapes":[{"type":"path","name":null,"points":[null]}])"), "$.Shapes[0].Name is null"},
    };
    for (auto& [json, error] : cases) {
        EXPECT_EQ(ErrorOf([&] { Validator::Validate(Json::Deserialize<Sheet>(json)); }), error) << json;
    }
    EXPECT_TRUE(Validator::IsValid(Json::Deserialize<Array<Shared<Shape>>>("[null]")));
    EXPECT_FALSE(Validator::IsValid(Array<bool>()));
    EXPECT_TRUE(Validator::IsValid(0));
}

}  // namespace
}  // namespace Vantrel
