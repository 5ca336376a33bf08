import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { APP_NAV_TREE } from '@/core/pages/navTree'
import { NAV_BLOCK_ICONS, navLeafIcon } from '@/shell/navigation/navIcons'
import {
  isDefaultNavLayout,
  SECONDARY_NAV_BLOCKS,
  secondaryNavLabel,
  useNavLayoutStore,
  type NavLayoutPrefs,
  type SecondaryNavBlockId,
} from '@/shell/navigation/navLayout'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { ListGroup } from '@/ui/page/ListGroup'
import { SettingsFrame } from '../SettingsFrame'
import { movePrimary, moveSegment, showSegment } from './arrangeNavLayout'
import { SortableRows } from './SortableRows'

const TITLE = '导航与标签'

/** From what stands at the moment of the change, not from what was last drawn. */
function change(next: (layout: NavLayoutPrefs) => NavLayoutPrefs): void {
  const { layout, setLayout } = useNavLayoutStore.getState()
  setLayout(next(layout)).catch(() => toast.error('保存失败，请稍后重试'))
}

/** The order of the places, and which of them are seen. It goes with the account. */
export function NavLayoutSettingsPage() {
  const { layout, refresh } = useNavLayoutStore()
  useEffect(() => void refresh(), [refresh])
  return (
    <SettingsFrame title={TITLE}>
      <ListGroup heading="底部标签" note="五个底部标签始终显示，按住左侧手柄拖动调整顺序。">
        <SortableRows
          rows={layout.primary.map((id) => {
            const Icon = NAV_BLOCK_ICONS[id]
            return {
              id,
              label: APP_NAV_TREE.find((block) => block.id === id)!.label,
              icon: <Icon size={22} aria-hidden="true" />,
            }
          })}
          onMove={(id, onto) => change((now) => movePrimary(now, id, onto))}
        />
      </ListGroup>
      {SECONDARY_NAV_BLOCKS.map(({ id, label }) => (
        <SegmentGroup key={id} block={id} label={label} layout={layout} />
      ))}
      <Reset layout={layout} />
    </SettingsFrame>
  )
}

interface SegmentGroupProps {
  block: SecondaryNavBlockId
  label: string
  layout: NavLayoutPrefs
}

function SegmentGroup({ block, label, layout }: SegmentGroupProps) {
  const { order, hidden } = layout.secondary[block]
  const isLast = order.length - hidden.length <= 1
  return (
    <ListGroup heading={`${label}二级标签`} note="拖动调整顺序，开关控制显隐，至少保留一个。">
      <SortableRows
        rows={order.map((id) => {
          const Icon = navLeafIcon(id)
          const isShown = !hidden.includes(id)
          const name = secondaryNavLabel(block, id)
          return {
            id,
            label: name,
            icon: <Icon size={22} aria-hidden="true" />,
            control: (
              <Switch
                aria-label={`显示${name}`}
                checked={isShown}
                disabled={isShown && isLast}
                onCheckedChange={(show) => change((now) => showSegment(now, block, id, show))}
              />
            ),
          }
        })}
        onMove={(id, onto) => change((now) => moveSegment(now, block, id, onto))}
      />
    </ListGroup>
  )
}

function Reset({ layout }: { layout: NavLayoutPrefs }) {
  const [isAsking, setIsAsking] = useState(false)
  const reset = () =>
    useNavLayoutStore
      .getState()
      .reset()
      .then(
        () => toast('已恢复默认导航'),
        () => toast.error('恢复失败，请稍后重试'),
      )
  return (
    <div className="grid gap-2 text-center">
      <Button variant="outline" disabled={isDefaultNavLayout(layout)} onClick={() => setIsAsking(true)}>
        恢复默认导航
      </Button>
      <p className="text-xs text-muted-foreground">也可以直接对管家说「把记忆放到第二个」来调整</p>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="恢复默认导航？"
        text="底部标签与二级标签的顺序、显隐都会回到默认设置。"
        confirm="恢复默认"
        onConfirm={() => void reset()}
      />
    </div>
  )
}
