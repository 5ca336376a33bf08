import { useEffect, type CSSProperties, type ReactNode } from 'react'
import { RenderErrorCatcher, type ErrorViewProps } from './RenderErrorCatcher'

/** The outermost error boundary, also around the providers. */
export const GlobalErrorBoundary = ({ children }: { children: ReactNode }) => (
  <RenderErrorCatcher fallback={(failure) => <GlobalError {...failure} />}>{children}</RenderErrorCatcher>
)

/**
 * The page after an error of the whole app. Theme, style sheets and services may all be missing, so the page has its
 * own inline colours, which follow the device's colour scheme, and covers the whole window.
 */
export function GlobalError({ error, reset }: ErrorViewProps) {
  useEffect(() => {
    // oxlint-disable-next-line no-console -- the app's logger may be what broke
    console.error('[GlobalError] 根级渲染异常', error)
  }, [error])

  return (
    <div role="alert" lang="zh-CN" className="global-error" style={PAGE}>
      <style>{COLOURS}</style>
      <p style={{ margin: 0, fontSize: 16, fontWeight: 500 }}>应用出了点问题</p>
      <p style={MESSAGE}>{error.message || '未知错误'}</p>
      <button type="button" onClick={reset} style={BUTTON}>
        重试
      </button>
    </div>
  )
}

const COLOURS = `
  .global-error { background: #f7f7f8; color: #171717 }
  @media (prefers-color-scheme: dark) { .global-error { background: #0a0a0a; color: #e5e5e5 } }
`

const PAGE: CSSProperties = {
  position: 'fixed',
  top: 0,
  right: 0,
  bottom: 0,
  left: 0,
  zIndex: 2147483647,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 16,
  padding: '0 32px',
  textAlign: 'center',
  fontFamily: '"SF Pro Text", "PingFang SC", system-ui, -apple-system, "Segoe UI", Roboto, sans-serif',
}

const MESSAGE: CSSProperties = {
  margin: 0,
  maxWidth: 320,
  fontSize: 13,
  lineHeight: 1.6,
  wordBreak: 'break-word',
  opacity: 0.6,
}

const BUTTON: CSSProperties = {
  height: 40,
  padding: '0 24px',
  border: 0,
  borderRadius: 20,
  background: '#0fdc78',
  color: '#004d26',
  font: 'inherit',
  fontSize: 14,
  fontWeight: 500,
  cursor: 'pointer',
}
