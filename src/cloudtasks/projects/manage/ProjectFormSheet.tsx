import { useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { messageOf } from '@/core/text/messageOf'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { ProjectsApi, type NewProject, type Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { isValidProjectName, PROJECT_NAME_MAX_LENGTH } from '../projectTexts'

interface ProjectFormSheetProps {
  open: boolean
  onClose: () => void
  /** The project to edit. Without one, a new project is created. */
  project?: Project
  /** Called after the sheet has closed. */
  onSaved?: (project: Project) => void
}

const MAX_DESCRIPTION_LENGTH = 200

/** Creates a project, or edits its name and description. */
export const ProjectFormSheet = ({ open, ...props }: ProjectFormSheetProps) => open && <OpenForm {...props} />

function OpenForm({ onClose, project, onSaved }: Omit<ProjectFormSheetProps, 'open'>) {
  const [name, setName] = useState(project?.name ?? '')
  const [description, setDescription] = useState(project?.description ?? '')
  const [changesOf] = useState(() => changesToSend({ name, description }))
  const { isBusy, run } = useFormDraft('project', project?.id, { name, description }, (kept) => {
    setName(kept.name)
    setDescription(kept.description)
  })
  const [error, setError] = useState('')
  const [create] = useState(() => createFormSaver<NewProject, Project>(ProjectsApi))
  // Counts an emoji as one character, as users do.
  const count = Array.from(name.trim()).length
  const isValid = isValidProjectName(name)
  const save = async () => {
    setError('')
    const fields = { name: name.trim(), description: description.trim() }
    let saved: Project | undefined
    const isSaved = await run(async () => {
      try {
        saved = project ? await ProjectsApi.update(project.id, changesOf(fields)) : await create({ name: fields.name })
      } catch (failure) {
        setError(messageOf(failure, '保存失败，请稍后重试'))
        throw failure
      }
    })
    if (!isSaved || !saved) return
    onClose()
    onSaved?.(saved)
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title={project ? '编辑项目' : '新建项目'}
      subtitle="项目用来归组项目任务，同一个项目共用一个云电脑环境"
      footer={
        <>
          <Button variant="outline" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button disabled={!isValid} busy={isBusy} onClick={() => void save()}>
            {isBusy ? '保存中' : project ? '保存' : '创建'}
          </Button>
        </>
      }
    >
      <form
        className="grid gap-4"
        onSubmit={(event) => {
          event.preventDefault()
          if (isValid) void save()
        }}
      >
        <Field label="项目名称">
          <Input
            aria-label="项目名称"
            placeholder="如：季度复盘 / 独立站搭建"
            // Cutting a long name in `onChange` would interrupt an input method while the user is typing pinyin.
            maxLength={PROJECT_NAME_MAX_LENGTH}
            value={name}
            onChange={({ target }) => {
              setName(target.value)
              setError('')
            }}
          />
          <span className="flex justify-between pt-1.5 text-xs text-muted-foreground tabular-nums">
            <span>1~30 字</span>
            <span>
              {count}/{PROJECT_NAME_MAX_LENGTH}
            </span>
          </span>
        </Field>
        {project && (
          <Field label="项目描述（可选）">
            <Textarea
              aria-label="项目描述"
              placeholder="一句话说明这个项目要做什么"
              rows={3}
              maxLength={MAX_DESCRIPTION_LENGTH}
              value={description}
              onChange={({ target }) => setDescription(target.value)}
            />
          </Field>
        )}
        {(error || (!isValid && count > 0)) && (
          <p role="alert" className="text-xs text-destructive">
            {error || '名称需要 1~30 字'}
          </p>
        )}
      </form>
    </BottomSheet>
  )
}
