import { Pin, Plus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { outcomeText } from '@/core/http/UnknownOutcome'
import type { AiMemory } from '@/services/memoriesApi'
import { Button } from '@/ui/form/Button'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Card } from '@/ui/page/Card'
import { StateNotice } from '@/ui/page/EmptyState'
import { PageContainer } from '@/ui/page/PageContainer'
import { Spinner } from '@/ui/page/Spinner'
import { AiMemoryCard } from './AiMemoryCard'
import { AiMemoryEditorSheet } from './AiMemoryEditorSheet'
import { AiMemoryReadSheet } from './AiMemoryReadSheet'
import { editMemory, useEditedMemory } from './editedMemory'
import { useAiMemories } from './useAiMemories'

/** The segment "长期记忆": what the assistant remembers in all conversations. */
export function AiMemoryPane() {
  const memories = useAiMemories()
  const { items, hasFailed, busyId } = memories
  const { memory: edited } = useEditedMemory()
  const [read, setRead] = useState<AiMemory>()
  const [doomed, setDoomed] = useState<AiMemory>()

  const togglePin = async (memory: AiMemory) => {
    try {
      await memories.togglePin(memory)
    } catch (failure) {
      toast.error(outcomeText(failure, '操作失败，请重试'))
    }
  }
  const remove = async (memory: AiMemory) => {
    try {
      await memories.remove(memory)
      toast.success('已删除')
      setDoomed(undefined)
    } catch (failure) {
      toast.error(outcomeText(failure, '删除失败，请重试'))
    }
  }
  return (
    <div className="h-full overflow-y-auto overscroll-contain">
      <PageContainer maxWidth="desktop" className="pt-2" style={useComposerDockPadding('6rem')}>
        <p className="px-1 pb-3.5 text-xs text-pretty text-muted-foreground">
          打开「每轮都带上」，小汐会在聊天、云任务和整理日记时用到这条记忆。
        </p>
        {items?.length ? (
          <ul data-testid="ai-memory-list" className="grid gap-stack">
            {items.map((memory) => (
              <li key={memory.id}>
                <AiMemoryCard
                  memory={memory}
                  isBusy={memory.id === busyId}
                  onRead={() => setRead(memory)}
                  onPin={() => void togglePin(memory)}
                  onEdit={() => editMemory(memory)}
                  onDelete={() => setDoomed(memory)}
                />
              </li>
            ))}
          </ul>
        ) : hasFailed ? (
          <Card className="grid justify-items-center gap-3 py-8 text-muted-foreground">
            加载失败，请检查网络后重试
            <Button variant="outline" size="sm" onClick={memories.load}>
              重试
            </Button>
          </Card>
        ) : items ? (
          <Card>
            <StateNotice
              mark={<Pin size={40} strokeWidth={1.25} aria-hidden className="text-muted-foreground" />}
              title="还没有长期记忆"
              text="把「减仓后要补回」「只买候选池里的票」这类事实记在这里， 小汐在聊天、云任务和整理日记时都会用到。"
            >
              <Button onClick={() => editMemory('new')}>
                <Plus size={16} aria-hidden />
                添加一条
              </Button>
            </StateNotice>
          </Card>
        ) : (
          <p className="flex items-center justify-center gap-2 py-16 text-sm text-muted-foreground">
            <Spinner />
            正在读取记忆…
          </p>
        )}
      </PageContainer>
      {read && <AiMemoryReadSheet memory={read} onClose={() => setRead(undefined)} />}
      {edited && (
        <AiMemoryEditorSheet
          key={edited === 'new' ? 'new' : edited.id}
          memory={edited === 'new' ? undefined : edited}
          onClose={() => editMemory(undefined)}
        />
      )}
      <DeleteConfirmDialog
        open={!!doomed}
        onOpenChange={(isOpen) => !isOpen && setDoomed(undefined)}
        onConfirm={() => doomed && void remove(doomed)}
        isDeleting={!!doomed && doomed.id === busyId}
        title="删除这条记忆"
        description="删除后小汐不会再在对话、云任务和日记里用它。此操作不可撤销。"
      />
    </div>
  )
}
