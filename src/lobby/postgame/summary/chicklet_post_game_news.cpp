#include "lobby/postgame/summary/chicklet_post_game_news.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

using News = ChickletPostGameNews;

const ClassInfo News::info("ChickletPostGameNews", &MonoChicklet::info, makes<News>(),
                           {field("_picture", &News::_picture), field("_reasons", &News::_reasons),
                            field("_amount", &News::_amount), field("_words", &News::_words),
                            field("_sash", &News::_sash), field("_film", &News::_film), field("_more", &News::_more)},
                           {method("tap", &News::tap)});

void News::show(const PostGameNews& news, bool more) {
    Helpers::SetContent(_picture.get(), news.picture);
    _reasons->object().setActive(!news.reasons.empty());
    _reasons->setText(news.reasons);
    _amount->setText(news.title.empty() ? "+" + Format::grouped(news.amount) : news.title);
    _words->setText(news.words);
    _more->setActive(more);
    _sash->object().parent()->setActive(more && !news.sash.empty());
    _sash->setText(news.sash);
    _film->setActive(news.film);
}
