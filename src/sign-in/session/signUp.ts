import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, request } from '#/foundations/network/requests'

const logger = makeLogger('signUp')

/** The server's messages, by the field that they are about; "general" for the form as a whole. */
export type SignupFormErrors = Record<string, string[]>

export interface SignupForm {
  first_name: string
  email: string
  password1: string
}

const UNEXPECTED_ERROR = { general: ['Unexpected error, please try again.'] }

/** Makes an account. Answers with its session or with what is wrong with the form. */
export async function submitSignupForm(
  form: SignupForm,
): Promise<{ sessionid: string } | { errors: SignupFormErrors }> {
  const body = (['first_name', 'email', 'password1'] as const)
    .map((field) => `${field}=${encodeURIComponent(form[field])}`)
    .join('&')
  try {
    const response = await request(`${getServerBaseUrl()}/api/mobile_signup/`, {
      method: 'POST',
      headers: {
        accept: 'text/html,application/xhtml+xml,application/xml;q=0.9',
        'content-type': 'application/x-www-form-urlencoded',
        'User-Agent': 'CorvalenMobile/0.1.0 Android',
      },
      body,
    })
    const { sessionid } = await response.json()
    return sessionid ? { sessionid } : { errors: UNEXPECTED_ERROR }
  } catch (error) {
    logger.error('error submitting email form', { error })
    const { response } = error as { response?: Response }
    return { errors: response ? await readErrors(response) : UNEXPECTED_ERROR }
  }
}

async function readErrors(response: Response): Promise<SignupFormErrors> {
  try {
    return await response.json()
  } catch {
    // A proxy's error page tells people nothing.
    return UNEXPECTED_ERROR
  }
}
