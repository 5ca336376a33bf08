/*
 * Shows the building blocks of pages in three exported groups: navigation, content, and empty,
 * failed or loading states. The navigation controls and the privacy switch work on local state,
 * while the handlers of rows, cards and the retry button do nothing. Each group returns a
 * fragment, so its samples become direct children of whatever element surrounds it, and that
 * element decides how they are laid out.
 */
import { CalendarDays, Ellipsis, Share2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { VelmorineDiary, VelmorineNotification, VelmorinePrivacy, VelmorineTheme } from '@/ui/icons/brandIcons'
import { Card, CardContent, CardHeader, CardTitle } from '@/ui/page/Card'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { LazyImage } from '@/ui/page/LazyImage'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { Spinner } from '@/ui/page/Spinner'
import { Sample } from './Sample'

/**
 * The `id` is what the state in `NavigationSamples` holds. `dots` refers to these ids too, so
 * renaming "drive" here means renaming it there, or its dot is lost.
 */
const SEGMENTS = [
  { id: 'notes', label: '随记' },
  { id: 'diary', label: '日记' },
  { id: 'drive', label: '网盘' },
  { id: 'finance', label: '记账' },
]

/**
 * Uses `value` where the segments use `id`, because the two controls take their entries in
 * different shapes.
 */
const DEGREES = [
  { value: 'few', label: '少而准' },
  { value: 'even', label: '均衡' },
  { value: 'more', label: '更主动' },
]

/** Header buttons, chips and tabs. */
export function NavigationSamples() {
  // Has to start with one of the ids in `SEGMENTS`. The type is inferred as `string`, so the
  // compiler wouldn't notice a misspelled one.
  const [segment, setSegment] = useState('diary')
  const [degree, setDegree] = useState('even')
  // Holds the label itself, which is also the key of the chip, so exactly one of the two is
  // chosen. The calendar icon depends on the name and not on the choice: it stays on the first
  // chip when the second is selected.
  const [day, setDay] = useState('今天')
  return (
    <>
      <Sample name="标题栏按钮" className="gap-1">
        <HeaderSearchButton />
        <HeaderSearchButton active ariaLabel="搜索中" />
        <HeaderIconButton ariaLabel="分享">
          <Share2 />
        </HeaderIconButton>
        <HeaderIconButton ariaLabel="更多" disabled>
          <Ellipsis />
        </HeaderIconButton>
        <HeaderIconButton ariaLabel="正在上传" busy>
          <Spinner />
        </HeaderIconButton>
      </Sample>
      <Sample name="选项">
        {['今天', '明天'].map((name) => (
          <ChoiceChip key={name} isChosen={name === day} onClick={() => setDay(name)}>
            {name === '今天' && <CalendarDays />}
            {name}
          </ChoiceChip>
        ))}
      </Sample>
      <Sample name="分段" className="block">
        <SegmentTabs
          items={SEGMENTS}
          activeId={segment}
          onChange={setSegment}
          ariaLabel="记忆分段"
          dots={{ drive: true }}
        />
        <SegmentedControl options={DEGREES} value={degree} onChange={setDegree} ariaLabel="主动强度" className="mt-2" />
      </Sample>
    </>
  )
}

/**
 * The row with the switch gets a `control` and no `onClick`, which leaves the switch as its one
 * action. In the progress card, the 64 of the bar and the "64%" in the text are written
 * separately, so they have to be changed together.
 */
export function ContentSamples() {
  const [isPrivate, setIsPrivate] = useState(true)
  return (
    <>
      <ListGroup heading="列表" note="说明写在一组的下面，一两行">
        <ListRow
          icon={<VelmorineTheme />}
          title="主题与排版"
          description="配色主题、字体大小与阅读模板"
          onClick={() => undefined}
        />
        <ListRow icon={<VelmorineNotification />} title="提醒设置" value="每天 3 条" onClick={() => undefined} />
        <ListRow
          icon={<VelmorinePrivacy />}
          title="隐私空间"
          control={<Switch checked={isPrivate} onCheckedChange={setIsPrivate} aria-label="隐私空间" />}
        />
      </ListGroup>
      <Card onClick={() => undefined}>
        <CardHeader>
          <CardTitle>跑步 100 公里</CardTitle>
          <span className="text-xs text-muted-foreground tabular-nums">64%</span>
        </CardHeader>
        <CardContent>
          <ProgressBar value={64} ariaLabel="跑步 100 公里" />
          <p className="mt-2.5 text-xs text-muted-foreground">还有 18 天 · 本周 3 次</p>
        </CardContent>
      </Card>
      <Card className="overflow-hidden p-0">
        <LazyImage src="/icon-512.png" alt="" className="h-24 w-full object-cover" />
        <p className="p-card font-serif">傍晚的江面起了雾，船灯一盏一盏亮起来。</p>
      </Card>
    </>
  )
}

/**
 * `EmptyState` takes its icon as a component, whereas `ListRow` above takes a finished element.
 * `md:col-span-2` on the skeleton works only if the element around this fragment is a grid, and
 * then spans two columns from the `md` breakpoint up.
 */
export const StateSamples = () => (
  <>
    <EmptyState
      icon={VelmorineDiary}
      title="还没有日记"
      hint="点右上角「+」新建日记，写下今天最想记住的一件事"
      action={<Button variant="secondary">新建日记</Button>}
    />
    <LoadFailed message="日记没有取到，可能是网络不太稳。已写的内容都在。" onRetry={() => undefined} />
    <div className="md:col-span-2">
      <ChatMessagesSkeleton />
    </div>
  </>
)
