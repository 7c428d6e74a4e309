#include "comun/http.h"

#include <curl/curl.h>
#include <memory>
#include <mutex>

namespace tendora {

namespace {

std::mutex authority_mutex;
std::filesystem::path authority;

struct Exchange {
    const HttpRequest& request;
    std::string body;
};

std::size_t take_bytes(char* bytes, std::size_t, std::size_t count, void* data)
{
    Exchange& exchange = *static_cast<Exchange*>(data);
    if (count > exchange.request.most_bytes - exchange.body.size())
        return CURL_WRITEFUNC_ERROR;
    exchange.body.append(bytes, count);
    return count;
}

int is_stopped(void* data, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    return static_cast<Exchange*>(data)->request.stop.stop_requested();
}

void choose_authority(CURL* curl)
{
    const std::lock_guard lock(authority_mutex);
    if (authority.empty())
        return;
    curl_easy_setopt(curl, CURLOPT_CAINFO, authority.c_str());
    curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
}

using HeaderList = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;

/// The list has to outlive the exchange.
HeaderList add_headers_and_body(CURL* curl, const HttpRequest& request)
{
    curl_slist* list = nullptr;
    for (const std::string& header : request.headers)
        list = curl_slist_append(list, header.c_str());
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, list);
    if (request.body) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body->data());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
    }
    return {list, curl_slist_free_all};
}

void prepare(CURL* curl, Exchange& exchange)
{
    const HttpRequest& request = exchange.request;
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "https");
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Tendora");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, long{request.most_redirects > 0});
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, long{request.most_redirects});
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long{request.connect_time.count()});
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long{request.whole_time.count()});
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);   // signals belong to the whole program, not to this thread
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // else giving up waits for a name server that doesn't answer
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, take_bytes);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &exchange);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, is_stopped);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &exchange);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    choose_authority(curl);
}

} // namespace

Result<HttpAnswer> send_http_request(const HttpRequest& request)
{
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    char detail[CURL_ERROR_SIZE] = "";
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(started == CURLE_OK ? curl_easy_init() : nullptr,
                                                                   curl_easy_cleanup);
    if (!curl)
        return invalid(curl_easy_strerror(CURLE_FAILED_INIT));

    Exchange exchange{request};
    prepare(curl.get(), exchange);
    const HeaderList headers = add_headers_and_body(curl.get(), request);
    curl_easy_setopt(curl.get(), CURLOPT_ERRORBUFFER, detail);
    const CURLcode outcome = curl_easy_perform(curl.get());
    if (outcome == CURLE_WRITE_ERROR)
        return invalid(curl_easy_strerror(CURLE_FILESIZE_EXCEEDED));
    if (outcome != CURLE_OK)
        return invalid(*detail ? detail : curl_easy_strerror(outcome));

    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
    return HttpAnswer{static_cast<int>(status), std::move(exchange.body)};
}

void set_http_authority_for_tests(std::filesystem::path certificates)
{
    const std::lock_guard lock(authority_mutex);
    authority = std::move(certificates);
}

} // namespace tendora
