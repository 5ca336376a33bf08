import { JSONUIProvider, Renderer } from '@json-render/react'
import { useMemo } from 'react'
import type { UiBlockSpec } from '@/chat/engine/types'
import { chatUiRegistry } from '../chatUiRegistry'
import { toDrawableSpec } from './toDrawableSpec'

interface GenUiSpecViewProps {
  spec: UiBlockSpec
  /** The spec is still streaming. */
  loading?: boolean
}

/** Renders a generated interface from its spec, with the components of the catalogue. */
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
