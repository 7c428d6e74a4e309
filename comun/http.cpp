/*
 * Sends HTTP requests through libcurl and follows redirects itself. send_http_request makes an
 * Exchange for each hop; perform gives it a fresh handle, prepare sets the options, and the
 * callbacks fill the Exchange while curl runs. Then take_answer turns it into an answer, or
 * classify names the kind of failure. One deadline spans all hops, and what may be sent along is
 * decided anew at each. The only state that calls share, apart from curl's one-time start, is the
 * authority file, guarded by a mutex.
 */
#include "comun/http.h"

#include "comun/ip.h"
#include "comun/memoria.h"
#include "comun/texto.h"

#include <algorithm>
#include <curl/curl.h>
#include <memory>
#include <mutex>

namespace tendora {

namespace {

std::mutex authority_mutex;
std::filesystem::path authority;

// Two addresses have the same origin when all three parts agree. read_origin fills in the scheme's
// usual port and lowers the case, so an https address without a port equals the same one with 443.
struct Origin {
    std::string scheme;
    std::string host;
    std::string port;

    bool operator==(const Origin&) const = default;
};

/// By the library's own reader, so that it is the place that the library goes to. Empty for what is no address.
Origin read_origin(const std::string& url)
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    if (!parsed || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK)
        return {};
    // The library allocates the text and leaves the pointer null when there is no such part, which
    // then counts as empty.
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parsed.get(), which, &text, CURLU_DEFAULT_PORT);
        const std::unique_ptr<char, decltype(&curl_free)> owned(text, curl_free);
        return to_ascii_lower(text ? text : "");
    };
    return {part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PORT)};
}

bool is_loopback(std::string_view host)
{
    // The IPv6 address has brackets because the library's reader leaves them on. The beginning
    // "127." counts only for a real IPv4 address; a host name may begin that way too.
    return host == "localhost" || host == "[::1]" || (is_ipv4_address(host) && host.starts_with("127."));
}

/// One question and its answer; a redirect begins another.
struct Exchange {
    // A reference, so the request has to live as long as the exchange. The body that is sent is
    // not copied either.
    const HttpRequest& request;
    std::string url;
    bool at_home = true; ///< it has never left the origin that was asked for
    bool with_body = false;
    CURL* curl = nullptr;
    // Set once the head of the final answer is complete; from then on a failure can still make an
    // answer if head_is_enough.
    bool has_head = false;
    std::string body;
    // Where the answer points to, filled in by take_answer; empty when it is no redirect.
    std::string redirect;
};

