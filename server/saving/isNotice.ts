import type { Article } from './extractArticle'

const LONGEST_NOTICE = 300
/** Who writes of something else may say one of these, too. */
const WORDS_PER_SIGN = 60

/** Whole phrases: courses ask people to sign up, too, and canteens have cookies. */
const SIGNS = [
  '(?:please|to) (?:sign|log) ?in',
  '(?:sign|log) ?in to (?:read|continue|view)',
  'subscribe to (?:read|continue)',
  'subscribers only',
  '(?:use|accept|accept all|all|necessary) cookies',
  'captcha',
  'not a robot',
  'you are (?:a )?human',
  'enable javascript',
  'page (?:was )?not found',
  'page (?:is )?no longer',
  'page does(?:n.t| not) exist',
  'be (?:right )?back (?:shortly|soon)',
  'for (?:scheduled |planned )?maintenance',
  'too many requests',
  'connection is secure',
  'domain (?:is|may be) for sale',
  'unavailable in your',
  'wegen wartung',
  'um weiterzulesen',
  'cookies (?:akzeptieren|verwenden|zustimmen)',
  'verwenden cookies',
  'seite (?:wurde )?nicht gefunden',
  'connectez-vous pour',
  'utilisons des cookies',
  'page introuvable',
  'inicia sesión para',
  'utilizamos cookies',
  'página no encontrada',
]
const SIGN = new RegExp(`(?<!\\p{L})(?:${SIGNS.join('|')})`, 'giu')

/** What a site shows to whoever it doesn't let in yet, or who asks for what is gone. */
export function isNotice({
  html,
  title,
  wordCount,
}: Pick<Article, 'html' | 'title' | 'wordCount'>) {
  const signs = `${title} ${html.replace(/<[^>]*>/g, ' ')}`.match(SIGN) ?? []
  return wordCount <= LONGEST_NOTICE && signs.length >= Math.max(1, wordCount / WORDS_PER_SIGN)
}
