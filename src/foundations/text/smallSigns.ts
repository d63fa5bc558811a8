const pairSigns = (plain: string, small: string) =>
  new Map([...plain].map((sign, at) => [sign, [...small][at]!]))

/** Raised and lowered, each by the sign in its usual size. */
export const SMALL_SIGNS = {
  '^': pairSigns(
    '0123456789+-−=()abcdefghijklmnoprstuvwxyz',
    '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁼⁽⁾ᵃᵇᶜᵈᵉᶠᵍʰⁱʲᵏˡᵐⁿᵒᵖʳˢᵗᵘᵛʷˣʸᶻ',
  ),
  _: pairSigns('0123456789+-−=()aehijklmnoprstuvx', '₀₁₂₃₄₅₆₇₈₉₊₋₋₌₍₎ₐₑₕᵢⱼₖₗₘₙₒₚᵣₛₜᵤᵥₓ'),
}
