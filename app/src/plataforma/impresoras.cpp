/*
 * Speaks IPP to CUPS, to list the queues and to follow one raw job from its creation to its end.
 * Requests go out through ask_cups(), which opens a connection for each and gives null when the
 * exchange fails. print_raw_document() keeps a fixed order: look whether the queue is paused,
 * create the job, send its document, ask for its state until the deadline, then cancel. Creating
 * the job apart from its document yields an id to cancel by, even when sending fails. The calls
 * block the thread that makes them.
 */
#include "plataforma/impresoras.h"

#include <cups/cups.h>

#include <expected>
#include <memory>
#include <optional>
#include <thread>

namespace tendora {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

struct CupsDeleter {
    void operator()(http_t* connection) const { httpClose(connection); }
    void operator()(ipp_t* message) const { ippDelete(message); }
};
using Connection = std::unique_ptr<http_t, CupsDeleter>;
using Message = std::unique_ptr<ipp_t, CupsDeleter>;

constexpr auto longest_answer = 2000ms;

Connection connect_to_cups()
{
    // Without this, CUPS would ask for a password on the terminal and wait for it.
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; },
                       nullptr);
    Connection connection(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                       longest_answer.count(), nullptr));
    // Returning 0 at a timeout gives the request up; any other value would go on waiting.
    if (connection)
        httpSetTimeout(
            connection.get(), std::chrono::duration<double>(longest_answer).count(),
            [](http_t*, void*) { return 0; }, nullptr);
    return connection;
}

Message new_request(ipp_op_t operation, const std::string& printer)
{
    // The assembling call percent-encodes the name, so a queue called "Caja 2" gives
    // /printers/Caja%202.
    char address[HTTP_MAX_URI] = "";
    httpAssembleURIf(HTTP_URI_CODING_ALL, address, sizeof address, "ipp", nullptr, "localhost", 0, "/printers/%s",
                     printer.c_str());
    Message request(ippNewRequest(operation));
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, address);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr, cupsUser());
    return request;
}

Message new_job_request(ipp_op_t operation, const std::string& printer, int job)
{
    Message request = new_request(operation, printer);
    ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "job-id", job);
    return request;
}

/// Nothing when CUPS does not answer. `document` follows the request.
Message ask_cups(const Message& request, std::span<const std::uint8_t> document = {})
{
    const Connection connection = connect_to_cups();
    if (!connection)
        return nullptr;
    // The announced length has to cover the message and the document after it. cupsSendRequest()
    // leaves the request to its owner, unlike cupsDoRequest(), so the caller's Message still frees
    // it.
    const std::size_t length = ippLength(request.get()) + document.size();
    if (cupsSendRequest(connection.get(), request.get(), "/", length) != HTTP_STATUS_CONTINUE)
        return nullptr;
    if (!document.empty() && cupsWriteRequestData(connection.get(), reinterpret_cast<const char*>(document.data()),
                                                  document.size()) != HTTP_STATUS_CONTINUE)
        return nullptr;
    return Message(cupsGetResponse(connection.get(), "/"));
}

// IPP numbers its successes below the redirections, so "done, with some attributes ignored" counts
// as well. No answer counts as failure.
bool succeeded(const Message& answer)
{
    return answer && ippGetStatusCode(answer.get()) < IPP_STATUS_REDIRECTION_OTHER_SITE;
}

std::optional<int> find_integer(const Message& answer, const char* name, ipp_tag_t type)
{
    ipp_attribute_t* attribute = answer ? ippFindAttribute(answer.get(), name, type) : nullptr;
    return attribute ? std::optional(ippGetInteger(attribute, 0)) : std::nullopt;
}

/// A job without a document yet: from here on it can be cancelled, whatever happens.
std::expected<int, PrintOutcome> create_job(const std::string& printer, const std::string& title, int seconds)
{
    const Message request = new_request(IPP_OP_CREATE_JOB, printer);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "job-name", nullptr, title.c_str());
    // CUPS itself gives up on the job, too, should this program end before it could.
    ippAddInteger(request.get(), IPP_TAG_JOB, IPP_TAG_INTEGER, "job-cancel-after", seconds);

    const Message answer = ask_cups(request);
    if (const auto job = find_integer(answer, "job-id", IPP_TAG_INTEGER); job && succeeded(answer))
        return *job;
    if (!answer)
        return std::unexpected(PrintOutcome::NoService);
    return std::unexpected(ippGetStatusCode(answer.get()) == IPP_STATUS_ERROR_NOT_FOUND ? PrintOutcome::NoPrinter
                                                                                        : PrintOutcome::Refused);
}

