import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { createFormSaver } from '@/services/createFormSaver'
import { GroupsApi, type GroupType, type NewGroup } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { GroupGoalPicker } from '../form/GroupGoalPicker'
import { GroupDescriptionField, GroupNameField } from '../form/GroupTextFields'

const createOnce = () =>
  createFormSaver<NewGroup, { id: string }>({
    create: GroupsApi.createGroup,
    update: async (id, { name, description = '', goalId = '' }) => {
      await GroupsApi.updateGroup(id, { name, description, goalId, refreshGoalSnapshot: true })
      return { id }
    },
  })

interface CreateGroupSheetProps {
  onClose: () => void
  onCreated: (groupId: string) => void
}

/** Creates a new group, with or without a goal. */
export function CreateGroupSheet({ onClose, onCreated }: CreateGroupSheetProps) {
  const [name, setName] = useState('')
  const [description, setDescription] = useState('')
  const [type, setType] = useState<GroupType>('goal')
  const [goalId, setGoalId] = useState('')
  const { isBusy, run } = useFormDraft('group', undefined, { name, description, type, goalId }, (kept) => {
    setName(kept.name)
    setDescription(kept.description)
    setType(kept.type)
    setGoalId(kept.goalId)
  })
  const [make] = useState(createOnce)
  const create = async () => {
    const missing = !name.trim() ? '请填写群名称' : type === 'goal' && !goalId && '请选择一个要一起努力的目标'
    if (missing) {
      toast.error(missing)
      return
    }
    let groupId = ''
    const hasWorked = await run(async () => {
      const group = await make({
        name: name.trim(),
        type,
        description: description.trim() || undefined,
        goalId: type === 'goal' ? goalId : undefined,
      })
      groupId = group.id
      toast.success('群组已创建')
    }, '创建失败，请稍后重试')
    if (!hasWorked) return
    onClose()
    onCreated(groupId)
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      hasCloseButton={false}
      className="max-h-[90dvh]"
      contentClassName="flex flex-col gap-4"
      onClose={onClose}
      title="新建群组"
      footer={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={onClose} className="flex-1">
            取消
          </Button>
          <Button busy={isBusy} onClick={() => void create()} className="flex-2">
            {isBusy ? '创建中...' : '创建群组'}
          </Button>
        </>
      }
    >
      <GroupNameField value={name} onChange={setName} />
      <GroupTypePicker value={type} onChange={setType} />
      {type === 'goal' && <GroupGoalPicker value={goalId} onChange={setGoalId} />}
      <GroupDescriptionField label="群简介（选填）" value={description} onChange={setDescription} />
      <p className="text-xs text-muted-foreground">
        创建后会自动生成邀请链接，把它发给想一起努力的家人或朋友即可加入。
      </p>
    </BottomSheet>
  )
}

const TYPES: readonly { type: GroupType; label: string; text: string }[] = [
  { type: 'goal', label: '目标群', text: '围绕一个长期目标一起推进' },
  { type: 'free', label: '通用群', text: '和家人朋友随便聊聊' },
]

const GroupTypePicker = ({ value, onChange }: { value: GroupType; onChange: (type: GroupType) => void }) => (
  <div className="grid gap-2">
    <p id="group-type-label" className="text-sm">
      群类型
    </p>
    <div role="radiogroup" aria-labelledby="group-type-label" className="grid grid-cols-2 gap-2">
      {TYPES.map(({ type, label, text }) => (
        <button
          key={type}
          type="button"
          role="radio"
          aria-checked={type === value}
          onClick={() => onChange(type)}
          className={cn(
            'ui-control rounded-control border p-3 text-left',
            type === value ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
          )}
        >
          <b className="block text-sm font-semibold">{label}</b>
          <span className="block text-xs text-muted-foreground">{text}</span>
        </button>
      ))}
    </div>
  </div>
)
