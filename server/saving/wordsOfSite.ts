/** Of boxes that a site puts around and between an author's paragraphs, and fills with sentences, too. */
export const SITE_NAMES =
  /(?<![a-z])(author-?(bio|box|card|info)|about-(the-)?author|avatar|footer|modal|popup|recirc\w*|related\w*|side-?bar)(?![a-z])/i
/** Page builders number their boxes as in "3ad4f21". */
export const AD_NAMES = /(?<![a-z\d])(ads?|advert\w*|outbrain|sponsor(ed)?|taboola)(?![a-z\d])/i
/** Where something can be ordered. Else it is what subscribers read, or what the author recommends. */
export const OFFER_NAMES = /(?<![a-z])(newsletter|paywall|recommend\w*|signup|subscri\w+)(?![a-z])/i
export const PAID_NAMES = /(?<![a-z])(paywall|subscribers?)(?![a-z])/i
/** Of boxes that stand around the text, and not in it. */
export const EDGE_NAMES = /(?<![a-z])(consent|cookie|footer|gdpr)(?![a-z])/i
/** Also of what stands beside it, as in "with-sidebar". */
export const SIDE_NAMES = /(?<![a-z])side-?bar(?![a-z])/i
/** They say where a box stands, not whose it is. */
export const PLACE_NAMES = /(?<![a-z])(footer|side-?bar)(?![a-z])/gi
/** Of what others wrote below the text. A single remark may be the author's, or a post of a thread. */
export const TALK_NAMES =
  /(?<![a-z])((?<!(field|object)-)comments|(?<=type-)comment|comments-(area|container|wrapper)|comments?[-_]?(form|list|section|thread)s?|article-comments|commentaires|comentarios|disqus|kommentare|(?<!-)respond)(?![a-z])/i
const COMMENTS =
  'comment(aire|i)?s?|comentarios?|kommentar\\w*|komentarz\\w*|yorum\\w*|комментари\\S*|コメント|评论|responses'
/** Also of those to a question, which are what people look for. */
const ANSWERS = 'antwort\\w*|reacties?|repl(y|ies)|réponses?|response|respuestas?|ответ\\S*'
/** As in "4 Responses", "Comments (4)" and "One thought on “Tides”". A chapter may be on "Two responses to grief". */
export const TALK_COUNT = new RegExp(
  `^\\s*(\\d+\\s*(${COMMENTS})|(${COMMENTS})\\s*\\(\\d+\\))\\s*$|^\\s*(\\d+|one|two)\\s+(thoughts?|${COMMENTS}|${ANSWERS})\\s+\\S+\\s+["“”„«‘']`,
  'i',
)
export const TALK_HEADING =
  /^\s*(reacties|komentarze|commenti|yorumlar|kommentar(e|er)|コメント|评论)\s*$/i
/** Of lines that say who wrote the text and when. Within it, they name the authors of other ones. */
export const AUTHOR_NAMES = /(?<![a-z])(author|byline|dateline)(?![a-z])/i
/** They may also say when and where a concert is, and what it costs. */
export const FACT_NAMES = /(?<![a-z])((?<![-_])meta|(article|entry|page|post)-meta)(?![a-z])/i
export const LINE_NAMES = /(?<![a-z])(copyright|masthead)(?![a-z])/i
export const SHARE_NAMES = /(?<![a-z])(shar(e|ing)\w*|social)(?![a-z])/i
/** A company's shares, and whom to call, stand in boxes of such names without them. */
export const NETWORKS = /facebook|linkedin|pinterest|tweet|twitter|whatsapp/i
/** Of boxes with links. */
export const BAR_NAMES =
  /(?<![a-z])(breadcrumbs?|nav(bar\w*|i|igation|menu\w*|_\w*)?|pager|pagination|promo\w*|trending)(?![a-z])/i
/** Of boxes of links alone. With other words it may be a restaurant's menu. */
export const LIST_NAMES =
  /(?<![a-z])(banner|disclaimer|follow|menu|popular|repl(y|ies)(?!-author)|tags?|toc)(?![a-z])/i
/** Of the chapters of a book. */
export const CONTENTS_NAMES = /(?<![a-z])toc(?![a-z])/i
/** Each has a box. */
export const REMARK_NAMES = /comment|repl(y|ies)/i

const THINGS_TO_READ =
  'articles?|by|content|coverage|for|from|in|items|links|news|now|on|pages|posts?|reading|recipes?|searches|stories|story|tags|to|topics|videos?'

/** The first words of its lists, which "Recommended hotels" is not. */
export const SITE_WORDS = new RegExp(
  `^((${[
    'advertisement|also read|follow(?!-up)|(in|on) this (article|page)|keep reading|latest (articles|news|posts|stories)',
    'more (about|from|on|stories)|most (read|viewed)|read (also|more|next|this(?! first))|recent (articles|posts)',
    'share|sign up|subscribe|you (may|might)(?! (also )?(be eligible|need))|das könnte',
    'lesen sie|mehr zum|teilen|(à )?lire aussi|partager|sur le même|compartir|lee también|te puede',
    'leggi anche|leia também|lees ook|czytaj także|читайте также|اقرأ أيضا|weitere (artikel|beiträge)|from the blog',
    `(most )?(popular|recommended|related|trending)(?! (?!(${THINGS_TO_READ})(?!\\p{L}))\\p{L})`,
    'articles similaires|artículos relacionados|похожие статьи|zobacz też',
  ].join('|')})(?!\\p{L})|verwandte|relacionad|関連|相关|推荐)`,
  'iu',
)

/**
 * "Follow the steps on these pages:" and "Sign up for the trip" are the author's. A site's own lines speak of itself,
 * or of what readers like.
 */
export const INTRODUCTION =
  /^(?!.*(?<!\p{L})(alerts?|articles?|author|blog|e?-?mails?|enjoy|interest\p{L}*|like|me|newsletters?|our|podcasts?|posts?|site|stor(y|ies)|topics?|updates?|us)(?!\p{L}))((follow|more about the|read this|share|sign up|subscribe|you may)(\s+\S+){2,}|(\S+\s+){4,}\S+:)$/iu

/** Whatever else such a box is called. */
export const TEXT_NAMES =
  /(?<![a-z])((article|entry|post|story)-?(body|content|text)|article-?body)(?![a-z-])/i
/** It also bears its author's name, and what it is about. */
export const ENTRY_NAMES = /(?<![a-z-])(\w*|h-)entry(?!\S)/i
/**
 * As in "has-ads", "content-with-sidebar", "sidebar-on-right" and "card-footer". An encyclopedia folds its tables. In
 * page builders a "promo" is a box for whatever the author has to tell, and a "person-author" whom the text is about; in
 * forums a "message-sidebar" or a "link-navigation" holds who has written.
 */
export const OTHER_NAMES =
  /(?<![a-z])\S*(?<![a-z])((has|no|non|not|on(?=-(left|right))|with|without)[-_]\S*|(card|panel|(pric(e|ing)-)?table)[-_]+footer|nav-(frame|head|content)|(et[-_]pb|avi?a?)[-_]promo\S*|(person|testimonial)[-_]author\S*|message-sidebar|link-navigation)/gi

/** They lead to other sites. */
export const SHARE_WORDS = /^(follow( us)?|share|teilen|partager|compartir)\P{L}*$/iu
