import { useState } from 'react'
import { SCHEDULE_SHEET_HREF } from '@/core/pages/actionHub'
import { Switch } from '@/ui/form/Switch'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import type { AccountSettings } from '../data/useAssistantSettings'
import { OptionPickerSheet } from '../form/OptionPickerSheet'
import { TimeChipButton } from '../form/TimeChipButton'
import { DAILY_REMINDER_CAP_OPTIONS, PROACTIVITY_LEVEL_OPTIONS } from './careOptions'

type Settings = Pick<AccountSettings, 'settings' | 'updateSetting'>

/** When and how often the assistant contacts the user, and which tasks it starts by itself. */
export function CareSegment({ settings, updateSetting }: Settings) {
  const isOn = settings.enableProactivePush !== false
  return (
    <>
      <ListGroup
        note={!isOn && '已关闭：不再发主动提醒，晨间简报与晚间复盘也会一并暂停。重新打开后，之前的节奏设置照常生效。'}
      >
        <ListRow
          title="主动关怀"
          description="在早上和晚上定时问候你，也会在目标停滞、临近到期时主动关心；简报与复盘的时刻和开关在「定时任务」里改"
          control={
            <Switch
              aria-label="主动关怀"
              checked={isOn}
              onCheckedChange={(on) => updateSetting('enableProactivePush', on)}
            />
          }
        />
      </ListGroup>
      {isOn && <RhythmGroup settings={settings} updateSetting={updateSetting} />}
      <ListGroup heading="自动执行" note="关闭后不再新建研究任务；已开始的任务在「云任务」里查看进度、成果或单独停止">
        <ListRow
          title="自动研究与云任务"
          description="为未来三天的调研、对比类待办查公开资料并生成研究稿，每天最多一次，消耗云任务积分。只提供待办标题与日期，不开放私有记录。"
          className={isOn ? undefined : 'text-muted-foreground'}
          control={
            <Switch
              aria-label="自动研究与云任务"
              checked={settings.remoteJobPermissions?.proactiveResearch === true}
              disabled={!isOn}
              onCheckedChange={(on) => updateSetting('remoteJobPermissions', { proactiveResearch: on })}
            />
          }
        />
      </ListGroup>
      <ListGroup>
        <ListRow
          title="系统定时任务"
          description="晨间简报、晚间复盘、自动整理日记、星图洞察：改时间和开关"
          href={SCHEDULE_SHEET_HREF}
        />
      </ListGroup>
    </>
  )
}

function RhythmGroup({ settings, updateSetting }: Settings) {
  const [isCapOpen, setIsCapOpen] = useState(false)
  const { proactivityLevel = 'balanced', maxProactivePerDay = 3, quietHoursStart, quietHoursEnd } = settings
  return (
    <ListGroup heading="提醒节奏" note="只调整待确认建议与事件提醒的数量，不改变晨间 / 晚间两次固定送达">
      <ListRow
        title="主动强度"
        description={PROACTIVITY_LEVEL_OPTIONS.find(({ value }) => value === proactivityLevel)?.hint}
      />
      <SegmentedControl
        ariaLabel="主动强度"
        options={PROACTIVITY_LEVEL_OPTIONS}
        value={proactivityLevel}
        onChange={(level) => updateSetting('proactivityLevel', level)}
        className="mx-4 mb-3"
      />
      <ListRow
        title="每日提醒上限"
        description="超出后当天只推重要提醒"
        control={
          <ChoiceChip
            isChosen={false}
            aria-pressed={undefined}
            aria-haspopup="dialog"
            aria-label={`每日提醒上限 每天 ${maxProactivePerDay} 条`}
            onClick={() => setIsCapOpen(true)}
          >
            每天 {maxProactivePerDay} 条
          </ChoiceChip>
        }
      />
      <ListRow
        title="免打扰时段"
        description="这段时间不推事件型提醒，问候照常"
        className="flex-wrap"
        control={
          <span className="flex items-center gap-2 text-sm text-muted-foreground [&>button]:text-foreground">
            <TimeChipButton
              value={quietHoursStart || '22:00'}
              onChange={(time) => updateSetting('quietHoursStart', time)}
              title="免打扰开始时间"
            />
            至
            <TimeChipButton
              value={quietHoursEnd || '06:00'}
              onChange={(time) => updateSetting('quietHoursEnd', time)}
              title="免打扰结束时间"
            />
          </span>
        }
      />
      <OptionPickerSheet
        open={isCapOpen}
        title="每日提醒上限"
        options={DAILY_REMINDER_CAP_OPTIONS}
        value={String(maxProactivePerDay)}
        onSelect={(cap) => updateSetting('maxProactivePerDay', Number(cap))}
        onClose={() => setIsCapOpen(false)}
      />
    </ListGroup>
  )
}
