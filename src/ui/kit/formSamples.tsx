/*
 * Renders form controls in their variants and states as three independent groups: buttons, inputs
 * and choices. The exported component only stacks the groups; the inputs and the choices each hold
 * their own state, so a change in one group doesn't reach the other. Controlled fields read a
 * value from that state and pass changes back through its setter, while the plain inputs start
 * from a `defaultValue` and keep their own text.
 */
import { Ellipsis, Search, Share2 } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { NumberField } from '@/ui/form/NumberField'
import { Switch } from '@/ui/form/Switch'
import { TagChip } from '@/ui/form/TagChip'
import { Textarea } from '@/ui/form/Textarea'
import { SearchField } from '@/ui/page/SearchField'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import { Sample } from './Sample'

/** Buttons, text fields and toggles. */
export const FormSamples = () => (
  <>
    <Buttons />
    <Fields />
    <Choices />
  </>
)

/**
 * Pairs of an icon component and its accessible name, which is also the React key and so has to be
 * unique. `as const` keeps each pair a tuple: without it, `Icon` would have the type "component or
 * string" after destructuring, and `<Icon />` wouldn't compile.
 */
const ICONS = [
  [Search, '搜索'],
  [Share2, '分享'],
  [Ellipsis, '更多'],
] as const

/**
 * A button that holds nothing but an icon needs an `aria-label`, since it has no text for screen
 * readers to announce.
 */
const Buttons = () => (
  <Sample name="按钮">
    <Row>
      <Button>开始记录</Button>
      <Button variant="secondary">查看全部</Button>
      <Button variant="destructive">删除</Button>
    </Row>
    <Row>
      <Button variant="outline">取消</Button>
      <Button variant="link">重新规划</Button>
      <Button busy>登录中...</Button>
    </Row>
    <Row>
      <Button size="sm">确认</Button>
      <Button size="sm" variant="secondary">
        换一批
      </Button>
      {ICONS.map(([Icon, name]) => (
        <Button key={name} size="icon-sm" variant="ghost" aria-label={name}>
          <Icon size={20} />
        </Button>
      ))}
    </Row>
    <Row>
      <Button size="xs" variant="secondary">
        展开
      </Button>
      <Button size="icon" variant="outline" aria-label="搜索">
        <Search size={20} />
      </Button>
      <Button variant="ghost">跳过</Button>
      <Button size="lg" disabled>
        下一步
      </Button>
    </Row>
  </Sample>
)

const Row = ({ children }: { children: ReactNode }) => (
  <div className="flex w-full flex-wrap items-center gap-2.5">{children}</div>
)

function Fields() {
  // Prefix for the ids that tie labels and the error text to their inputs. It differs for each
  // mounted instance, so the suffixes have to be unique only within this component.
  const id = useId()
  const [time, setTime] = useState('08:30')
  const [date, setDate] = useState('')
  // Kept as text because the setter is passed directly as `onChange`. Text can also hold a
  // half-typed number such as "7.", which a number would lose.
  const [weight, setWeight] = useState('7.05')
  const [words, setWords] = useState('江边')
  return (
    <Sample name="输入" className="grid grid-cols-2 items-start gap-3">
      <div className="grid gap-2">
        <Label htmlFor={`${id}name`}>主题名称</Label>
        <Input id={`${id}name`} defaultValue="晚潮" />
      </div>
      <div className="grid gap-2">
        <Label htmlFor={`${id}code`}>验证码</Label>
        <Input id={`${id}code`} defaultValue="3921" aria-invalid aria-describedby={`${id}error`} />
        <p id={`${id}error`} className="text-xs text-destructive">
          请输入6位验证码
        </p>
      </div>
      <Input aria-label="管家名字" placeholder="输入管家名字" />
      <Input aria-label="账号" defaultValue="不可修改" disabled />
      <NumberField aria-label="体重" value={weight} onChange={setWeight} />
      <TimePickerField value={time} onChange={setTime} title="提醒时间" />
      <DatePickerField value={date} onChange={setDate} allowClear />
      <SearchField
        aria-label="搜索"
        placeholder="搜索"
        value={words}
        onChange={setWords}
        onClear={() => setWords('')}
      />
      <Textarea aria-label="想记的事" placeholder="写下今天最想记住的一件事" />
    </Sample>
  )
}

function Choices() {
  // Shared by two switches, the second of which shows the opposite: toggling either one flips
  // both.
  const [isOn, setIsOn] = useState(true)
  // Shared by two checkboxes in the same way. Comparing with `true` reduces whatever the checkbox
  // reports to a boolean, so a mixed state counts as unchecked.
  const [isDone, setIsDone] = useState(true)
  return (
    <Sample name="选择">
      <Switch checked={isOn} onCheckedChange={setIsOn} aria-label="提醒" />
      <Switch checked={!isOn} onCheckedChange={() => setIsOn(!isOn)} aria-label="静音" />
      <Switch checked onCheckedChange={() => undefined} disabled aria-label="始终开启" />
      <Checkbox checked={isDone} onCheckedChange={(checked) => setIsDone(checked === true)} aria-label="给绿萝换水" />
      <Checkbox checked={!isDone} onCheckedChange={(checked) => setIsDone(checked !== true)} aria-label="沿江散步" />
      <Checkbox checked="indeterminate" aria-label="全部" />
      <TagChip name="周末" size="xs" />
      <TagChip name="散步" />
      <TagChip name="读书" size="md" />
    </Sample>
  )
}
