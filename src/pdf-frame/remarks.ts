import { container } from '#/pdf-frame/viewer'

/**
 * What other programs have marked in a file, and what somebody says to it. The library lays its boxes over the text, which
 * couldn't be selected there. So only signs and links take touches (`page.css`), and marks are looked for here.
 */

const SOUGHT = 'marks-sought'

/** The library has opened or closed the remark of a sign by now. */
export function showRemarkAt(target: Element, clientX: number, clientY: number): void {
  if (target.closest('.popupAnnotation')) {
    return
  }
  const sign = target.closest('.popupTriggerArea')
  const mark = sign ?? findMark(clientX, clientY)
  if (!sign) {
    mark?.dispatchEvent(new MouseEvent('click'))
  }
  const id = mark?.closest<HTMLElement>('section')?.dataset['annotationId']
  // They share one place on the screen.
  for (const remark of container.querySelectorAll('.popupAnnotation:not([hidden])')) {
    const isOfMark = id && `${remark.getAttribute('aria-controls')},`.includes(`_${id},`)
    if (!isOfMark) {
      remark.dispatchEvent(new MouseEvent('click'))
    }
  }
}

function findMark(clientX: number, clientY: number): Element | undefined {
  container.classList.add(SOUGHT)
  const found = document
    .elementsFromPoint(clientX, clientY)
    .find((it) => it.matches('.popupTriggerArea'))
  container.classList.remove(SOUGHT)
  return found
}
