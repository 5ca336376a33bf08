import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import {
  MEMORY_CATEGORIES,
  MEMORY_CATEGORY_LABELS,
  type AiMemory,
  type AiMemoryInput,
  type AiMemoryKind,
  memoriesApi,
} from '@/services/memoriesApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Label } from '@/ui/form/Label'
import { Switch } from '@/ui/form/Switch'
import { SheetTitle } from '@/ui/overlays/Sheet'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { MemorySheet } from './MemorySheet'
import { MemoryTextArea } from './MemoryTextArea'

const AI_MEMORY_MAX_LENGTH = 1000
const NOT_SAVED = '保存失败，请重试'

interface AiMemoryEditorSheetProps {
  /** The memory to edit. Undefined for a new one. */
  memory?: AiMemory
  onClose: () => void
}

export function AiMemoryEditorSheet({ memory, onClose }: AiMemoryEditorSheetProps) {
  const [create] = useState(() => createFormSaver<AiMemoryInput, AiMemory>(memoriesApi))
  const [changesOf] = useState(() => changesToSend<AiMemoryInput>(memory ?? {}))
  const [text, setText] = useState(memory?.content ?? '')
  const [kind, setKind] = useState<AiMemoryKind>(memory?.kind ?? 'fact')
  const [pinned, setPinned] = useState(memory?.pinned ?? true)
  /** The text with which the editor starts. After that, the editor keeps the text itself. */
  const [firstText, setFirstText] = useState(text)
  const { isBusy, run } = useFormDraft('memory', memory?.id, { text, kind, pinned }, (kept) => {
    setFirstText(kept.text)
    setText(kept.text)
    setKind(kept.kind)
    setPinned(kept.pinned)
  })
  useFocusAfterSaving(isBusy)
  const { length } = text.trim()
  const isTooLong = length > AI_MEMORY_MAX_LENGTH

  const save = async () => {
    // A text that was not changed keeps its spaces, so that it doesn't count as a change.
    const content = text === memory?.content ? text : text.trim()
    const input = { content, kind, pinned }
    const changes = memory && changesOf(input)
    if (changes && !Object.keys(changes).length) return onClose()
    const hasWorked = await run(async () => {
      try {
        await (memory ? memoriesApi.update(memory.id, changes!) : create(input))
      } catch (failure) {
        toast.error(outcomeText(failure, NOT_SAVED))
        throw failure
      }
      toast.success(memory ? '已更新' : '已记住')
    })
    if (hasWorked) onClose()
  }
  return (
    <MemorySheet isBusy={isBusy} onClose={onClose}>
      <header data-sheet-grip className="grid shrink-0 grid-cols-[1fr_auto_1fr] items-center px-3 pt-1 pb-1">
        <Button
          variant="ghost"
          size="sm"
          className="justify-self-start px-2 font-normal"
          disabled={isBusy}
          onClick={onClose}
        >
          取消
        </Button>
        <SheetTitle>{memory ? '编辑记忆' : '添加记忆'}</SheetTitle>
        <Button
          variant="link"
          size="sm"
          className="justify-self-end px-2 disabled:text-muted-foreground"
          disabled={isBusy || !length || isTooLong}
          onClick={() => void save()}
        >
          {isBusy ? '保存中…' : '保存'}
        </Button>
      </header>
      <div inert={isBusy} className="grid min-h-0 content-start gap-5 overflow-y-auto px-5 pt-1 pb-4">
        <section>
          <Label id="ai-memory-content-label" className="pb-2.5 font-semibold">
            要小汐记住什么
          </Label>
          <div
            role="group"
            aria-labelledby="ai-memory-content-label"
            aria-describedby="ai-memory-count"
            className="rounded-control border border-input bg-field focus-within:border-ring focus-within:shadow-[0_0_0_1px_var(--ring)]"
          >
            <MemoryTextArea key={firstText} text={firstText} onChange={setText} />
          </div>
          <p
            id="ai-memory-count"
            role={isTooLong ? 'alert' : undefined}
            className={cn(
              'pt-1.5 text-right text-xs text-muted-foreground tabular-nums',
              isTooLong && 'text-destructive',
            )}
          >
            {isTooLong ? `最多 ${AI_MEMORY_MAX_LENGTH} 字，当前 ${length} 字` : `${length}/${AI_MEMORY_MAX_LENGTH} 字`}
          </p>
        </section>
        <section role="group" aria-label="类型">
          <h3 className="pb-2 text-sm font-semibold">类型</h3>
          <div className="grid grid-cols-4 gap-2">
            {MEMORY_CATEGORIES.map((id) => (
              <ChoiceChip key={id} isChosen={id === kind} onClick={() => setKind(id)} className="justify-center px-0">
                {MEMORY_CATEGORY_LABELS[id]}
              </ChoiceChip>
            ))}
          </div>
        </section>
        <section className="flex items-center gap-4 rounded-card bg-fill px-4 py-3.5">
          <div className="grow">
            <h3 className="text-sm font-semibold">每轮都带上</h3>
            <p className="pt-0.5 text-xs text-pretty text-muted-foreground">
              打开后，聊天、云任务、日记整理都会把它当作已知前提； 关掉则只在记忆页可见。
            </p>
          </div>
          <Switch aria-label="每轮都带上" checked={pinned} onCheckedChange={setPinned} />
        </section>
      </div>
    </MemorySheet>
  )
}
