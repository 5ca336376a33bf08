import { useId, useState } from 'react'
import { AiBadge } from '@/companion/AiBadge'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'
import { Switch } from '@/ui/form/Switch'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { UpdateSetting } from '../data/useAssistantSettings'
import { OptionPickerSheet, type SettingOption } from '../form/OptionPickerSheet'
import { TimeChipButton } from '../form/TimeChipButton'
import { DIARY_LAYOUT_OPTIONS, DIARY_STYLE_OPTIONS, EMPHASES } from './diaryOptions'

interface DiaryStyleOptionsProps {
  settings: AssistantSettings
  updateSetting: UpdateSetting
}

/** Whether, when and in which style the assistant writes the diary of the previous day. */
export function DiaryStyleOptions({ settings, updateSetting }: DiaryStyleOptionsProps) {
  const id = useId()
  const organizer = settings.name?.trim() || DEFAULT_ASSISTANT_NAME
  const isOn = settings.enableAutoDiary !== false
  return (
    <div className="grid gap-section">
      <ListGroup
        heading="自动整理日记"
        note={`每天到点后，${organizer}会结合前一天的随记、任务、打卡和冥想整理日记。整理出的日记会带「AI」标记，列表和详情一眼就能区分。`}
      >
        <ListRow
          title="自动整理"
          description="没有可整理记录时不会生成"
          control={
            <Switch
              aria-label="自动整理"
              checked={isOn}
              onCheckedChange={(on) => updateSetting('enableAutoDiary', on)}
            />
          }
        />
        {isOn && (
          <ListRow
            title="整理时间"
            description={`整理前一天的记录，完成即可通知（按 ${settings.timeZone ?? '设备时区'}）`}
            control={
              <TimeChipButton
                title="选择自动整理日记的时间"
                value={settings.autoDiaryTime || '03:00'}
                onChange={(time) => updateSetting('autoDiaryTime', time)}
              />
            }
          />
        )}
      </ListGroup>
      <ListGroup note="设置影响之后整理的日记，不会修改已有内容。">
        <OptionSelectRow
          label="文字风格"
          options={DIARY_STYLE_OPTIONS}
          value={settings.diaryStyle ?? 'natural'}
          onChange={(style) => updateSetting('diaryStyle', style)}
        />
        <OptionSelectRow
          label="排版"
          options={DIARY_LAYOUT_OPTIONS}
          value={settings.diaryLayout ?? 'sections'}
          onChange={(layout) => updateSetting('diaryLayout', layout)}
        />
        {EMPHASES.map(({ field, label, isOnByItself }) => (
          <ListRow
            key={field}
            title={
              <label htmlFor={`${id}-${field}`} className="block after:absolute after:inset-0">
                {label}
              </label>
            }
            control={
              <Checkbox
                id={`${id}-${field}`}
                checked={settings[field] ?? isOnByItself}
                onCheckedChange={(checked) => updateSetting(field, checked === true)}
              />
            }
          />
        ))}
        <LayoutSample {...settings} />
      </ListGroup>
      <p className="flex items-center gap-2 px-1 text-xs text-muted-foreground">
        <AiBadge />
        自动整理的日记在列表、详情和聊天卡片上统一显示主题色「AI」标记
      </p>
    </div>
  )
}

interface OptionSelectRowProps<Value extends string> {
  label: string
  options: readonly SettingOption<Value>[]
  value: Value
  onChange: (value: Value) => void
}

function OptionSelectRow<Value extends string>({ label, options, value, onChange }: OptionSelectRowProps<Value>) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <ListRow
        title={label}
        value={(options.find((option) => option.value === value) ?? options[0])?.label}
        onClick={() => setIsOpen(true)}
      />
      <OptionPickerSheet
        open={isOpen}
        title={`选择${label}`}
        options={options}
        value={value}
        onSelect={onChange}
        onClose={() => setIsOpen(false)}
      />
    </>
  )
}

const LayoutSample = ({ diaryLayout, diaryBold, diaryUnderline, diaryHighlight }: AssistantSettings) => (
  <div role="group" aria-label="排版预览" className="mx-4 mt-1 mb-4 rounded-inner bg-fill px-3.5 py-3 font-serif">
    {diaryLayout !== 'paragraphs' && (
      <p className="mb-1 font-semibold">
        {diaryLayout === 'timeline' ? '下午 · 留一点时间给自己' : '留一点时间给自己'}
      </p>
    )}
    <p>
      今天完成了一个小目标，也给自己留了片刻休息。
      <span
        className={cn(
          diaryBold !== false && 'font-semibold',
          diaryUnderline && 'underline underline-offset-4',
          diaryHighlight && 'bg-warning-soft',
        )}
      >
        慢慢来，也在向前。
      </span>
    </p>
  </div>
)
