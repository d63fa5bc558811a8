import type { ReactNode } from 'react'
import { DisplayTheme } from '#/foundations/screenEnums'
import { globalState } from '#/store/state/globalState'
import { ThemeContext, type ThemeType } from '#/ui/theming'
import { useColorScheme } from '#/ui/useColorScheme'

export function ThemeProvider({ children }: { children: ReactNode }) {
  const chosenTheme = globalState((state) => state.client.theme)
  const clientStateLoaded = globalState((state) => state.clientStateLoaded)
  const systemScheme = useColorScheme()
  const theme = resolveDisplayTheme({ chosenTheme, systemScheme, clientStateLoaded })
  return <ThemeContext.Provider value={theme}>{children}</ThemeContext.Provider>
}

export function resolveDisplayTheme({
  chosenTheme,
  systemScheme,
  clientStateLoaded,
}: {
  chosenTheme: DisplayTheme
  systemScheme: string | null | undefined
  clientStateLoaded: boolean
}): ThemeType {
  // Signed-out screens, and all others until the saved settings are there, are dark.
  if (!clientStateLoaded) {
    return DisplayTheme.Dark
  }
  if (chosenTheme === DisplayTheme.Dark || chosenTheme === DisplayTheme.Default) {
    return chosenTheme
  }
  // A stored value that no theme exists for is treated as "follow the system".
  return systemScheme === 'dark' ? DisplayTheme.Dark : DisplayTheme.Default
}
