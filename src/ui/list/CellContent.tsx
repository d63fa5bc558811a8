import { type ReactNode, useRef } from 'react'
import { TouchArea } from '#/ui/list/TouchArea'

interface CellContentProps {
  /** Of what the cell shows now. */
  id: string
  /** Of what was touched in the list; empty again once that is scrolled. */
  touched: Set<string>
  children: ReactNode
}

/**
 * A list gives the cell of a row that has left to another one. A touch belongs to what it began on: where there
 * was one, the content is made anew, and the rest of that touch reaches nothing.
 */
export function CellContent({ id, touched, children }: CellContentProps) {
  const latest = useRef({ id, copy: 0 })
  if (latest.current.id !== id) {
    const { id: lastId, copy } = latest.current
    latest.current = { id, copy: touched.delete(lastId) ? copy + 1 : copy }
  }
  return (
    <TouchArea
      key={latest.current.copy}
      onTouch={() => touched.add(id)}
      onEnd={() => touched.delete(id)}
    >
      {children}
    </TouchArea>
  )
}
