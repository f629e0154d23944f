#include "server/http/form.hpp"

#include "base/codec/percent.hpp"

namespace {
constexpr size_t mostFields = 2000;

// The text up to the separator, which is taken away with it; all of it when there is none.
std::string_view cut(std::string_view& text, std::string_view separator) {
    size_t end = text.find(separator);
    std::string_view part = text.substr(0, end);
    text.remove_prefix(end == std::string_view::npos ? text.size() : end + separator.size());
    return part;
}

// `name="value"` in a header line.
std::string attribute(std::string_view header, std::string_view name) {
    std::string start = "; " + std::string(name) + "=\"";
    size_t at = header.find(start);
    if (at == std::string_view::npos) return {};
    header.remove_prefix(at + start.size());
    return std::string(cut(header, "\""));
}

std::optional<Form> readEncoded(std::string_view body) {
    Form form;
    while (!body.empty()) {
        std::string_view value = cut(body, "&");
        std::string name = Percent::decodeForm(cut(value, "="));
        if (!name.empty()) form.fields.set(name, Percent::decodeForm(value));
        if (form.fields.size() > mostFields) return {};
    }
    return form;
}

std::optional<Form> readParts(std::string_view boundary, std::string_view body) {
    if (boundary.empty()) return {};
    std::string separator = "\r\n--" + std::string(boundary);
    if (!body.starts_with(separator.substr(2))) return {};
    body.remove_prefix(separator.size() - 2);

    Form form;
    while (!body.starts_with("--")) {
        if (!body.starts_with("\r\n") || body.find(separator) == std::string_view::npos) return {};
        std::string_view content = cut(body, separator);
        if (content.find("\r\n\r\n") == std::string_view::npos) return {};
        std::string_view headers = cut(content, "\r\n\r\n");
        std::string name = attribute(headers, "name"), fileName = attribute(headers, "filename");
        if (name.empty() || form.fields.size() + form.files.size() >= mostFields) return {};
        if (fileName.empty())
            form.fields.set(name, content);
        else
            form.files.push_back({name, fileName, std::string(content)});
    }
    return form;
}
}  // namespace

std::optional<Form> Form::read(std::string_view contentType, std::string_view body) {
    std::string_view kind = cut(contentType, ";");
    if (kind == "application/x-www-form-urlencoded") return readEncoded(body);
    if (kind != "multipart/form-data") return {};
    cut(contentType, "boundary=");
    std::string_view boundary = cut(contentType, ";");
    if (boundary.starts_with('"')) boundary = boundary.substr(1, boundary.rfind('"') - 1);
    return readParts(boundary, body);
}
