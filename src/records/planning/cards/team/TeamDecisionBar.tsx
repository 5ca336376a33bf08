import { Check, X } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { CardActions, CardButton } from '@/chat/cards/CardParts'
import { ProposalOutcome } from '@/chat/cards/ProposalAnswers'
import { useDraftState } from '@/chat/engine/drafts/useDraftState'
import { Input } from '@/ui/form/Input'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import type { TeamResolutionState } from './useTeamResolution'

export function TeamDecisionBar({ discussion, written, busy, accept, rediscuss }: TeamResolutionState) {
  const [isAsking, setAsking] = useState(false)
  const [remark, setRemark] = useDraftState(`team-remark:${discussion.discussionId}`, '')
  const isDiscussing = busy === 'rediscuss'
  useFocusAfterSaving(isDiscussing)
  if (written)
    return (
      <ProposalOutcome done>
        <b className="font-semibold text-foreground">已采纳</b> 已写入 {written.keyResults} 条关键结果、{written.todos}{' '}
        条待办
      </ProposalOutcome>
    )
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    if (!remark.trim() || !(await rediscuss(remark))) return
    setAsking(false)
    setRemark('')
  }
  return (
    <>
      <CardActions>
        <CardButton variant="outline" disabled={!!busy} aria-expanded={isAsking} onClick={() => setAsking(!isAsking)}>
          再讨论
        </CardButton>
        <CardButton busy={busy === 'accept'} disabled={!!busy} onClick={() => void accept()}>
          {busy === 'accept' ? '采纳中...' : '采纳并写入目标'}
        </CardButton>
      </CardActions>
      {isAsking && (
        <form className="flex items-center gap-2" onSubmit={(event) => void submit(event)}>
          <Input
            autoFocus
            className="min-w-0 flex-1"
            placeholder="补充你的想法..."
            aria-label="补充你的想法"
            disabled={!!busy}
            value={remark}
            onChange={({ target }) => setRemark(target.value)}
          />
          <CardButton type="submit" icon={Check} busy={isDiscussing} disabled={!remark.trim()}>
            {isDiscussing ? '再讨论中...' : '确认'}
          </CardButton>
          <HeaderIconButton ariaLabel="取消" title="取消" disabled={isDiscussing} onClick={() => setAsking(false)}>
            <X />
          </HeaderIconButton>
        </form>
      )}
    </>
  )
}
