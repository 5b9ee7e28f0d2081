/*
 * Sends requests from the REST client to a small local server and checks the bytes on the wire,
 * the replies as typed data and the errors a caller sees. A test sets what the server says with
 * answer() or answerRaw(), calls the client and reads the request with lastRequest(). Settings for
 * a single call travel in a copy made by configuration(), so they must be changed before it is
 * made. Other tests need no server and exercise the helpers for addresses, headers, parameters,
 * files and configurations directly.
 */
#include "zorbel/rest/api_client.h"

#include <fstream>

#include "engine/files/files.h"
#include "test_world.h"
#include "wire_server.h"
#include "zorbel/rest/client_utils.h"
#include "zorbel/rest/texts.h"
#include "zorbel/services/user.h"

namespace Zorbel::Client {

namespace {

// The address is named by a field of ServiceAddresses. The default base path is that field plus
// /below, and while nobody has set it the error names the field as game.
const Service service{"Zorbel.BTestApi", "7.0", &ServiceAddresses::game, 8080, "/below"};

struct Tag : Record<Tag> {
  Text Name;
  template <class F>
  void fields(F& f) {
    f("name", Name);
  }
};

/// A tag, or else its name alone.
struct TagOrName : AbstractOpenAPISchema {
  Tag tag;
  Text name;
  View ActualInstance() const override { return name ? viewOf(name) : viewOf(tag); }
  // The cast is not checked: instance must be a view of a Text.
  void SetActualInstance(View instance) override { name = *static_cast<const Text*>(instance.value); }
  std::string ToJson() const override { return writeJson(ActualInstance(), false); }
  static TagOrName FromJson(const std::string& text) {
    TagOrName either;
    try {
      // A text that is no object throws here and is then read as a name. If that fails too, the
      // second JsonError goes to the caller.
      readJson(text, {&shapeOf<Tag>(), &either.tag}, SerializerSettings);
    } catch (const JsonError&) {
      either.SetActualInstance(viewOf(readJsonAs<Text>(text)));
    }
    return either;
  }
};

/// What one call fails with; empty when it does not.
template <class Error, class Call>
std::string failure(Call call) {
  // Only Error is caught. An exception of another type leaves this function and fails the test, so
  // the kind is checked along with the text.
  try {
    call();
  } catch (const Error& error) {
    return error.what();
  }
  return "";
}

}  // namespace

class ApiClientTest : public TestWorld {
 protected:
  std::string lastRequest() {
    auto requests = server.takeRequests();
    return requests.empty() ? "" : requests.back();
  }
  // Declared before client, whose initializer asks for its address; members are set up in the
  // order of declaration.
  WireServer server;
  ApiClient client{service, server.address()};
  Configuration settings{service};
  IReadableConfiguration configuration() { return std::make_shared<Configuration>(settings); }
};

TEST_F(ApiClientTest, EveryStatusIsAResponse) {
  server.answer("gone", "404 Not Here", "X-A: 1\r\nX-A: 2\r\nSet-Cookie: a=b\r\n");
  auto reply = client.Get<Nullable<Tag>>("/x", {});
  EXPECT_EQ(std::make_tuple(reply.StatusCode, reply.ErrorText, reply.RawContent, reply.Data.has_value()),
            std::make_tuple(404, Text("Not Here"), Text("gone"), false));
  EXPECT_EQ(reply.Headers["x-a"], std::vector<std::string>{"1,2"}) << "in any letters";
  EXPECT_EQ(reply.Cookies.size(), 1u);
  EXPECT_FALSE(client.Get<bool>("/x", {}).Data);

  EXPECT_FALSE(Configuration::DefaultExceptionFactory("Save", ApiResponse<Text>(399, Text())));
  auto error = Configuration::DefaultExceptionFactory("Save", ApiResponse<Text>(400, Text(), "why"));
  EXPECT_EQ(failure<ApiException>([&] { std::rethrow_exception(error); }), "Error calling Save: why");
}

TEST_F(ApiClientTest, BodiesTakeTheFormThatTheirTypeAsksFor) {
  server.answer("");
  RequestOptions options;
  options.FormParameters["a b"] = "c&d";
  Tag tag{.Name = "x"};
  // Data is a view that points at tag, so tag has to live until the call is done. While the type
  // is JSON, the form parameters are left out and the header goes out as plain application/json.
  options.Data = viewOf(tag);
  options.HeaderParameters.Add("Content-Type", "application/problem+json");
  client.Post<Json>("/x", options);
  EXPECT_NE(
      lastRequest().find("Content-Type: application/json; charset=utf-8\r\nContent-Length: 12\r\n\r\n{\"name\":\"x\"}"),
      std::string::npos);

  // With this type the form parameters become the body and Data is ignored.
  options.HeaderParameters.Set("Content-Type", {"application/x-www-form-urlencoded"});
  client.Patch<Json>("/x", options);
  EXPECT_TRUE(lastRequest().ends_with("a+b=c%26d"));

  FileParameter file("bytes");
  options.Data = viewOf(file);
  options.HeaderParameters.Clear();
  client.Put<Json>("/x", options);
  std::string request = lastRequest();
  EXPECT_TRUE(request.ends_with("Content-Type: application/octet-stream\r\nContent-Length: 5\r\n\r\nbytes")) << request;

  // A Text without a value sends no body, and then no Content-Type either: a header that ends in
  // cpp directly precedes the length.
  Text none;
  options.Data = viewOf(none);
  options.HeaderParameters.Add("content-type", std::string("application/json"));
  client.Post<Json>("/x", options);
  request = lastRequest();
  EXPECT_TRUE(request.ends_with("cpp\r\nContent-Length: 0\r\n\r\n")) << request;
}

TEST_F(ApiClientTest, OneOfSeveralSchemasWritesAndReadsItself) {
  for (const std::string body : {R"({"name":"x"})", R"("x")"}) {
    server.answer(body);
    const TagOrName either = TagOrName::FromJson(body);
    RequestOptions options;
    options.Data = viewOf(either);
    EXPECT_EQ(client.Post<TagOrName>("/x", options).Data.ToJson(), body);
    EXPECT_TRUE(lastRequest().ends_with("\r\n\r\n" + body));
  }
}

TEST_F(ApiClientTest, ADefaultHeaderThatCantBeSentIsRefusedAtTheCall) {
  for (auto [name, value] : {std::pair{"Content-Type", "text/plain"}, {"X-A", "1\r\nX-B: 2"}, {"X A", "1"}}) {
    settings.DefaultHeaders.clear();
    settings.DefaultHeaders[name] = value;
    // Nothing waits on the task, so the refusal must come from GetAsync itself.
    EXPECT_THROW(client.GetAsync<Json>("/x", {}, configuration()), InvalidOperation) << name;
  }
}

TEST_F(ApiClientTest, AddressesAreJoinedAsTheyAreAndValuesEscaped) {
  // Both slashes stay, and {x} is filled in twice. The braces in its value are escaped, so the {y}
  // inside it is not taken for a placeholder, while the real {y} has no value and stays. ü becomes
  // its two UTF-8 bytes, C3 and BC.
  WebRequestPathBuilder address("http://a/", "/{x}/{y}/{x}");
  address.AddPathParameters([] {
    OrderedMap<std::string, std::string> values;
    values["x"] = "{y}/ ü";
    return values;
  }());
  EXPECT_EQ(address.GetFullUri(), "http://a//%7By%7D%2F%20%C3%BC/{y}/%7By%7D%2F%20%C3%BC");
  Multimap<std::string, std::string> query;
  query.Add("filter[a]", std::vector<std::string>{"x y&z", ""});
  address.AddQueryParameters(query);
  EXPECT_TRUE(address.GetFullUri().ends_with("?filter[a]=x%20y%26z&filter[a]="));
}

TEST_F(ApiClientTest, AMultimapTakesKeysForTheSameWhenItsComparerDoes) {
  using Headers = Multimap<std::string, std::string>;
  Headers headers([](const std::string& a, const std::string& b) { return lowerCase(a) == lowerCase(b); }), more;
  headers.Add("X-A", std::string("1")), headers.Add("x-a", std::string("2"));
  EXPECT_EQ(headers["X-a"], (std::vector<std::string>{"1", "2"}));
  EXPECT_EQ(headers.Keys(), std::vector<std::string>{"X-A"});
  // Adding a value under a known key extends its list, but adding a whole multimap refuses a known
  // key. new goes in, x-A meets X-A and throws, and late is not reached; what went in before
  // stays.
  more.Add("new", std::string("3")), more.Add("x-A", std::string("4")), more.Add("late", std::string("5"));
  EXPECT_EQ(failure<InvalidOperation>([&] { headers.Add(more); }), "Could not add values to Multimap.");
  EXPECT_EQ(headers.Values(), (std::vector<std::vector<std::string>>{{"1", "2"}, {"3"}})) << "up to the one that fails";
  EXPECT_THROW(headers.Contains({"new", {"3"}}), NotImplemented);
  std::vector<std::any> copied(3);
  // Two pairs from index 1 on just fill the three places. From index 2 on a fourth would be
  // needed.
  headers.CopyTo(copied, 1);
  EXPECT_EQ(std::any_cast<Headers::Pair>(copied[2]).first, "new");
  EXPECT_THROW(headers.CopyTo(copied, 2), ArgumentError);
  EXPECT_TRUE(headers.Remove("x-a"));
  EXPECT_EQ(headers.Count(), 1u);
}

TEST_F(ApiClientTest, ATimeLimitIsToldFromACancellation) {
  server.answerRaw("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nabc");  // and then nothing more
  settings.Timeout = 0.05;
  const std::string text = "[GET] " + server.address() + "/x was timeout.";
  RequestOptions options;
  // The expected message names the address without its query, so the token does not appear in the
  // error.
  options.QueryParameters.Add("token", std::string("secret"));
  EXPECT_EQ(failure<HttpError>([&] { client.Get<Text>("/x", options, configuration()); }), text);
  EXPECT_EQ(failure<HttpError>([&] { client.GetAsync<Text>("/x", options, configuration()).wait(); }), text);

  // The limit is now far away, so the end has to come from cancel(), and kind tells the two apart.
  settings.Timeout = 100;
  HttpCancel cancel;
  auto task = client.GetAsync<Text>("/x", options, configuration(), cancel);
  cancel.cancel();
  try {
    task.wait();
    FAIL();
  } catch (const HttpError& error) {
    EXPECT_EQ(error.kind, HttpError::Kind::Cancelled);
  }
}

TEST_F(ApiClientTest, BadRepliesAreErrorsOfTheKindThatTheyAre) {
  auto get = [&] { client.Get<List<Tag>>("/x", {}); };
  // In turn: an object where a list is due, a list that is cut, a number for a text, half of a
  // four-byte UTF-8 character, and no JSON at all. What arrived whole but can't be read is an
  // ApiException, a broken transfer an HttpError.
  for (const char* body : {"{}", "[{}", "[{\"name\":5}]", "[{\"name\":\"\xF0\x9F\"}]", "<html>"}) {
    server.answer(body);
    EXPECT_NE(failure<ApiException>(get), "") << body;
  }
  server.answerRaw("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n[", true);
  EXPECT_NE(failure<HttpError>(get), "") << "cut";
  server.answer("");
  EXPECT_FALSE(client.Get<List<Tag>>("/x", {}).Data) << "no body is no value";
  server.answerRaw("220 mail.example ready\r\n", true);
  EXPECT_NE(failure<HttpError>(get), "") << "no HTTP, over a connection that has served before";
}

TEST_F(ApiClientTest, ACallersClientIsLeftAsItIsWithoutItsHandler) {
  server.answer("[]", "200 OK", "Set-Cookie: a=b\r\n");
  auto http = std::make_shared<HttpClient>();
  // host gets http a second time as its handler, guest does not. Cookies and the proxy depend on
  // that handler, so guest drops the reply's cookie and refuses a request that brings one.
  ApiClient guest(service, http, server.address()), host(service, http, server.address(), http);
  EXPECT_TRUE(guest.Get<Json>("/x", {}).Cookies.empty());
  const std::string end =
      " not supported when the client is explicitly created without an HttpClientHandler, use the proper constructor.";
  RequestOptions options;
  options.Cookies = {{.name = "mine", .value = "m", .domain = "127.0.0.1"}};
  EXPECT_EQ(failure<InvalidOperation>([&] { guest.Get<Json>("/x", options); }),
            "Request property `CookieContainer`" + end);
  EXPECT_EQ(host.Get<Json>("/x", options).Cookies.size(), 2u);
  server.takeRequests();
  host.Get<Json>("/x", {});
  EXPECT_NE(lastRequest().find("mine=m"), std::string::npos) << "stays for later requests";
  settings.Proxy = "http://127.0.0.1:1";
  EXPECT_EQ(failure<InvalidOperation>([&] { guest.GetAsync<Json>("/x", {}, configuration()).wait(); }),
            "Configuration `Proxy`" + end);
}

TEST_F(ApiClientTest, AReplyCanBeAFile) {
  settings.SetTempFolderPath(dataFolder() + "/downloads");
  HttpResponse response{.status = 200, .reason = "", .headers = {}, .cookies = {}, .body = "bytes"};
  CustomJsonCodec codec(settings);
  EXPECT_EQ(codec.Deserialize<Nullable<FileParameter>>(response)->Name, "no_name_provided");
  // The name keeps what follows the last slash or backslash, so the file lands as report.txt in
  // the download folder itself.
  response.headers = {{"content-disposition", "attachment; filename=\"../sub\\report.txt\""}};
  EXPECT_EQ(codec.Deserialize<Nullable<FileParameter>>(response)->Name, "report.txt");
  EXPECT_EQ(ClientUtils::ReadAsBytes(*codec.Deserialize<ByteStream>(response)), "bytes");
  EXPECT_EQ(readFile(dataFolder() + "/downloads/report.txt"), "bytes");
  response.headers = {{"Content-Disposition", "filename=" + std::string(100'000, 'a') + " b"}};
  EXPECT_EQ(codec.Deserialize<Nullable<FileParameter>>(response)->Name, "no_name_provided");
}

TEST_F(ApiClientTest, AFileComesAsBytesAsAStreamAndAsAFile) {
  // The body starts like an object but must not be parsed. The stream is asked for with the
  // configuration that names a folder, and so leaves a copy there.
  server.answer("{bytes", "200 OK", "Content-Disposition: attachment; filename=save.bin\r\n");
  settings.SetTempFolderPath(dataFolder() + "/downloads");
  EXPECT_EQ(client.Get<Bytes>("/x").Data.bytes, "{bytes");
  EXPECT_EQ(ClientUtils::ReadAsBytes(*client.GetAsync<ByteStream>("/x", {}, configuration()).wait().Data), "{bytes");
  EXPECT_EQ(readFile(dataFolder() + "/downloads/save.bin"), "{bytes");
  EXPECT_EQ(client.Get<FileParameter>("/x").Data, FileParameter("save.bin", "{bytes"));
}

TEST_F(ApiClientTest, ACallerLearnsWhatMayHaveHappened) {
  auto kind = [&](ApiClient& asked) -> std::optional<HttpError::Kind> {
    try {
      asked.Get<Text>("/x", {}, configuration());
    } catch (const HttpError& error) {
      return error.kind;
    }
    return {};
  };
  // 17 << 20 is 17,825,792 bytes, more than a reply may have by default. kind() makes a new
  // configuration for each call, so the limit of 20 << 20 set below lets the same reply pass.
  server.answer(std::string(17 << 20, ' '));
  EXPECT_EQ(kind(client), HttpError::Kind::TooLong);
  settings.LargestReply = 20 << 20;
  EXPECT_EQ(kind(client), std::nullopt);
  // NoAnswer means that a connection existed, so the server may have acted on the request. With
  // NoConnection below it cannot have arrived.
  server.answerRaw("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n[", true);
  EXPECT_EQ(kind(client), HttpError::Kind::NoAnswer);
  ApiClient nobody(service, "http://127.0.0.1:99");  // not port 9, which stands for an address that is not set
  EXPECT_EQ(kind(nobody), HttpError::Kind::NoConnection);

  ApiClient unset(service);
  EXPECT_EQ(failure<InvalidOperation>([&] { unset.Get<Text>("/x"); }),
            "Nobody has said where Zorbel.BTestApi is: set \"game\" of the service addresses");
}

TEST_F(ApiClientTest, ParametersBecomeTexts) {
  EXPECT_EQ(ClientUtils::ParameterToString(true), "true");
  EXPECT_EQ(ClientUtils::ParameterToString(1.5), "1.5");
  EXPECT_EQ(ClientUtils::ParameterToString(List<int>({1, 2, 3})), "1,2,3");
  EXPECT_EQ(ClientUtils::ParameterToString(Text()), "");
  Map<int> map;
  map.emplace()["a"] = 1;
  // multi gives one pair for each value, while an empty format joins the list with commas. For a
  // map, deepObject puts the key in brackets behind the name; otherwise the key takes the place of
  // n.
  auto pairs = [](const char* format, const auto& value) {
    std::string text;
    for (const auto& [name, values] : ClientUtils::ParameterToMultiMap(format, "n", value)) {
      for (const std::string& one : values) text += name + "=" + one + ";";
    }
    return text;
  };
  EXPECT_EQ(pairs("multi", List<int>({1, 2})), "n=1;n=2;");
  EXPECT_EQ(pairs("", List<int>({1, 2})), "n=1,2;");
  EXPECT_EQ(pairs("deepObject", map), "n[a]=1;");
  EXPECT_EQ(pairs("", map), "a=1;");

  // A JSON type wins wherever it stands in the list. Without one, the content type falls back to
  // the first entry and Accept to all of them.
  EXPECT_EQ(ClientUtils::SelectHeaderContentType({"text/plain", "application/problem+json"}),
            "application/problem+json");
  EXPECT_EQ(ClientUtils::SelectHeaderContentType({"text/plain", "text/csv"}), "text/plain");
  EXPECT_EQ(ClientUtils::SelectHeaderContentType({}), std::nullopt);
  EXPECT_EQ(ClientUtils::SelectHeaderAccept({"text/plain", "APPLICATION/JSON"}), "application/json");
  EXPECT_EQ(ClientUtils::SelectHeaderAccept({"text/plain", "text/csv"}), "text/plain,text/csv");
  for (const char* json : {"application/json; charset=utf-8", "APPLICATION/JSON", "application/vnd.example+json"}) {
    EXPECT_TRUE(ClientUtils::IsJsonMime(json)) << json;
  }
  for (const char* other : {"text/json", "application/jsonx", "  ", ""}) EXPECT_FALSE(ClientUtils::IsJsonMime(other));
}

TEST_F(ApiClientTest, OneConfigurationIsLaidOverAnother) {
  Configuration below(service);
  below.Timeout = 30, below.AccessToken = "below", below.ApiKey["k"] = "1", below.ApiKeyPrefix["p"] = "game";
  // The second configuration wins where it has a value. Its BasePath is reset, so the one below
  // shows through, but its Timeout of 100 is a default and still replaces the 30. Keys and
  // prefixes are merged entry by entry.
  settings.BasePath.reset(), settings.ApiKey["k"] = "2";
  auto merged = MergeConfigurations(std::make_shared<Configuration>(below), configuration());
  EXPECT_EQ(std::make_tuple(merged->BasePath, merged->AccessToken, merged->Timeout),
            std::make_tuple(below.BasePath, Text("below"), 100.0));
  EXPECT_EQ(merged->GetApiKeyWithPrefix("k"), "2");
  EXPECT_EQ(merged->GetApiKeyWithPrefix("p"), "game ") << "a prefix without a key keeps its blank";
  EXPECT_EQ(merged->GetApiKeyWithPrefix("none"), std::nullopt);
  EXPECT_EQ(below.BasePath, serviceAddresses().game + "/below");

  settings.SetDateTimeFormat("");
  EXPECT_EQ(settings.DateTimeFormat(), "o");
  EXPECT_THROW(Configuration(service, {}, {}, {}, " "), ArgumentError);
  EXPECT_THROW(ApiClient(service, ""), ArgumentError);

  using Own = BUserApi::Client::Configuration;
  using Texts = Configuration::Texts;
  EXPECT_EQ(Own::MergeConfigurations(nullptr, nullptr)->BasePath, serviceAddresses().user);

  using Api = BUserApi::Api::UserTagRestControllerApi;
  EXPECT_EQ(Api(std::make_shared<HttpClient>()).GetBasePath(), serviceAddresses().user);
  EXPECT_EQ(Api(std::make_shared<HttpClient>(), "http://a").GetBasePath(), "http://a");
  // An Api takes the global configuration when it is made, so before keeps its address when the
  // instance changes.
  const Api before;
  using Global = BUserApi::Client::GlobalConfiguration;
  Global::SetInstance(std::make_shared<Global>(Texts(), Texts(), Texts(), "http://b"));
  EXPECT_EQ(before.GetBasePath(), serviceAddresses().user);
  EXPECT_EQ(Api().GetBasePath(), "http://b");
  Global::SetInstance(nullptr);
  EXPECT_THROW(Api(std::shared_ptr<HttpClient>()), ArgumentError);
}

TEST_F(ApiClientTest, ServerAddressesMayHaveVariables) {
  settings.Servers = {{.url = "http://{region}.a/{region}{port}"}, {.url = "http://b"}};
  // The first entry is the default, the second the list of allowed values. asia is not in the list
  // of region and is refused; port has no list, so even an empty text is allowed.
  settings.Servers[0].variables["region"] = {"eu", {"eu", "us"}};
  settings.Servers[0].variables["port"] = {":80"};
  auto given = [](const char* name, const char* value) {
    Configuration::Texts texts;
    texts[name] = value;
    return texts;
  };
  EXPECT_EQ(settings.GetServerUrl(0), "http://eu.a/eu:80");
  EXPECT_EQ(settings.GetServerUrl(0, given("port", "")), "http://eu.a/eu") << "without a list any value will do";
  EXPECT_THROW(settings.GetServerUrl(0, given("region", "asia")), InvalidOperation);
  EXPECT_EQ(failure<InvalidOperation>([&] { settings.GetServerUrl(2); }),
            "Invalid index 2 when selecting the server. Must be less than 2.");
  EXPECT_EQ(settings.GetOperationServerUrl("Save", 0), std::nullopt);
}

TEST_F(ApiClientTest, APolicyThatGivesUpIsNoSuccess) {
  int tries = 0;
  // The policy sends twice and returns the last try, whose failure becomes status 503 instead of
  // an exception. RetryPolicy throws, so the waiting Get must go through this one too.
  RetryConfiguration::AsyncRetryPolicy = [&](RetryConfiguration::Send send) {
    Task<HttpResponse> last;
    for (; tries < 2; ++tries) last = send();
    return last;
  };
  RetryConfiguration::RetryPolicy = [](auto) -> HttpResponse { throw std::logic_error("asked for nothing"); };
  ApiClient nowhere(service, "http://127.0.0.1:1");
  EXPECT_EQ(nowhere.Get<Text>("/x", {}).StatusCode, 503);
  EXPECT_EQ(tries, 2);
  // The policies are static and the first refers to the local tries, so both have to go before the
  // test ends.
  RetryConfiguration::AsyncRetryPolicy = nullptr, RetryConfiguration::RetryPolicy = nullptr;
}

}  // namespace Zorbel::Client
