import { createContext, type ReactNode, useContext, useEffect, useId, useMemo } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { create } from 'zustand'

interface OpenSheet {
  /** A sheet doesn't hide the areas that it stands in itself. */
  areas: string[]
}

const useOpenSheets = create<{ sheets: OpenSheet[] }>(() => ({ sheets: [] }))

const Areas = createContext<string[]>([])

/** Screen readers pass over it while a sheet lies over it. */
export function BehindSheets({
  style,
  children,
}: {
  style?: StyleProp<ViewStyle>
  children: ReactNode
}) {
  const id = useId()
  const around = useContext(Areas)
  const areas = useMemo(() => [...around, id], [around, id])
  const isBehind = useOpenSheets(({ sheets }) => sheets.some((it) => !it.areas.includes(id)))
  return (
    <Areas value={areas}>
      <View style={style} aria-hidden={isBehind}>
        {children}
      </View>
    </Areas>
  )
}

/** For the sheet, and for what covers the screen as one does. */
export function useHiddenBehind(isActive: boolean): void {
  const areas = useContext(Areas)
  useEffect(() => {
    if (!isActive) {
      return
    }
    const sheet = { areas }
    useOpenSheets.setState(({ sheets }) => ({ sheets: [...sheets, sheet] }))
    return () =>
      useOpenSheets.setState(({ sheets }) => ({ sheets: sheets.filter((it) => it !== sheet) }))
  }, [isActive, areas])
}
