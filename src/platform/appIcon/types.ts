/** The app's icon in the launcher, by the names that the build gave its icons. */
export interface DynamicAppIcon {
  /** Takes effect when the person leaves the app. Rejects where there is no launcher. */
  setAppIcon(name: string): Promise<void>
  /** Null for the icon that the app was installed with. */
  getAppIcon(): string | null
}
