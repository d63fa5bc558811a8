import { Component, type ErrorInfo, type ReactNode } from 'react'
import { captureException } from '#/platform/crashReporter'

interface CrashBoundaryProps {
  children: ReactNode
  fallback: ReactNode
}

/** An error while drawing would take the whole app down, and no other listener hears of it. */
export class CrashBoundary extends Component<CrashBoundaryProps> {
  override state = { hasCrashed: false }

  static getDerivedStateFromError = () => ({ hasCrashed: true })

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    captureException(error, { componentStack })
  }

  override render() {
    return this.state.hasCrashed ? this.props.fallback : this.props.children
  }
}
