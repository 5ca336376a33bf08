import { useEffect, useState } from 'react'
import { GenUiSpecView } from '@/chat/cards/genui/block/GenUiSpecView'
import { singleComponentSpec } from '@/chat/cards/genui/block/singleComponentSpec'
import { isCatalogComponent } from '@/chat/cards/genui/catalog/ChatUiCatalog'

interface UiBlockProps {
  component?: string
  props?: Record<string, unknown>
}

/** Draws one component from the catalogue that the assistant also uses in its answers. */
export function UiBlock({ component, props = {} }: UiBlockProps) {
  const [box, setBox] = useState<HTMLElement | null>(null)
  const [hasFailed, setHasFailed] = useState(false)
  const isKnown = !!component && isCatalogComponent(component)
  useEffect(() => {
    if (!box) return
    // The rendering library catches errors of a component and leaves the box empty, so an empty box means a failure.
    const look = () => setHasFailed(!box.firstElementChild?.hasChildNodes())
    look()
    const changes = new MutationObserver(look)
    changes.observe(box, { childList: true, subtree: true })
    return () => changes.disconnect()
  }, [box])
  if (!isKnown) return <Hint>这个 UI 组件暂不可用，可以删掉后重新添加。</Hint>
  return (
    <>
      <div ref={setBox}>
        <GenUiSpecView spec={singleComponentSpec(component, props)} />
      </div>
      {hasFailed && <Hint>这个 UI 组件渲染失败，可以删掉后重试。</Hint>}
    </>
  )
}

const Hint = ({ children }: { children: string }) => (
  <p className="rounded-card border border-border px-4 py-3 text-sm text-muted-foreground">{children}</p>
)