int read_status(CURL* curl)
{
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

// The library calls this for each line of a head, and an empty line ends one. A status below 200,
// such as 100, is an interim head with another to follow, so it doesn't count. Returning anything
// but the count would break off the transfer.
std::size_t take_head_line(char* bytes, std::size_t, std::size_t count, void* data)
{
    Exchange& exchange = *static_cast<Exchange*>(data);
    if (trim({bytes, count}).empty() && read_status(exchange.curl) >= 200)
        exchange.has_head = true;
    return count;
}

std::size_t take_bytes(char* bytes, std::size_t, std::size_t count, void* data)
{
    Exchange& exchange = *static_cast<Exchange*>(data);
    // Written as a subtraction because the sum could overflow. The body never grows past
    // most_bytes, so the difference can't go below zero. With a limit of 11, a block of 12 bytes
    // is refused whole.
    if (count > exchange.request.most_bytes - exchange.body.size())
        return CURL_WRITEFUNC_ERROR;
    if (exchange.body.empty()) { // a large body that grows by steps is copied at each
        curl_off_t announced = 0;
        curl_easy_getinfo(exchange.curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
        // The length is -1 when the server doesn't give one. It is only a claim, so the limit also
        // caps what is reserved.
        if (announced > 0)
            exchange.body.reserve(std::min(static_cast<std::size_t>(announced), exchange.request.most_bytes));
        prefer_large_pages(exchange.body.data(), exchange.body.capacity());
    }
    exchange.body.append(bytes, count);
    return count;
}

// Anything but 0 makes the library give up. It calls this while data moves and about once a second
// when nothing does, so a stalled transfer can be stopped too.
int is_stopped(void* data, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    return static_cast<Exchange*>(data)->request.stop.stop_requested();
}

void choose_authority(CURL* curl)
{
    // Held until the library has made its own copy of the path, as another thread may be replacing
    // it.
    const std::lock_guard lock(authority_mutex);
    if (authority.empty())
        return;
    curl_easy_setopt(curl, CURLOPT_CAINFO, authority.c_str());
    // Otherwise the library's default directory of certificates would be trusted beside the chosen
    // file.
    curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
}

using HeaderList = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;

/// The list has to outlive the exchange.
HeaderList add_headers_and_body(const Exchange& exchange)
{
    const HttpRequest& request = exchange.request;
    curl_slist* list = nullptr;
    // Headers may carry credentials, so away from the first origin none of the request's own are
    // sent.
    if (exchange.at_home)
        for (const std::string& header : request.headers)
            list = curl_slist_append(list, header.c_str());
    curl_easy_setopt(exchange.curl, CURLOPT_HTTPHEADER, list);
    if (exchange.with_body) {
        // Setting this makes the request a POST. The library keeps the pointer without copying,
        // and takes the size from the next option, so the body may contain zero bytes.
        curl_easy_setopt(exchange.curl, CURLOPT_POSTFIELDS, request.body->data());
        curl_easy_setopt(exchange.curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
    }
    return {list, curl_slist_free_all};
}

void choose_protocol(const Exchange& exchange)
{
    const Origin origin = read_origin(exchange.url);
    // Plain HTTP needs all four: the caller's leave, no redirect to another origin so far, the
    // scheme itself and a host on this machine. In every other case only https is allowed, and the
    // library refuses any other scheme, "file" included.
    const bool plain = exchange.request.plain_to_loopback && exchange.at_home && origin.scheme == "http" &&
                       is_loopback(origin.host);
    curl_easy_setopt(exchange.curl, CURLOPT_PROTOCOLS_STR, plain ? "http" : "https");
    if (plain)
        curl_easy_setopt(exchange.curl, CURLOPT_PROXY, ""); // or it would leave the machine after all
}

// Hands the address of the exchange to the callbacks, so it must not move until the transfer is
// over. Time left can be negative when the deadline has passed; it then becomes 1 ms, and the call
// fails by its own timeout.
void prepare(Exchange& exchange, std::chrono::milliseconds time_left)
{
    CURL* const curl = exchange.curl;
    curl_easy_setopt(curl, CURLOPT_URL, exchange.url.c_str());
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Tendora");
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long{exchange.request.connect_time.count()});
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, std::max(long{time_left.count()}, 1L)); // 0 is "for ever"
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);   // signals belong to the whole program, not to this thread
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // else giving up waits for a name server that doesn't answer
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, take_head_line);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &exchange);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, take_bytes);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &exchange);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, is_stopped);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &exchange);
    // Progress is off by default, and is_stopped would then not be called at all.
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    choose_protocol(exchange);
    choose_authority(curl);
}

// Has to run while the handle is alive, since the status, headers and redirect are read from it.
// The body is moved out, which leaves the exchange without one. An answer is diverted when the
// origin was left at some point, or when a POST went on without its body.
HttpAnswer take_answer(Exchange& exchange, bool is_whole)
{
    HttpAnswer answer{.status = read_status(exchange.curl),
                      .body = std::move(exchange.body),
                      .url = exchange.url,
                      .is_whole = is_whole,
                      .is_diverted = !exchange.at_home || exchange.with_body != exchange.request.body.has_value()};
    for (curl_header* header = nullptr; (header = curl_easy_nextheader(exchange.curl, CURLH_HEADER, -1, header));)
        answer.headers.emplace_back(to_ascii_lower(header->name), header->value);
    // The library makes a relative "Location" into a full address. The text belongs to the handle,
    // hence the copy.
    const char* redirect = nullptr;
    curl_easy_getinfo(exchange.curl, CURLINFO_REDIRECT_URL, &redirect);
    exchange.redirect = redirect ? redirect : "";
    return answer;
}

