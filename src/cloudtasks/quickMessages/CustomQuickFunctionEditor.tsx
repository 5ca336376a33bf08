import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { UsersApi, type CustomFunction, type CustomFunctionInput } from '@/services/UsersApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { FIRST_ICON, QUICK_FUNCTION_ICONS } from './quickFunctionIcons'
import { QuickFunctionMark } from './QuickFunctionMark'

interface CustomQuickFunctionEditorProps {
  /** The quick message to edit. Null creates a new one. */
  edited: CustomFunction | null
  existing: readonly CustomFunction[]
  onEdit: (one: CustomFunction) => void
  onChanged: () => Promise<unknown>
  onClose: () => void
}

const MAX_NAME_LENGTH = 12
const MAX_PROMPT_LENGTH = 500

/** Creates, edits and deletes quick messages. */
export function CustomQuickFunctionEditor(props: CustomQuickFunctionEditorProps) {
  const { edited, existing, onEdit, onChanged, onClose } = props
  const [form, setForm] = useState({
    icon: edited?.icon ?? FIRST_ICON,
    name: edited?.name ?? '',
    prompt: edited?.prompt ?? '',
  })
  const { icon, name, prompt } = form
  const saving = useFormDraft('quick-message', edited?.id, form, setForm)
  const [toDelete, setToDelete] = useState<CustomFunction>()
  const [create] = useState(() =>
    createFormSaver<CustomFunctionInput, CustomFunction>({
      create: UsersApi.createCustomFunction,
      update: UsersApi.updateCustomFunction,
    }),
  )
  const [changesOf] = useState(() => changesToSend<CustomFunctionInput>(edited ?? {}))
  const deletion = useBusy()

  const save = async () => {
    const fields = { name: name.trim(), icon, prompt: prompt.trim() }
    if (!fields.name || !fields.prompt) {
      toast.error(fields.name ? '请输入提示词' : '请输入功能名称')
      return
    }
    const write = async () => {
      await (edited ? UsersApi.updateCustomFunction(edited.id, changesOf(fields)) : create(fields))
      toast.success(edited ? '自定义功能已更新' : '自定义功能已创建')
      await onChanged()
    }
    if (await saving.run(write, '保存失败，请重试')) onClose()
  }
  const remove = async ({ id: goneId }: CustomFunction) => {
    const isGone = await deletion.run(async () => {
      await UsersApi.deleteCustomFunction(goneId)
      toast.success('已删除')
      await onChanged()
    }, '删除失败，请重试')
    if (!isGone) return
    setToDelete(undefined)
    // The quick message in this form no longer exists.
    if (edited?.id === goneId) onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={saving.isBusy}
      onClose={onClose}
      isCentredWhenWide
      title={edited ? '编辑自定义功能' : '创建自定义功能'}
      subtitle="设置图标、名称与提示词；点击后提示词会填入输入框，由你确认发送"
      className="max-h-[90dvh]"
      contentClassName="grid content-start gap-4"
      footer={
        <>
          <Button variant="outline" className="flex-1" disabled={saving.isBusy} onClick={onClose}>
            取消
          </Button>
          <Button className="flex-1" busy={saving.isBusy} onClick={() => void save()}>
            {edited ? '保存修改' : '创建'}
          </Button>
        </>
      }
    >
      <Field label="选择图标" isGroup>
        <div role="group" aria-label="选择图标" className="grid grid-cols-8 gap-1">
          {Object.entries(QUICK_FUNCTION_ICONS).map(([key, { label, icon: Icon }]) => (
            <button
              key={key}
              type="button"
              title={label}
              aria-label={`选择图标：${label}`}
              aria-pressed={key === icon}
              onClick={() => setForm({ ...form, icon: key })}
              className={cn(
                'grid h-touch place-items-center rounded-inner border',
                key === icon
                  ? 'border-primary-line bg-primary-soft text-primary'
                  : 'border-transparent text-muted-foreground hover:bg-fill',
              )}
            >
              <Icon size={20} aria-hidden />
            </button>
          ))}
        </div>
      </Field>
      <Field label="功能名称">
        <Input
          maxLength={MAX_NAME_LENGTH}
          placeholder="例如：部署"
          value={name}
          onChange={({ target }) => setForm({ ...form, name: target.value })}
        />
      </Field>
      <div className="grid gap-2">
        <Field label="提示词">
          <Textarea
            rows={4}
            maxLength={MAX_PROMPT_LENGTH}
            placeholder="例如：把当前项目部署到测试环境，部署完成后告诉我访问地址"
            value={prompt}
            onChange={({ target }) => setForm({ ...form, prompt: target.value })}
          />
        </Field>
        <span className="justify-self-end text-2xs text-muted-foreground tabular-nums">
          {prompt.length}/{MAX_PROMPT_LENGTH}
        </span>
      </div>
      {existing.length > 0 && (
        <section aria-label="已有自定义功能" className="grid gap-1">
          <h3 className="text-xs text-muted-foreground">已有自定义功能</h3>
          {existing.map((one) => (
            <div key={one.id} className="flex items-center gap-2">
              <QuickFunctionMark icon={one.icon} />
              <span className="min-w-0 flex-1 truncate text-sm">{one.name}</span>
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`编辑自定义功能：${one.name}`}
                onClick={() => onEdit(one)}
              >
                <Pencil size={16} aria-hidden />
              </Button>
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`删除自定义功能：${one.name}`}
                onClick={() => setToDelete(one)}
              >
                <Trash2 size={16} aria-hidden />
              </Button>
            </div>
          ))}
        </section>
      )}
      <DeleteConfirmDialog
        open={toDelete !== undefined}
        onOpenChange={() => deletion.isBusy || setToDelete(undefined)}
        onConfirm={() => toDelete && void remove(toDelete)}
        isDeleting={deletion.isBusy}
        title="删除自定义功能"
        description={`确定删除「${toDelete?.name ?? ''}」吗？删除后任务功能栏中将不再显示。`}
      />
    </BottomSheet>
  )
}
