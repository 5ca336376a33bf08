import { RefreshCw } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { getAppOrigin } from '@/core/platform/getAppOrigin'
import { readAccountName } from '@/core/text/phone'
import { GroupsApi, type GroupRecord } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { useCopied } from '@/ui/form/useCopied'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface GroupInviteSheetProps {
  group: GroupRecord
  refreshDetail: () => Promise<void>
  onClose: () => void
}

const buildGroupInviteLink = (code: string): string => `${getAppOrigin()}/groups/join?code=${encodeURIComponent(code)}`

export function GroupInviteSheet({ group, refreshDetail, onClose }: GroupInviteSheetProps) {
  const { id, inviteCode, inviteEnabled, myRole } = group
  const link = buildGroupInviteLink(inviteCode)
  const { copied, copy } = useCopied()
  const copyWithToast = async (text: string, notice: string) => {
    if (await copy(text)) toast.success(notice)
    else toast.error('复制失败，请长按手动复制')
  }
  const { isBusy: isResetting, run } = useBusy()
  const reset = async () => {
    const isReset = async () => (await GroupsApi.getGroup(id)).group.inviteCode !== inviteCode
    // The group is also reloaded after a failure: if only the response was lost, the old code is already invalid.
    await GroupsApi.resetInviteCode(id, isReset).finally(refreshDetail)
    toast.success('邀请码已重置，旧链接已失效')
  }
  return (
    <BottomSheet
      open
      hasCloseButton={false}
      className="max-h-[85dvh]"
      contentClassName="flex flex-col gap-4"
      onClose={onClose}
      title="邀请成员"
    >
      <InviteByName groupId={id} />
      <p className="px-1 text-xs text-muted-foreground">
        也可以把下面的链接发给想一起努力的家人或朋友，对方登录后即可加入。
      </p>
      <div className="flex items-center gap-3 rounded-card bg-fill p-4">
        <div className="min-w-0 grow">
          <p className="text-xs text-muted-foreground">邀请码</p>
          <p className="font-mono text-lg tracking-[0.2em] wrap-anywhere select-all">{inviteCode}</p>
        </div>
        <Button variant="outline" size="sm" onClick={() => void copyWithToast(inviteCode, '邀请码已复制')}>
          <CopyIcon isCopied={copied === inviteCode} />
          复制
        </Button>
      </div>
      <div className="grid gap-3 rounded-card bg-fill p-4">
        <div>
          <p className="text-xs text-muted-foreground">邀请链接</p>
          <p className="text-sm wrap-anywhere select-all">{link}</p>
        </div>
        <Button variant="secondary" onClick={() => void copyWithToast(link, '邀请链接已复制')}>
          <CopyIcon isCopied={copied === link} />
          复制邀请链接
        </Button>
      </div>
      {myRole === 'owner' && (
        <Button
          variant="outline"
          disabled={isResetting}
          aria-busy={isResetting}
          onClick={() => void run(reset, '重置失败，请稍后重试')}
        >
          <RefreshCw size={16} aria-hidden className={cn(isResetting && 'animate-spin')} />
          重置邀请码（旧链接失效）
        </Button>
      )}
      {!inviteEnabled && (
        <p className="text-center text-xs text-balance text-destructive">
          当前已关闭邀请，成员无法通过链接加入；仍可通过上方手机号定向邀请
        </p>
      )}
    </BottomSheet>
  )
}

function InviteByName({ groupId }: { groupId: string }) {
  const [identifier, setIdentifier] = useState('')
  const { isBusy, run } = useBusy()
  const invite = async (event: FormEvent) => {
    event.preventDefault()
    const text = readAccountName(identifier)
    if (!text) {
      toast.error('请输入手机号或用户名')
      return
    }
    await run(async () => {
      const { inviteeName } = await GroupsApi.inviteMember(groupId, text)
      toast.success(`已向 ${inviteeName} 发出邀请`)
      setIdentifier((written) => (written === identifier ? '' : written))
    }, '邀请失败，请稍后重试')
  }
  return (
    <form
      onSubmit={(event) => void invite(event)}
      className="grid gap-2 rounded-card border border-primary-line bg-primary-soft p-4"
    >
      <p className="text-sm font-semibold">按手机号 / 用户名邀请</p>
      <p className="text-xs text-muted-foreground">对方打开 App 后，「群组」入口会出现红色角标，群组页可接受邀请。</p>
      <div className="mt-1 flex gap-2">
        <Input
          value={identifier}
          placeholder="手机号或用户名"
          aria-label="手机号或用户名"
          onChange={({ target }) => setIdentifier(target.value)}
        />
        <Button type="submit" busy={isBusy}>
          邀请
        </Button>
      </div>
    </form>
  )
}
