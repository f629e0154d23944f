#pragma once

#include "net/pipeline/server_request.hpp"

// Several requests that travel in one post. The reply brings a result for each, and the changes of data once for all. A
// repeated post is the very same one, so that the server can tell.
class BatchServerRequest : public Posting {
public:
    explicit BatchServerRequest(std::vector<std::shared_ptr<ServerRequest>> batch) : _batch(std::move(batch)) {}

    void run() override;

private:
    void answered(const std::string& reply) override;
    void build();

    std::vector<std::shared_ptr<ServerRequest>> _batch;
    Map _data;
    std::string _address;
};
