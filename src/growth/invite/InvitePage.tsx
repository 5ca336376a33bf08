import { Share2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useSearchParams } from 'wouter'
import { clearPendingInviteCode } from '@/auth/inviteCode'
import { useAuth } from '@/auth/useAuth'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatDateKey } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { InviteApi, type InviteRecord } from '@/services/InviteApi'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { useCopied } from '@/ui/form/useCopied'
import { Avatar } from '@/ui/page/Avatar'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { Spinner } from '@/ui/page/Spinner'
import { acceptInvite } from './acceptInvite'
import { buildInviteLink, shareInvite } from './inviteLinks'
import { QrCode } from './QrCode'
import { useInviteFromLink } from './useInviteFromLink'

const REWARD_CREDITS = 1000
const REWARD = `+100MB 存储，+${REWARD_CREDITS} 积分`

async function readInvitePage() {
  const [{ inviteCode }, records] = await Promise.all([InviteApi.getInviteCode(), InviteApi.getInviteRecords()])
  return { inviteCode, records }
}

export function InvitePage() {
  const [parameters] = useSearchParams()
  useInviteFromLink(parameters.get('code'))
  const { isAuthenticated, isLoading } = useAuth()
  const { data, error, isInitialLoading, refresh } = useLocalFirstQuery({
    key: ['invite', 'page'],
    schema: 1,
    fetcher: readInvitePage,
    enabled: isAuthenticated,
  })

  return (
    <SettingsFrame title="邀请好友" className="@container gap-stack">
      {isLoading || isInitialLoading || !isAuthenticated ? (
        <div className="m-auto">
          <Spinner />
        </div>
      ) : error && !data ? (
        <ContentUnavailable failed="邀请信息加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      ) : (
        <>
          <CodeCard code={data?.inviteCode} />
          <div className="grid gap-stack @2xl:grid-cols-2 @2xl:items-start">
            <RewardsCard />
            <FriendsCard records={data?.records ?? []} />
            <BindCard />
          </div>
        </>
      )}
    </SettingsFrame>
  )
}

function CodeCard({ code }: { code: string | undefined }) {
  const { copied, copy } = useCopied()
  const copyWithToast = async (text: string, notice: string) => {
    if (await copy(text)) toast.success(notice)
    else toast.error('复制失败，请长按手动复制')
  }
  const share = async () => {
    if (code && !(await shareInvite(code))) await copyWithToast(buildInviteLink(code), '邀请链接已复制')
  }
  return (
    <Card className="grid justify-items-center gap-5 px-5 pt-6 pb-5 text-center @2xl:grid-cols-[auto_minmax(0,1fr)] @2xl:gap-8 @2xl:p-6 @2xl:text-left">
      <hgroup className="@2xl:hidden">
        <Heading />
      </hgroup>
      <div className="grid justify-items-center gap-2.5">
        {code ? (
          <QrCode text={buildInviteLink(code)} label="邀请链接的二维码" />
        ) : (
          <p className="grid size-43 place-items-center rounded-control bg-fill text-muted-foreground">暂无邀请码</p>
        )}
        <p className="text-xs text-muted-foreground">好友扫码注册，自动绑定邀请码</p>
      </div>
      <div className="flex w-full flex-col gap-3 @2xl:h-full @2xl:justify-between">
        <hgroup className="hidden @2xl:block">
          <Heading />
        </hgroup>
        <p className="flex items-center justify-between gap-4 border-y py-3 @2xl:py-4">
          <span className="text-muted-foreground">我的邀请码</span>
          <span className="-mr-[.2em] font-mono text-xl tracking-[.2em] select-text">{code || '--'}</span>
        </p>
        <div className="flex flex-wrap gap-2.5">
          <Button
            variant="outline"
            className="min-w-max flex-1 px-2"
            disabled={!code}
            onClick={() => void copyWithToast(code!, '邀请码已复制')}
          >
            <CopyIcon isCopied={!!code && copied === code} />
            复制邀请码
          </Button>
          <Button className="min-w-max flex-1 px-2" disabled={!code} onClick={() => void share()}>
            <Share2 className="size-4" aria-hidden />
            分享邀请链接
          </Button>
        </div>
        <p className="text-xs text-muted-foreground">分享按钮在浏览器中会复制邀请链接</p>
      </div>
    </Card>
  )
}

