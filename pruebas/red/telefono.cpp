#include "pruebas/red/telefono.h"

#include <csignal>
#include <curl/curl.h>

namespace tendora {

namespace {

struct Listening {
    const Call& call;
    Heard heard;
};

std::size_t hear_head(char* bytes, std::size_t, std::size_t size, Listening* listening)
{
    listening->heard.head.append(bytes, size);
    return size;
}

std::size_t hear_body(char* bytes, std::size_t, std::size_t size, Listening* listening)
{
    listening->heard.body.append(bytes, size);
    return !listening->call.keep_listening || listening->call.keep_listening(listening->heard.body) ? size : 0;
}

} // namespace

Phone::Phone(std::uint16_t port, Http version, std::string trusted)
    : m_curl(curl_easy_init(), curl_easy_cleanup), m_origin("https://127.0.0.1:" + std::to_string(port))
{
    CURL* curl = m_curl.get();
    curl_easy_setopt(curl, CURLOPT_HTTP_VERSION,
                     version == Http::Two ? CURL_HTTP_VERSION_2 : CURL_HTTP_VERSION_1_1);
    // Left to itself, curl sets and resets the handler around each call, under the other threads.
    std::signal(SIGPIPE, SIG_IGN);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_COOKIEFILE, "");
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, 60L);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, hear_head);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, hear_body);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, long{!trusted.empty()});
    curl_easy_setopt(curl, CURLOPT_CAINFO, nullptr);
    curl_blob certificate{trusted.data(), trusted.size(), CURL_BLOB_COPY};
    if (!trusted.empty())
        curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &certificate);
}

Heard Phone::call(const Call& call)
{
    CURL* curl = m_curl.get();
    Listening listening{call};
    curl_slist* headers = nullptr;
    for (const std::string& header : call.headers)
        headers = curl_slist_append(headers, header.c_str());
    curl_easy_setopt(curl, CURLOPT_URL, (m_origin + call.path).c_str());
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &listening);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &listening);
    curl_easy_setopt(curl, CURLOPT_HTTPGET, 1L);
    if (call.method == "HEAD")
        curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    if (call.method == "POST") {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE, static_cast<long>(call.body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, call.body.data());
    }
    listening.heard.is_whole = curl_easy_perform(curl) == CURLE_OK;
    curl_slist_free_all(headers);

    long made = 0;
    curl_easy_getinfo(curl, CURLINFO_NUM_CONNECTS, &made);
    m_connections_made += made;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &listening.heard.status);
    return listening.heard;
}

} // namespace tendora