HttpFailure classify(CURL* curl, CURLcode outcome)
{
    constexpr long expired = 10; // OpenSSL's numbers
    constexpr long not_yet_valid = 9;
    if (outcome == CURLE_PEER_FAILED_VERIFICATION) {
        long reason = 0;
        curl_easy_getinfo(curl, CURLINFO_SSL_VERIFYRESULT, &reason);
        return reason == expired || reason == not_yet_valid ? HttpFailure::ExpiredCertificate
                                                            : HttpFailure::ForeignCertificate;
    }
    // Once any of the request has gone out, the server may have acted on it, and the caller can't
    // repeat it without thought. With nothing sent, it can't have.
    long sent = 0;
    curl_easy_getinfo(curl, CURLINFO_REQUEST_SIZE, &sent);
    return sent > 0 ? HttpFailure::NoAnswer : HttpFailure::NoConnection;
}

Result<HttpAnswer> perform(Exchange& exchange, std::chrono::milliseconds time_left)
{
    // A static local is initialized once, even when several threads arrive together, and the
    // outcome is kept for later calls.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    // Declared before the handle and so destroyed after it: the library may write to this buffer
    // until the handle is cleaned up.
    char detail[CURL_ERROR_SIZE] = "";
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(started == CURLE_OK ? curl_easy_init() : nullptr,
                                                                   curl_easy_cleanup);
    if (!curl)
        return invalid(curl_easy_strerror(CURLE_FAILED_INIT));

    exchange.curl = curl.get();
    prepare(exchange, time_left);
    const HeaderList headers = add_headers_and_body(exchange);
    curl_easy_setopt(curl.get(), CURLOPT_ERRORBUFFER, detail);
    const CURLcode outcome = curl_easy_perform(curl.get());
    // With head_is_enough a body that breaks off, grows too long or runs out of time still gives
    // an answer, marked as not whole.
    if (outcome == CURLE_OK || (exchange.has_head && exchange.request.head_is_enough))
        return take_answer(exchange, outcome == CURLE_OK);
    // take_bytes refuses a body over the limit, which the library reports as a write error; the
    // wording about size says what really happened. Otherwise its detailed message is preferred,
    // if it left one.
    const char* const wording = outcome == CURLE_WRITE_ERROR ? curl_easy_strerror(CURLE_FILESIZE_EXCEEDED)
                                : *detail                    ? detail
                                                             : curl_easy_strerror(outcome);
    return std::unexpected(AppError{.text = wording, .code = static_cast<int>(classify(curl.get(), outcome))});
}

} // namespace

// Redirects are followed here: the library would take the body and most headers to wherever it is sent.
Result<HttpAnswer> send_http_request(const HttpRequest& request)
{
    using namespace std::chrono;
    // The steady clock isn't moved when somebody sets the time. All redirects share this one
    // deadline.
    const auto give_up = steady_clock::now() + request.whole_time;
    std::string url = request.url;
    bool at_home = true;
    bool with_body = request.body.has_value();
    // One round more than there are redirects: with most_redirects = 1, the second round may still
    // answer, but if it redirects again the loop ends in the error below. With 0 the redirect
    // itself is the answer.
    for (int redirects = 0; redirects <= request.most_redirects; ++redirects) {
        Exchange exchange{request, url, at_home, with_body};
        HttpAnswer answer = TRY(perform(exchange, ceil<milliseconds>(give_up - steady_clock::now())));
        if (exchange.redirect.empty() || request.most_redirects == 0)
            return answer;
        url = exchange.redirect;
        // Compared with the first address, not the previous one. Once false it stays false, so
        // coming back to the first origin doesn't bring the headers back.
        at_home = at_home && read_origin(url) == read_origin(request.url);
        // Of the redirects, 307 and 308 ask for the same method and body again; after others, such
        // as 302 or 303, the request goes on as a GET. A body once dropped isn't taken up again.
        with_body = with_body && at_home && (answer.status == 307 || answer.status == 308);
    }
    return invalid(curl_easy_strerror(CURLE_TOO_MANY_REDIRECTS));
}

void set_http_authority_for_tests(std::filesystem::path certificates)
{
    const std::lock_guard lock(authority_mutex);
    authority = std::move(certificates);
}

} // namespace tendora