/// Somebody has stopped it, or CUPS itself after a failure.
bool is_paused(const std::string& printer)
{
    const Message answer = ask_cups(new_request(IPP_OP_GET_PRINTER_ATTRIBUTES, printer));
    // Without an answer the value is empty and unequal to the state, so a silent CUPS counts as
    // not paused here and create_job() reports it.
    return find_integer(answer, "printer-state", IPP_TAG_ENUM) == IPP_PSTATE_STOPPED;
}

bool send_document(const std::string& printer, int job, std::span<const std::uint8_t> bytes)
{
    const Message request = new_job_request(IPP_OP_SEND_DOCUMENT, printer, job);
    // Raw keeps CUPS from converting the bytes; the last-document mark below closes the job, which
    // could otherwise wait for more documents.
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_MIMETYPE, "document-format", nullptr, CUPS_FORMAT_RAW);
    ippAddBoolean(request.get(), IPP_TAG_OPERATION, "last-document", 1);
    return succeeded(ask_cups(request, bytes));
}

/// Nothing while the job is under way, or while CUPS does not answer.
std::optional<PrintOutcome> find_outcome(const std::string& printer, int job)
{
    const Message answer = ask_cups(new_job_request(IPP_OP_GET_JOB_ATTRIBUTES, printer, job));
    // A missing state is read as pending and ends in the default branch, so the caller asks again.
    switch (find_integer(answer, "job-state", IPP_TAG_ENUM).value_or(IPP_JSTATE_PENDING)) {
    case IPP_JSTATE_COMPLETED:
        return PrintOutcome::Printed;
    case IPP_JSTATE_CANCELED:
    case IPP_JSTATE_ABORTED:
        return PrintOutcome::Failed;
    default:
        return std::nullopt;
    }
}

/// Insists for a minute: a CUPS that is away just now would print what it kept as soon as it is back.
void cancel_job(const std::string& printer, int job)
{
    // Any answer ends this, a refusal too, as when the job is already over; only silence is tried
    // again. The caller can be held here for about a minute past its deadline.
    for (const auto end = Clock::now() + 1min; Clock::now() < end; std::this_thread::sleep_for(500ms))
        if (ask_cups(new_job_request(IPP_OP_CANCEL_JOB, printer, job)))
            return;
}

} // namespace

Result<std::vector<std::string>> list_printers()
{
    const Message request(ippNewRequest(IPP_OP_CUPS_GET_PRINTERS));
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", nullptr,
                 "printer-name");
    const Message answer = ask_cups(request);

    if (!answer)
        return invalid(no_print_service);
    std::vector<std::string> names;
    // Both calls walk the same message, the second going on from where the last find stopped. An
    // answer without queues gives an empty list, not an error.
    for (ipp_attribute_t* name = ippFindAttribute(answer.get(), "printer-name", IPP_TAG_NAME); name;
         name = ippFindNextAttribute(answer.get(), "printer-name", IPP_TAG_NAME))
        names.emplace_back(ippGetString(name, 0, nullptr));
    return names;
}

PrintOutcome print_raw_document(const std::string& printer, const std::string& title,
                                std::span<const std::uint8_t> bytes, Clock::time_point deadline)
{
    // Asked before a job exists, so nothing has to be cancelled when the queue is stopped.
    if (is_paused(printer))
        return PrintOutcome::Paused;
    // Well after the deadline, so that it is we who say what became of the job.
    const auto longest = std::chrono::ceil<std::chrono::seconds>(deadline - Clock::now()) + 5s;
    // With 9.3 seconds left this is 10 + 5 = 15 seconds.
    const auto job = create_job(printer, title, static_cast<int>(longest.count()));
    if (!job)
        return job.error();
    // The job already exists, and a lost answer does not prove that the document was lost, so it
    // must be cancelled.
    if (!send_document(printer, *job, bytes)) {
        cancel_job(printer, *job);
        return PrintOutcome::Failed;
    }

    while (Clock::now() < deadline) {
        if (const auto outcome = find_outcome(printer, *job))
            return *outcome;
        std::this_thread::sleep_for(50ms);
    }
    cancel_job(printer, *job);
    // The job may have come out between the last look and the cancelling. A cancelled one gives
    // Failed here, which falls through to the reason below.
    if (find_outcome(printer, *job) == PrintOutcome::Printed) // at the last moment
        return PrintOutcome::Printed;
    return is_paused(printer) ? PrintOutcome::Paused : PrintOutcome::TooLate;
}

} // namespace tendora
