import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { changesToSend } from '@/services/changedFields'
import type { GroupChanges, GroupRecord } from '@/services/GroupsApi'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { GroupGoalPicker } from '../form/GroupGoalPicker'
import { GroupDescriptionField, GroupNameField } from '../form/GroupTextFields'

interface GroupSettingsSheetProps {
  group: GroupRecord
  onSave: (changes: GroupChanges) => Promise<void>
  onDissolve: () => void
  onClose: () => void
}

/** The settings of a group, for its owner. The form doesn't change if the group is updated meanwhile. */
export function GroupSettingsSheet({ group, onSave, onDissolve, onClose }: GroupSettingsSheetProps) {
  const [before] = useState(() => ({
    name: group.name,
    description: group.description ?? '',
    goalId: group.goalId ?? '',
    inviteEnabled: group.inviteEnabled,
  }))
  const [changesOf] = useState(() => changesToSend<typeof before>(before))
  const [name, setName] = useState(before.name)
  const [description, setDescription] = useState(before.description)
  const [goalId, setGoalId] = useState(before.goalId)
  const [inviteEnabled, setInviteEnabled] = useState(before.inviteEnabled)
  const { isBusy, run } = useFormDraft('group', group.id, { name, description, goalId, inviteEnabled }, (kept) => {
    setName(kept.name)
    setDescription(kept.description)
    setGoalId(kept.goalId)
    setInviteEnabled(kept.inviteEnabled)
  })
  const switchId = useId()
  const save = async () => {
    if (!name.trim()) {
      toast.error('群名称不能为空')
      return
    }
    const form = { name: name.trim(), description: description.trim(), goalId, inviteEnabled }
    const hasWorked = await run(async () => {
      await onSave({ ...changesOf(form), refreshGoalSnapshot: true })
      toast.success('群设置已保存')
    }, '保存失败')
    if (hasWorked) onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      hasCloseButton={false}
      className="max-h-[90dvh]"
      contentClassName="flex flex-col gap-4"
      onClose={onClose}
      title="群设置"
      footer={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={onClose} className="flex-1">
            取消
          </Button>
          <Button busy={isBusy} onClick={() => void save()} className="flex-2">
            {isBusy ? '保存中...' : '保存'}
          </Button>
        </>
      }
    >
      <GroupNameField value={name} onChange={setName} />
      <GroupDescriptionField label="群简介" value={description} onChange={setDescription} />
      <div>
        <GroupGoalPicker value={goalId} onChange={setGoalId} noGoalLabel="不关联目标（通用群）" />
        <p className="pt-2 text-xs text-muted-foreground">群成员只能看到目标的共享快照，不能访问原目标。</p>
      </div>
      <div className="flex min-h-touch items-center justify-between gap-3">
        <div id={switchId}>
          <p className="text-sm">允许通过邀请链接加入</p>
          <p className="text-xs text-muted-foreground">关闭后新成员无法加入</p>
        </div>
        <Switch checked={inviteEnabled} onCheckedChange={setInviteEnabled} aria-labelledby={switchId} />
      </div>
      <Button variant="outline" className="text-destructive" onClick={onDissolve}>
        解散群组
      </Button>
    </BottomSheet>
  )
}
