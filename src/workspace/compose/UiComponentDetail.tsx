import { ChevronLeft, Plus } from 'lucide-react'
import { Suspense, useState } from 'react'
import type { CatalogUiComponent } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { LazyUiBlock } from '../blocks/UiBlockView'
import { propsOfVariant } from '../spec/composeSpec'

interface UiComponentDetailProps {
  component: CatalogUiComponent
  onBack: () => void
  onAdd: (variantId?: string) => void
}

/** Previews a component in each of its variants and adds it to the page. */
export function UiComponentDetail({ component, onBack, onAdd }: UiComponentDetailProps) {
  const { id, label, description, business, variants } = component
  const [variantId, setVariantId] = useState(variants[0]?.id)
  return (
    <div className="grid grid-cols-1 gap-4">
      <Button variant="ghost" size="sm" className="-ml-2 justify-self-start" onClick={onBack}>
        <ChevronLeft size={16} aria-hidden />
        全部组件
      </Button>
      <div>
        <h3 className="font-semibold">{label}</h3>
        <p className="text-sm text-muted-foreground">{description}</p>
      </div>
      {business ? (
        <p className="text-sm text-muted-foreground">
          这类卡片依赖管家当前会话的数据与授权，不能单独放进zu页面；需要时直接对管家说即可。
        </p>
      ) : (
        <>
          <div className="rounded-card border border-border bg-background p-card" inert>
            <Suspense>
              <LazyUiBlock key={variantId} component={id} props={propsOfVariant(component, variantId)} />
            </Suspense>
          </div>
          {variants.length > 0 && (
            <div role="group" aria-label="组件样式" className="flex flex-wrap gap-2">
              {variants.map((variant) => (
                <ChoiceChip
                  key={variant.id}
                  isChosen={variant.id === variantId}
                  onClick={() => setVariantId(variant.id)}
                >
                  {variant.label}
                </ChoiceChip>
              ))}
            </div>
          )}
          <Button onClick={() => onAdd(variantId)}>
            <Plus size={16} aria-hidden />
            加入本页
          </Button>
        </>
      )}
    </div>
  )
}
