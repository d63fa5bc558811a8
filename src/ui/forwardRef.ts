import { type ReactNode, type Ref, forwardRef as reactForwardRef, useRef } from 'react'

/** Builds a component that passes its caller's reference on to `render`. */
export function forwardRef<Element, Props>(render: (props: Props, ref: Ref<Element>) => ReactNode) {
  return reactForwardRef<Element, Props>((props, ref) => render(props as Props, ref))
}

/** As `forwardRef`, but without a caller's reference `render` gets one of the component's own. */
export function forwardRefOptional<Element, Props>(
  render: (props: Props, ref: Ref<Element>) => ReactNode,
) {
  return reactForwardRef<Element, Props>((props, ref) => {
    const ownRef = useRef<Element>(null)
    return render(props as Props, ref ?? ownRef)
  })
}
