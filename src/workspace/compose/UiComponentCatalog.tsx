import { useState } from 'react'
import type { CatalogUiComponent } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import { COMPONENT_TILE_CLASS } from './FunctionComponentList'
import { UiComponentDetail } from './UiComponentDetail'

const UI_CATEGORY_LABELS = {
  layout: '容器与排版',
  data: '数据展示',
  rich: '富内容',
  action: '交互',
  business: '仅管家回复可用',
}

interface UiComponentCatalogProps {
  components: readonly CatalogUiComponent[]
  onAdd: (componentId: string, variantId?: string) => void
}

/** UI components grouped by category. A chosen component's details replace the list. */
export function UiComponentCatalog({ components, onAdd }: UiComponentCatalogProps) {
  const [openId, setOpenId] = useState<string>()
  const opened = components.find(({ id }) => id === openId)
  if (opened)
    return (
      <UiComponentDetail
        component={opened}
        onBack={() => setOpenId(undefined)}
        onAdd={(variantId) => {
          onAdd(opened.id, variantId)
          setOpenId(undefined)
        }}
      />
    )
  return Object.entries(UI_CATEGORY_LABELS).map(([category, heading]) => {
    const own = components.filter((component) => component.category === category)
    if (!own.length) return null
    return (
      <section key={category}>
        <h3 className="px-1 pb-2 text-xs text-muted-foreground">{heading}</h3>
        <div className="grid grid-cols-2 gap-2">
          {own.map(({ id, label, business, variants }) => (
            <button key={id} type="button" onClick={() => setOpenId(id)} className={COMPONENT_TILE_CLASS}>
              <span className={cn('text-sm', business ? 'text-muted-foreground' : 'font-semibold')}>{label}</span>
              <span className="text-xs text-muted-foreground">
                {business ? '仅管家回复可用' : variants.length ? `${variants.length} 种样式` : '默认样式'}
              </span>
            </button>
          ))}
        </div>
      </section>
    )
  })
}
