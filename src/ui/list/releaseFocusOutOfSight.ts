/** Hears a browser's list scroll. The Enter key would act on what nobody sees. */
export function releaseFocusOutOfSight({ currentTarget: scroller }: Event): void {
  const focused = document.activeElement as HTMLElement | null
  if (focused && (scroller as Element).contains(focused)) {
    const { top, bottom } = focused.getBoundingClientRect()
    if (bottom < 0 || top > innerHeight) {
      focused.blur()
    }
  }
}
