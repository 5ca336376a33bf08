import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { AccountSettings } from '../data/useAssistantSettings'
import { DiarySettingsSheet } from '../diary/DiarySettingsSheet'
import { DiaryStyleOptions } from '../diary/DiaryStyleOptions'
import { SettingsSheet } from '../form/SettingsSheet'
import { TimeChipButton } from '../form/TimeChipButton'
import { SYSTEM_TASKS, type SystemTask } from './systemTasks'

type Settings = Pick<AccountSettings, 'settings' | 'updateSetting'>

/** The tasks that the assistant performs at fixed times, each with its time and a switch. */
export function SystemScheduleTasksSection({ settings, updateSetting }: Settings) {
  const isProactive = settings.enableProactivePush !== false
  const [open, setOpen] = useState<SystemTask['id']>()
  const timeOf = (task: SystemTask) => settings[task.timeField] || task.usualTime
  const closeOr = (id: SystemTask['id']) => (isOpen: boolean) => setOpen(isOpen ? id : undefined)
  return (
    <ListGroup
      heading={
        <span className="flex justify-between">
          系统任务<span>按你的时区自动执行</span>
        </span>
      }
    >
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
            <MoreOfTask id={task.id} settings={settings} updateSetting={updateSetting} />
          </ListGroup>
        </SettingsSheet>
      ))}
      <DiarySettingsSheet open={open === 'diary'} onOpenChange={closeOr('diary')}>
        <DiaryStyleOptions settings={settings} updateSetting={updateSetting} />
      </DiarySettingsSheet>
    </ListGroup>
  )
}

function MoreOfTask({ id, settings, updateSetting }: Settings & { id: SystemTask['id'] }) {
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
            onCheckedChange={(diaries) => updateSetting('remoteJobPermissions', { privacy: { diaries } })}
          />
        }
      />
    )
  return null
}
