#include "secure_server.hpp"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

SecureServer::SecureServer() : _context(SSL_CTX_new(TLS_server_method())) {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* place = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(certificate, place, -1);
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(_context, certificate);
    SSL_CTX_use_PrivateKey(_context, key);
    X509_EXTENSION_free(place);
    X509_free(certificate);
    EVP_PKEY_free(key);
    _server = std::make_unique<SocketServer>([this](auto& client) { serve(client); });
}

SecureServer::~SecureServer() {
    _server.reset();
    SSL_CTX_free(_context);
}

std::string SecureServer::certificate() const {
    BIO* memory = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(memory, SSL_CTX_get0_certificate(_context));
    char* text = nullptr;
    long size = BIO_get_mem_data(memory, &text);
    std::string result(text, static_cast<size_t>(size));
    BIO_free(memory);
    return result;
}

void SecureServer::serve(const SocketServer::Client& client) {
    SSL* connection = SSL_new(_context);
    SSL_set_fd(connection, client.socket());
    if (SSL_accept(connection) == 1) {
        char bytes[4096];
        int size = SSL_read(connection, bytes, sizeof bytes);
        if (size > 0) _heard.assign(bytes, static_cast<size_t>(size));
        const std::string_view answer = "HTTP/1.1 403 No\r\nContent-Length: 0\r\n\r\n";
        SSL_write(connection, answer.data(), static_cast<int>(answer.size()));
    }
    SSL_free(connection);
}
