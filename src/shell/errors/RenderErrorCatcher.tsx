import { Component, type ErrorInfo, type ReactNode } from 'react'

export interface ErrorViewProps {
  error: Error
  /** Renders the failed part again. */
  reset: () => void
}

interface RenderErrorCatcherProps {
  fallback: (failure: ErrorViewProps) => ReactNode
  onCatch?: (error: Error, componentStack: string) => void
  children: ReactNode
}

/**
 * React can only catch render errors in a class component. The error boundaries in this folder use this class and
 * choose what to show.
 */
export class RenderErrorCatcher extends Component<RenderErrorCatcherProps, { error: Error | null }> {
  static getDerivedStateFromError = (thrown: unknown) => ({
    error: thrown instanceof Error ? thrown : new Error(typeof thrown === 'string' ? thrown : ''),
  })

  override state: { error: Error | null } = { error: null }

  override componentDidCatch(_thrown: unknown, info: ErrorInfo) {
    if (this.state.error) this.props.onCatch?.(this.state.error, info.componentStack ?? '')
  }

  reset = () => this.setState({ error: null })

  override render() {
    const { error } = this.state
    return error ? this.props.fallback({ error, reset: this.reset }) : this.props.children
  }
}
