/*
 * Shows menus, a popover, a rename sheet, a select, sliders, avatars, count badges and a sortable
 * list. The main component holds the values of the controls and passes them down, and each change
 * comes back through a callback that stores it. The sortable list keeps its order in a component
 * of its own, so a move there doesn't render the menus again.
 */
import { Copy, Ellipsis, GripVertical, Pencil, Plus, Trash2, UsersRound } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { moveOnto, SortableList, useSortableItem } from '@/ui/lists/SortableList'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/menus/Popover'
import { Select } from '@/ui/menus/Select'
import { Avatar } from '@/ui/page/Avatar'
import { CountBadge } from '@/ui/page/CountBadge'
import { Slider } from '@/ui/pickers/Slider'
import { ActionMenuSheet } from '@/ui/sheets/ActionMenuSheet'
import { NameSheet } from '@/ui/sheets/NameSheet'
import { Sample } from './Sample'

/**
 * Handler for the menu entries: choosing one has no effect beyond what the menu itself does.
 */
const nothing = () => undefined

/** Menus, selects, sliders, avatars and a sortable list. */
export function MenuSamples() {
  // Makes a full round: the button shows it, `NameSheet` starts from it, and `onSubmit` replaces
  // it.
  const [name, setName] = useState('六月')
  const [isNaming, setNaming] = useState(false)
  // The explicit union limits the state to the two option values. Inferred from 'calm' alone, it
  // would be any string.
  const [mood, setMood] = useState<'calm' | 'glad'>('calm')
  // Goes into the slider as a plain number but comes back as an array, from which the handler
  // takes the first entry, or 0 if there is none.
  const [volume, setVolume] = useState(40)
  // Typed as a pair because inference would give `number[]`. The handler builds a new pair, with 0
  // and 100 in place of a missing start or end.
  const [range, setRange] = useState<[number, number]>([20, 70])
  return (
    <>
      <Sample name="菜单">
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button variant="ghost" size="icon" aria-label="更多操作">
              <Ellipsis />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuItem onSelect={nothing}>
              <Copy />
              复制
            </DropdownMenuItem>
            <DropdownMenuItem onSelect={nothing} disabled>
              <Pencil />
              改名
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onSelect={nothing}>
              <Trash2 />
              删除
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <ActionMenuSheet
          sheetTitle="新建 / 加入群组"
          items={[
            { id: 'new', icon: <Plus />, label: '新建群组', description: '和几个人一起', onSelect: nothing },
            { id: 'join', icon: <UsersRound />, label: '加入群组', onSelect: nothing },
          ]}
          renderTrigger={(open) => (
            <Button variant="secondary" onClick={open}>
              动作菜单
            </Button>
          )}
        />
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="secondary">小面板</Button>
          </PopoverTrigger>
          <PopoverContent>离按钮最近的一句话。</PopoverContent>
        </Popover>
        <Button variant="secondary" onClick={() => setNaming(true)}>
          改名：{name}
        </Button>
        <NameSheet
          open={isNaming}
          onClose={() => setNaming(false)}
          title="重命名文件夹"
          label="名称"
          initialName={name}
          onSubmit={async (next) => setName(next)}
        />
      </Sample>
      <Sample name="选一个，推一推">
        <Select
          aria-label="心情"
          value={mood}
          onChange={setMood}
          options={[
            { value: 'calm', label: '平静' },
            { value: 'glad', label: '高兴' },
          ]}
        />
        <Slider labels={['音量']} value={volume} onChange={([value = 0]) => setVolume(value)} />
        <Slider labels={['开始', '结束']} value={range} onChange={([from = 0, to = 100]) => setRange([from, to])} />
      </Sample>
      <Sample name="人与数字">
        <Avatar name="林晚" size="lg" />
        <Avatar name="我们一家" />
        <Avatar name="" fallback="群" size="sm" shape="square" />
        <CountBadge count={3} />
        <CountBadge count={120} />
      </Sample>
      <SortableSample />
    </>
  )
}

function SortableSample() {
  // The names are also the ids and the React keys, so they have to be unique. The order changes
  // only when `onMove` stores the result of `moveOnto`.
  const [items, setItems] = useState(['海边', '书店', '厨房'])
  return (
    <Sample name="排一排" className="grid">
      <SortableList ids={items} onMove={(id, onto) => setItems(moveOnto(items, id, onto))}>
        {items.map((item) => (
          <SortableRow key={item} name={item} />
        ))}
      </SortableList>
    </Sample>
  )
}

/**
 * `name` has to be one of the `ids` of the surrounding list, since it is what identifies this row
 * to `useSortableItem`.
 */
function SortableRow({ name }: { name: string }) {
  // `item` belongs on the row and `handle` on the grip button alone. Attributes written after a
  // spread win over those inside it, so the `aria-label` here replaces one that `handle` may
  // contain.
  const { item, handle } = useSortableItem(name)
  return (
    <div {...item} className="flex min-h-row items-center gap-2 rounded-control bg-fill px-3">
      <button type="button" {...handle} aria-label={`拖动排序${name}`} className="touch-manipulation">
        <GripVertical size={16} aria-hidden />
      </button>
      {name}
    </div>
  )
}
