import { JSONUIProvider, Renderer } from '@json-render/react'
import { useMemo } from 'react'
import type { UiBlockSpec } from '@/chat/engine/types'
import { chatUiRegistry } from '../chatUiRegistry'
import { toDrawableSpec } from './toDrawableSpec'

interface GenUiSpecViewProps {
  spec: UiBlockSpec
  /** More of it is on its way. */
  loading?: boolean
}

/** Draws what a spec describes, with the components that the chat has. */
export function GenUiSpecView({ spec, loading }: GenUiSpecViewProps) {
  const drawable = useMemo(() => toDrawableSpec(spec), [spec])
  if (!drawable) return null
  return (
    <JSONUIProvider registry={chatUiRegistry}>
      <div className="w-full min-w-0 wrap-anywhere empty:hidden">
        <Renderer spec={drawable} registry={chatUiRegistry} loading={loading} />
      </div>
    </JSONUIProvider>
  )
}
