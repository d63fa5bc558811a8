import { isStill } from '#/content-frame/chrome/stillness'
import { portalGate } from '#/content-frame/gate'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'

/** The button at the very end of a document. It takes shape while the last pixels are scrolled. */

/** Pixels of scrolling in which the first second of the animation plays. */
const END_OF_READING_ANIMATE_THRESHOLD = 80
/** This close to the bottom the document counts as finished. */
const END_OF_READING_ANIMATION_RANGE = 5
/** Longer than a slow finger takes for its second touch. */
const SLOW_SECOND_TOUCH_MS = 600

const animate = (...keyframes: string[]) =>
  `animation: ${keyframes.map((name) => `${name} 2s linear both`).join(', ')}; animation-play-state: inherit; animation-delay: inherit`

/** The arms of the check mark: one line at first, later turned around the corner that they share. */
const stroke = (id: string, end: number) =>
  `<path id="${id}" d="M-3.1 0H${end}" stroke="#376ef2" stroke-width="0" fill="none" transform="translate(187.5 36)" style="${animate(`${id}_t`, `${id}_o`, `${id}_sw`)}"/>`

const hiddenPath = (id: string, ...keyframes: string[]) =>
  `<path id="${id}" d="M0 0" display="none" style="${animate(...keyframes)}"/>`

/** Its drawing is wider than the button, and beside that a tap turns the page. */
const EndOfReadingButtonHTML = (): string => `
  <div id="bottom-divider"></div>
  <div id="end-of-reading-container" class="end-of-reading-container">
    <svg id="end-of-reading" viewBox="0 0 375 72" role="button" style="pointer-events: none; margin: 0 -20px; animation-play-state: paused">
      <g id="btn" cursor="pointer" pointer-events="all" transform="translate(187.5 36) scale(0)" style="${animate('a0_t')}">
        <rect id="end-of-reading-button" width="64" height="64" rx="32" opacity="0" transform="translate(-32 -32)" style="${animate('btn_t', 'btn_o', 'btn_w')}"/>
      </g>
      <text id="end-of-reading-text" cursor="pointer" pointer-events="all" opacity="0" text-anchor="middle" font-weight="600" transform="translate(187.5 42.18) scale(.8)" style="line-height: 22px; ${animate('text_t', 'text_o')}"></text>
      ${stroke('check2', 11.1)}
      ${stroke('check1', 2.6)}
      ${hiddenPath('checkmark', 'checkmark_t', 'checkmark_o')}
      ${hiddenPath('line', 'line_sw')}
    </svg>
  </div>`

const getDrawing = () =>
  getSkeletonElement('endOfReading')?.querySelector<SVGSVGElement>('#end-of-reading')

/** Before the reader's place is looked for: near the end, that needs the space which the button takes. */
export function drawEndOfReadingButton(): void {
  const place = getSkeletonElement('endOfReading')
  if (place && !getDrawing()) {
    place.innerHTML = EndOfReadingButtonHTML()
    let shownAt = 0
    const noteTime = () => {
      shownAt = performance.now()
    }
    pageEventEmitter.on('document-placed', () => {
      noteTime()
      // A slow phone draws it later.
      requestAnimationFrame(noteTime)
    })
    // Somebody may have meant to turn one page more.
    pageEventEmitter.on('page-turned', noteTime)
    getDrawing()!.addEventListener('click', ({ timeStamp }) => {
      // It may have come beneath a finger: a text that opens at its end has it where that of the text before was.
      if (timeStamp - shownAt > SLOW_SECOND_TOUCH_MS) {
        portalGate.emit('go_to_next_doc_or_exit')
      }
    })
  }
  // It may have taken shape at the end of the last document.
  Object.assign(getDrawing()?.style ?? {}, { animationPlayState: 'paused', animationDelay: '' })
}

export function updateEndOfReadingText(text: string): void {
  const label = getSkeletonElement('endOfReading')?.querySelector('#end-of-reading-text')
  if (label) {
    label.textContent = text
  }
}

/** `distance`: pixels to the bottom of the page. */
export function animateEndOfReadingButton(distance: number): void {
  const drawing = getDrawing()
  if (!drawing || drawing.style.animationPlayState === 'running') {
    return
  }
  const start = END_OF_READING_ANIMATE_THRESHOLD + END_OF_READING_ANIMATION_RANGE
  if (distance < start) {
    const progress = Math.min(1, (start - distance) / END_OF_READING_ANIMATE_THRESHOLD)
    drawing.style.animationDelay = `${-progress}s`
  }
  if (distance < END_OF_READING_ANIMATION_RANGE) {
    portalGate.emit('haptics_feedback')
    if (isStill()) {
      drawing.style.animationDelay = '-2s'
    }
    drawing.style.animationPlayState = 'running'
    portalGate.emit('play_sound', { sound: 'click-done' })
  }
}
