import type { Article } from './extractArticle'

const LONGEST_NOTICE = 300
/** Who writes of something else may say one of these, too. */
const WORDS_PER_SIGN = 60

const SIGNS = [
  'sign(?:ed)? (?:in|up)',
  'log(?:ged)? ?in',
  'create an account',
  '(?:use|accept|all|necessary|reject|manage|store) cookies',
  'cookies (?:and|are|help|policy|to)',
  'subscribe to',
  'subscribers',
  'captcha',
  '(?:not )?a robot',
  'are (?:you )?human',
  'enable javascript',
  'your browser',
  '(?:page|article|content|link)[^.]{0,40}(?:not found|not exist|no longer|moved|removed|expired|unavailable)',
  // In other languages of those who read here.
  'anmelden',
  'einloggen',
  'einwillig',
  'zustimm',
  'cookies (?:ablehnen|akzeptieren|und|verwenden)',
  'nicht (?:gefunden|mehr verfügbar)',
  'abonnent',
  'se connecter',
  'connectez',
  'accepter',
  'introuvable',
  'abonnés',
  'iniciar sesión',
  'inicia sesión',
  'aceptar',
  'no encontrada',
  'accedi',
  'accetta',
  'non trovata',
  'inloggen',
  'accepteren',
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