const Heading = () => (
  <>
    <h2 className="text-lg font-semibold">邀请好友，双方得积分</h2>
    <p className="mt-1 text-balance wrap-anywhere break-keep text-muted-foreground">
      好友通过你的链接注册，你们都能获得积分与存储奖励
    </p>
  </>
)

const RewardsCard = () => (
  <Card className="px-5 py-4.5">
    <h2 className="text-base font-semibold">邀请奖励</h2>
    <dl className="my-3 grid gap-2.5">
      {['邀请人（你）', '被邀请人（好友）'].map((who) => (
        <div key={who} className="flex flex-wrap justify-between gap-x-4">
          <dt className="text-muted-foreground">{who}</dt>
          <dd className="whitespace-nowrap tabular-nums">{REWARD}</dd>
        </div>
      ))}
    </dl>
    <p className="text-xs text-muted-foreground">好友需为新注册用户，奖励在注册成功时自动到账</p>
  </Card>
)

const FriendsCard = ({ records }: { records: readonly InviteRecord[] }) => (
  <Card className="px-5 pt-4.5 pb-1.5 @2xl:col-start-2 @2xl:row-span-2 @2xl:row-start-1">
    <header className="mb-1 flex flex-wrap items-baseline justify-between gap-x-3">
      <h2 className="text-base font-semibold">我的邀请</h2>
      <span className="text-xs text-muted-foreground tabular-nums">
        已邀请 {records.length} 人 · 已获得 {REWARD_CREDITS * records.length} 积分
      </span>
    </header>
    {records.length === 0 && <p className="py-4 text-muted-foreground">还没有好友通过你的邀请加入，快去分享吧</p>}
    <ul className="divide-y">
      {records.map(({ createdAt, invitee }, index) => (
        <li key={`${createdAt} ${index}`} className="flex min-h-15 items-center gap-3">
          <Avatar name={invitee.username || '岚汐旅者'} src={invitee.avatar} />
          <span className="min-w-0 grow">
            <span className="block truncate text-base md:text-sm">{invitee.username || '岚汐旅者'}</span>
            <span className="block text-xs text-muted-foreground tabular-nums">{formatDateKey(createdAt)}</span>
          </span>
          <span className="shrink-0 text-success tabular-nums">+{REWARD_CREDITS} 积分</span>
        </li>
      ))}
    </ul>
  </Card>
)

function BindCard() {
  const [text, setText] = useState('')
  const { isBusy, run } = useBusy()
  const code = text.trim().toUpperCase()
  const bind = async () => {
    try {
      const { success, message } = await acceptInvite(code)
      if (!success) return toast.error(message || '邀请码绑定失败')
      toast.success('邀请码绑定成功，奖励已到账')
      // Text typed during the request stays in the field.
      setText((now) => (now === text ? '' : now))
      clearPendingInviteCode()
    } catch (failure) {
      appLogger.warn('[Invite] 手动绑定邀请码失败', { error: failureText(failure) })
      toast.error(outcomeText(failure, '邀请码绑定失败，请稍后重试'))
    }
  }
  return (
    <Card className="px-5 py-4.5">
      <h2 className="text-base font-semibold">收到好友邀请？</h2>
      <form
        className="my-3 flex gap-2.5"
        onSubmit={(event) => {
          event.preventDefault()
          if (code) void run(bind)
        }}
      >
        <Input
          aria-label="好友的邀请码"
          placeholder="输入好友的邀请码"
          maxLength={16}
          autoComplete="off"
          value={text}
          // CSS shows the code in capitals, because changing the text itself would duplicate letters while an input
          // method is composing.
          className="not-placeholder-shown:uppercase"
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit" variant="secondary" busy={isBusy} disabled={!code}>
          {isBusy ? '绑定中...' : '绑定'}
        </Button>
      </form>
      <p className="text-xs text-muted-foreground">仅新注册用户可使用邀请码，绑定成功后双方奖励到账</p>
    </Card>
  )
}
