import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { APP_NAV_TREE } from '@/core/pages/navTree'
import { NAV_BLOCK_ICONS, navLeafIcon } from '@/shell/navigation/navIcons'
import {
  DEFAULT_NAV_LAYOUT,
  isDefaultNavLayout,
  MAX_CUSTOM_PAGES,
  orderNavItems,
  refreshNavLayout,
  SECONDARY_NAV_BLOCKS,
  secondaryNavLabel,
  useNavLayoutStore,
  type ArrangeNav,
  type NavLayoutPrefs,
} from '@/shell/navigation/navLayout'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup } from '@/ui/page/ListGroup'
import { Skeleton } from '@/ui/page/Skeleton'
import { SettingsFrame } from '../SettingsFrame'
import { movePrimary, moveSegment, addMissingCustomPages, showSegment, type SegmentBlock } from './arrangeNavLayout'
import { SortableRows } from './SortableRows'
import { useCustomPages } from './useCustomPages'

const TITLE = '导航与标签'

const change = (arrange: ArrangeNav): void =>
  void useNavLayoutStore
    .getState()
    .change(arrange)
    .catch((failure: unknown) => toast.error(outcomeText(failure, '保存失败，请稍后重试')))

/** The order and visibility of the tabs. Stored with the account. */
export function NavLayoutSettingsPage() {
  const { layout, ready } = useNavLayoutStore()
  const [isAsking, setIsAsking] = useState(true)
  const load = () => refreshNavLayout().then(() => setIsAsking(false))
  useEffect(() => void load(), [])
  const retry = () => {
    setIsAsking(true)
    void load()
  }
  // Until the layout is loaded, none is shown: the default order would look like the user's own.
  if (!ready)
    return (
      <SettingsFrame title={TITLE}>
        {isAsking ? (
          <div role="status" aria-label="加载中...">
            <Skeleton className="h-72 rounded-card" />
          </div>
        ) : (
          <ContentUnavailable failed="导航设置加载失败" onRetry={retry} />
        )}
      </SettingsFrame>
    )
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
        <SegmentGroup
          key={id}
          block={id}
          label={label}
          segments={layout.secondary[id].order.map((segment) => ({
            id: segment,
            label: secondaryNavLabel(id, segment),
            Icon: navLeafIcon(segment),
          }))}
          note="拖动调整顺序，开关控制显隐，至少保留一个。"
          hidden={layout.secondary[id].hidden}
        />
      ))}
      <CustomPagesGroup layout={layout} />
      <Reset layout={layout} />
    </SettingsFrame>
  )
}

interface SegmentGroupProps {
  block: SegmentBlock
  label: string
  segments: readonly { id: string; label: string; Icon: BrandIcon }[]
  note: string
  hidden: readonly string[]
  /** Applied to the layout before each change, for example to add new workspace pages. */
  prepare?: ArrangeNav
}

function SegmentGroup({ block, label, segments, note, hidden, prepare = (layout) => layout }: SegmentGroupProps) {
  const isLast = segments.filter(({ id }) => !hidden.includes(id)).length <= 1
  return (
    <ListGroup heading={`${label}二级标签`} note={note}>
      <SortableRows
        rows={segments.map(({ id, label: name, Icon }, at) => {
          const isShown = !hidden.includes(id)
          return {
            id,
            label: name,
            icon: <Icon size={22} aria-hidden="true" />,
            control: (
              <Switch
                aria-label={`显示${name}`}
                checked={isShown}
                disabled={(isShown && isLast) || (block === 'custom' && at >= MAX_CUSTOM_PAGES)}
                onCheckedChange={(show) => change((now) => showSegment(prepare(now), block, id, show))}
              />
            ),
          }
        })}
        onMove={(id, onto) => change((now) => moveSegment(prepare(now), block, id, onto))}
      />
    </ListGroup>
  )
}

/** The pages of the user's own workspace, which are tabs as well. */
function CustomPagesGroup({ layout }: { layout: NavLayoutPrefs }) {
  const pages = useCustomPages()
  const { custom } = layout.secondary
  if (!pages.length) return null
  return (
    <SegmentGroup
      block="custom"
      label="zu"
      segments={orderNavItems(pages, custom).map((page) => ({ ...page, Icon: NAV_BLOCK_ICONS.custom }))}
      note="页面来自当前zu工作台，新增页面会自动出现；拖动排序、开关显隐，至少保留一个。"
      hidden={custom.hidden}
      prepare={(now) => addMissingCustomPages(now, pages)}
    />
  )
}

function Reset({ layout }: { layout: NavLayoutPrefs }) {
  const [isAsking, setIsAsking] = useState(false)
  const reset = () =>
    useNavLayoutStore
      .getState()
      .change(() => DEFAULT_NAV_LAYOUT)
      .then(
        () => toast('已恢复默认导航'),
        (failure: unknown) => toast.error(outcomeText(failure, '恢复失败，请稍后重试')),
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
