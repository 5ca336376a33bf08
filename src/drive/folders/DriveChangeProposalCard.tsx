import { FolderCog, ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { CARD_RULE, CARD_STACK, CardHead } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { ProposalAnswers, ProposalOutcome } from '@/chat/cards/ProposalAnswers'
import { useProposalDecision } from '@/chat/cards/useProposalDecision'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { dropPreviews } from '@/previews/loading/previewCache'
import { driveApi, type DriveProposalOutcome } from '@/services/driveApi'
import { ProposalRows } from './ProposalRows'

interface DriveChangeProposal {
  id: string
  status: string
  summary?: string
  folders?: { name: string; path: string }[]
  moves?: { filename: string; from: string; to: string }[]
  privates?: string[]
  applied?: number | null
  errors?: string[]
}

function announce(isAccepted: boolean, { applied, errors, alreadyResolved }: DriveProposalOutcome) {
  if (alreadyResolved) toast.success('这份清单已处理过，未重复执行')
  else if (!isAccepted) toast.success('已取消，未做任何改动')
  else if (errors?.length) toast.warning(`已执行 ${applied} 项，${errors.length} 项未成功`)
  else toast.success(`已整理 ${applied} 项`)
}

/** Files that have become private must disappear from this device at once, from cached lists and previews. */
async function forgetPrivates(): Promise<void> {
  await Promise.all([invalidateLocalFirst(['drive', 'album']), dropPreviews()])
}

/** The assistant's proposal to tidy up the drive, which the user accepts or rejects. */
export function DriveChangeProposalCard({ card: given, inChat }: ChatCardProps<DriveChangeProposal>) {
  const { id, summary, folders = [], moves = [], privates = [] } = given
  const [outcome, setOutcome] = useState<DriveProposalOutcome>()
  const { status, busy, decide } = useProposalDecision<DriveProposalOutcome>({
    status: given.status,
    send: (action) => driveApi.confirmChangeProposal(id, { action }),
    onDecided(action, answer) {
      setOutcome(answer)
      if (action === 'accept' && privates.length) void forgetPrivates()
      announce(action === 'accept', answer)
    },
  })
  const isPending = status === 'pending'
  const { applied = null, errors = [] } = outcome ?? given
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={<IconTile icon={FolderCog} />}
        title="网盘整理方案"
        line={isPending ? '确认后才会开始整理' : '已处理，未再改动'}
      />
      {summary && <p>{summary}</p>}
      <ProposalRows
        title="新建目录"
        rows={folders.map(({ name, path }) => ({ name, place: path.replace(`/${name}`, '') }))}
      />
      <ProposalRows title="移动文件" rows={moves.map(({ filename, to }) => ({ name: filename, place: `→ ${to}` }))} />
      <ProposalRows title="移入私密空间" rows={privates.map((name) => ({ name }))} />
      {privates.length > 0 && (
        <p className="flex gap-2 text-xs text-muted-foreground">
          <ShieldCheck size={14} className="mt-0.5 shrink-0" aria-hidden />
          私密文件会从网盘、搜索和聊天里消失，需要解锁隐私空间才能看到。
        </p>
      )}
      {isPending ? (
        <>
          <p className={`text-xs text-muted-foreground ${CARD_RULE}`}>
            确认后开始执行，文件移动不保留原位置；一次确认只执行这一份清单。
          </p>
          <ProposalAnswers reject="取消" accept="确认执行" busy={busy} onDecide={decide} />
        </>
      ) : (
        <ProposalOutcome done={status !== 'rejected'}>
          <p>
            {status === 'rejected'
              ? '已取消，未做任何改动'
              : doneText(applied, folders.length + moves.length + privates.length)}
          </p>
          {errors.map((error, at) => (
            <p key={at} className="text-warning">
              · {error}
            </p>
          ))}
        </ProposalOutcome>
      )}
    </MessageCardShell>
  )
}

function doneText(applied: number | null, total: number): string {
  if (applied === null) return `已确认执行（共 ${total} 项）`
  return `已执行 ${applied} 项${applied < total ? `，${total - applied} 项未执行` : ''}`
}
