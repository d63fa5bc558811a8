export interface NavigationBar {
  /** The colour of the system's own buttons at the bottom; what lies behind them shows through. */
  setNavigationBarButtons(color: 'light' | 'dark'): void
}
