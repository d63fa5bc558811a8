import type { Article } from './extractArticle'

const LONGEST_NOTICE = 300

/** A text of some words that has two of them is about the page, and not what the page is about. */
const OF_ACCESS =
  /\b(?:accept|accounts?|browsers?|captcha|consent|cookies|create an account|enable|javascript|log ?in|no longer|not (?:available|found)|page|password|policy|preferences|privacy|robots?|settings|sign ?(?:in|up)|sorry|subscri(?:be|bers?|ption)|verify)\b|akzeptier|anmelden|datenschutz|einwillig|nicht (?:gefunden|mehr)|passwort|zustimm|accepter|connecter|introuvable|mot de passe|abonn|aceptar|contraseña|iniciar sesión|no encontrad|accett|accedi|non trovat|accepteren|inloggen|toestemming/gi

/** What a site shows to whoever it doesn't let in yet, or who asks for what is gone. */
export function isNotice({
  html,
  title,
  wordCount,
}: Pick<Article, 'html' | 'title' | 'wordCount'>) {
  const words = `${title} ${html.replace(/<[^>]*>/g, ' ')}`.toLowerCase().match(OF_ACCESS) ?? []
  return wordCount <= LONGEST_NOTICE && new Set(words).size > 1
}
