#include "net/pipeline/batch_request.hpp"

#include <algorithm>

#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "net/pipeline/request_queue.hpp"
#include "net/wire/envelope.hpp"
#include "net/wire/signature.hpp"

void BatchServerRequest::run() {
    if (++_runCount == 1) build();
    post(_address, _data);
}

void BatchServerRequest::build() {
    _address = Config::ApiEndpoint();
    _key = _batch.back()->key();
    List batches;
    for (auto& request : _batch) {
        request->_options.data.set("c", request->method());
        batches.add(request->data());
        if (request->_options.outlivesGame) _key = request->key();  // the one that it may be sent with again
    }
    Envelope::write(_data, "Batch", _batch.front()->credential());
    _data.set("batches", Json::write(batches));
    _data.set("sig", Signature::make(_data));
}

void BatchServerRequest::answered(const std::string& text) {
    std::optional<Value> reply = Envelope::open(text, "Batch", _data);
    if (!reply) {
        RequestQueue::current().stop();
        return turnedAway();
    }

    const Value& parts = (*reply)["batches"];
    for (size_t i = 0; i < _batch.size(); ++i) {
        ServerRequest& request = *_batch[i];
        if (parts[i].ifMap()) request._parsed = parts[i];
        if (!reply->none()) request.call(request._options.onBeforeProcess);
    }
    Envelope::apply(*reply, "Batch", _data["auth"]);
    for (auto& request : _batch) request->finish();
    if (!std::ranges::all_of(_batch, &ServerRequest::inPassing)) RequestQueue::current().release();
}
