import { html } from 'hono/html'

/** A browser's own kind refuses addresses with other letters, or sends them in another spelling. */
export const emailField = (email = '') =>
  html`<label>E-mail <input inputmode="email" name="email" value="${email}" autocomplete="username" autocapitalize="none" spellcheck="false" required autofocus></label>`
