import type { Article } from './extractArticle'

const LONGEST_NOTICE = 300
/** Who writes of something else may say one of these, too. */
const WORDS_PER_SIGN = 30

/** Whole phrases: courses ask people to sign up, too, and canteens have cookies. */
const SIGNS = [
  '(?:please|to) (?:sign|log) ?in',
  '(?:sign|log) ?in to (?:read|continue|view)',
  'subscribe to (?:read|continue)',
  'subscribers only',
  'for subscribers',
  'already a (?:member|subscriber)',
  'down for maintenance',
  'limit of free articles',
  '(?:use|accept|accept all|all|necessary) cookies',
  'captcha',
  'not a robot',
  'you are (?:a )?human',
  'enable javascript',
  'page (?:was )?not found',
  'page (?:is )?no longer',
  'page does(?:n.t| not) exist',
  'um weiterzulesen',
  'für abonnenten',
  'cookies (?:akzeptieren|verwenden|zustimmen)',
  'verwenden cookies',
  'seite (?:wurde )?nicht gefunden',
  'connectez-vous pour',
  'réservée? aux abonnés',
  'utilisons des cookies',
  'page introuvable',
  'inicia sesión para',
  'para suscriptores',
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
