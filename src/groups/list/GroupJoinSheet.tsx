import { useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { extractInviteCode } from './groupLinks'
import { joinGroup } from './joinGroup'

interface GroupJoinSheetProps {
  onClose: () => void
  onJoined: (groupId: string) => void
}

const FORM = 'join-group'

export function GroupJoinSheet({ onClose, onJoined }: GroupJoinSheetProps) {
  const [text, setText] = useState('')
  const { isBusy, run } = useBusy()
  const join = async (event: FormEvent) => {
    event.preventDefault()
    const code = extractInviteCode(text)
    if (!code) {
      toast.error('请输入邀请码或邀请链接')
      return
    }
    let groupId = ''
    const hasWorked = await run(async () => {
      groupId = await joinGroup(code)
    }, '加入失败，请检查邀请码')
    if (!hasWorked) return
    onClose()
    onJoined(groupId)
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      hasCloseButton={false}
      className="max-h-[85dvh]"
      contentClassName="flex flex-col gap-4"
      onClose={onClose}
      title="加入群组"
      footer={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={onClose} className="flex-1">
            取消
          </Button>
          <Button type="submit" form={FORM} busy={isBusy} className="flex-2">
            {isBusy ? '加入中...' : '加入群聊'}
          </Button>
        </>
      }
    >
      <form id={FORM} onSubmit={(event) => void join(event)} className="grid gap-4">
        <p className="text-sm text-muted-foreground">粘贴群主分享的邀请链接，或直接输入邀请码。</p>
        <Input
          autoFocus
          value={text}
          placeholder="邀请码 / 邀请链接"
          aria-label="邀请码 / 邀请链接"
          onChange={({ target }) => setText(target.value)}
        />
      </form>
    </BottomSheet>
  )
}
