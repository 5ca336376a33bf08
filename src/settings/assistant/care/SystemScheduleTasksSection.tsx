import { useState } from 'react'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { UpdateSetting } from '../data/useAssistantSettings'
import { DiarySettingsSheet } from '../diary/DiarySettingsSheet'
import { SettingsSheet } from '../form/SettingsSheet'
import { TimeChipButton } from '../form/TimeChipButton'
import { SYSTEM_TASKS, type SystemTask } from './systemTasks'

interface SystemScheduleTasksSectionProps {
  settings: AssistantSettings
  /** Whether the account's own settings have ever been read. */
  isKnown: boolean
  updateSetting: UpdateSetting
  isProactive: boolean
}

/** What the assistant does for the user at fixed times: when, and whether at all. */
export function SystemScheduleTasksSection(props: SystemScheduleTasksSectionProps) {
  const { settings, isKnown, updateSetting, isProactive } = props
  const [open, setOpen] = useState<SystemTask['id']>()
  const timeOf = (task: SystemTask) => settings[task.timeField] || task.usualTime
  const closeOr = (id: SystemTask['id']) => (isOpen: boolean) => setOpen(isOpen ? id : undefined)
  return (
    <ListGroup heading="系统任务" note="按你的时区自动执行">
      {SYSTEM_TASKS.map((task) => {
        const isPaused = task.needsProactive && !isProactive
        const value = settings[task.switchField]
        return (
          <ListRow
            key={task.id}
            title={task.title}
            description={`${task.rhythm} ${timeOf(task)} · ${task.about}`}
            className={isPaused ? 'text-muted-foreground' : undefined}
            control={
              <>
                <Button
                  variant="secondary"
                  size="sm"
                  aria-haspopup="dialog"
                  aria-label={`设置${task.title}`}
                  className="font-normal"
                  onClick={() => setOpen(task.id)}
                >
                  设置
                </Button>
                <Switch
                  aria-label={task.title}
                  checked={task.isOnByItself ? value !== false : value === true}
                  disabled={isPaused}
                  onCheckedChange={(on) => updateSetting(task.switchField, on)}
                />
              </>
            }
          />
        )
      })}
      {SYSTEM_TASKS.filter((task) => task.id !== 'diary').map((task) => (
        <SettingsSheet
          key={task.id}
          open={open === task.id}
          onOpenChange={closeOr(task.id)}
          title={task.title}
          description={task.explanation}
        >
          <ListGroup>
            <ListRow
              title="送达时间"
              description={task.id === 'star' ? '每周一按你的时区执行' : '按你的时区每天执行'}
              control={
                <TimeChipButton
                  title={`${task.title}时间`}
                  value={timeOf(task)}
                  onChange={(time) => updateSetting(task.timeField, time)}
                />
              }
            />
            <MoreOfTask id={task.id} settings={settings} isKnown={isKnown} updateSetting={updateSetting} />
          </ListGroup>
        </SettingsSheet>
      ))}
      <DiarySettingsSheet
        open={open === 'diary'}
        onOpenChange={closeOr('diary')}
        settings={settings}
        updateSetting={updateSetting}
      />
    </ListGroup>
  )
}

function MoreOfTask(props: Omit<SystemScheduleTasksSectionProps, 'isProactive'> & { id: SystemTask['id'] }) {
  const { id, settings, isKnown, updateSetting } = props
  if (id === 'morning')
    return (
      <ListRow
        title="每日精选"
        description="随简报附一本书或一个 App，外加两条资讯"
        control={
          <Switch
            aria-label="每日精选"
            checked={settings.enableDailyDigest === true}
            onCheckedChange={(on) => updateSetting('enableDailyDigest', on)}
          />
        }
      />
    )
  if (id === 'star')
    return (
      <ListRow
        title="读取日记"
        description="关闭后星图洞察拿不到日记、不会生成；其它云任务同样不再读取日记"
        control={
          <Switch
            aria-label="星图洞察读取日记"
            checked={settings.remoteJobPermissions?.privacy?.diaries !== false}
            disabled={!isKnown}
            onCheckedChange={(diaries) => updateSetting('remoteJobPermissions', { privacy: { diaries } })}
          />
        }
      />
    )
  return null
}
