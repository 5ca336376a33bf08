import { ArrowUpRight, BookOpen, KeyRound, Plus, Shield, Trash2, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { API_BASE_URL } from '@/core/platform/apiHost'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ApiKeysApi, type ApiKey, type CreatedApiKey } from '@/services/ApiKeysApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { ListStates } from '@/ui/lists/ListStates'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ListGroup } from '@/ui/page/ListGroup'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { PluginFrame } from '../core/PluginFrame'
import { useRefreshFailureToast } from '../core/useRefreshFailureToast'
import { CreateKeyDialog } from './CreateKeyDialog'
import { NewKeyDialog } from './NewKeyDialog'

const GUIDE_URL: string = import.meta.env.VITE_MCP_GUIDE_URL ?? `${API_BASE_URL}/mcp-guide`

/** "API Key 管理": keys that give other programs access to the user's records. */
export function ApiKeyManager() {
  const query = useLocalFirstQuery({
    key: ['api-keys', 'list'],
    schema: 1,
    fetcher: ApiKeysApi.list,
    policy: { persistent: false },
  })
  useRefreshFailureToast(query, { log: 'ApiKeyManager', failed: '刷新 API Key 列表失败，请稍后重试' })
  const [isCreating, setIsCreating] = useState(false)
  const [created, setCreated] = useState<CreatedApiKey>()
  const [revoked, setRevoked] = useState<ApiKey>()
  return (
    <PluginFrame title="API Key 管理" fallback="/app-connections">
      <ListGroup>
        <Row icon={Shield}>
          <h2 className="text-sm font-semibold">什么是 API Key？</h2>
          <p className="mt-0.5 text-xs wrap-anywhere break-keep text-muted-foreground">
            API Key 是访问岚汐记开放能力的凭证，请妥善保管，不要泄露给他人。
          </p>
        </Row>
        <Row icon={BookOpen}>
          <h2 className="text-sm font-semibold">MCP 数据工具</h2>
          <p className="mt-0.5 text-xs wrap-anywhere break-keep text-muted-foreground">
            云任务会自动接入平台内置的 MCP
            数据工具（只读、按任务授权），无需手动配置客户端；写操作会以提案形式在任务页等待你确认。
          </p>
        </Row>
      </ListGroup>
      <div className="mt-3 flex items-center justify-between">
        <h2 className="font-semibold">我的 API Key</h2>
        <Button size="sm" onClick={() => setIsCreating(true)}>
          <Plus className="size-4" aria-hidden />
          创建
        </Button>
      </div>
      <ListStates query={query} failed="加载 API Key 列表失败" offline="联网后可以查看和管理" empty={<NoKeys />}>
        {(keys) => (
          <ListGroup>
            {keys.map((key) => (
              <KeyRow key={key.id} apiKey={key} onRevoke={() => setRevoked(key)} />
            ))}
          </ListGroup>
        )}
      </ListStates>
      <footer className="mt-3 grid justify-items-center gap-1 text-center text-xs text-muted-foreground">
        <p>每个 API Key 仅在创建时显示一次完整密钥，请妥善保存</p>
        <Button asChild variant="link" size="sm" className="text-xs font-normal">
          <a href={GUIDE_URL} target="_blank" rel="noopener">
            查看完整攻略
            <ArrowUpRight className="size-3.5" aria-hidden />
          </a>
        </Button>
      </footer>
      {isCreating && (
        <CreateKeyDialog
          onClose={() => setIsCreating(false)}
          onCreated={(key) => {
            setIsCreating(false)
            setCreated(key)
          }}
        />
      )}
      {created && <NewKeyDialog created={created} onClose={() => setCreated(undefined)} />}
      {revoked && <RevokeDialog apiKey={revoked} onClose={() => setRevoked(undefined)} />}
    </PluginFrame>
  )
}

const Row = ({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <div className="relative flex items-start gap-3 px-4 py-3.5 before:absolute before:top-0 before:right-0 before:left-15.5 before:h-px before:bg-border first:before:hidden">
    <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile) text-muted-foreground">
      <Icon className="size-4" aria-hidden />
    </span>
    <div className="min-w-0 grow">{children}</div>
  </div>
)

const NoKeys = () => (
  <StateNotice
    mark={<KeyRound size={48} strokeWidth={1} className="text-muted-foreground" aria-hidden />}
    title="暂无 API Key，点击上方按钮创建"
  />
)

const writeTime = (time?: string): string =>
  time
    ? new Date(time).toLocaleString('zh-CN', {
        year: 'numeric',
        month: '2-digit',
        day: '2-digit',
        hour: '2-digit',
        minute: '2-digit',
      })
    : '从未使用'

const KeyRow = ({ apiKey, onRevoke }: { apiKey: ApiKey; onRevoke: () => void }) => (
  <Row icon={KeyRound}>
    <div className="flex items-center gap-2">
      <div className="min-w-0 grow">
        <p className="flex items-center gap-2">
          <span className="truncate font-semibold">{apiKey.name}</span>
          {apiKey.isActive ? <StatusBadge tone="good">活跃</StatusBadge> : <StatusBadge tone="bad">已撤销</StatusBadge>}
        </p>
        <p className="mt-0.5 flex flex-wrap gap-x-1.5 text-xs text-muted-foreground tabular-nums">
          <span>创建于 {writeTime(apiKey.createdAt)}</span>
          <span className="max-md:hidden">·</span>
          <span>最后使用 {writeTime(apiKey.lastUsedAt)}</span>
        </p>
      </div>
      <HeaderIconButton
        ariaLabel={`撤销 ${apiKey.name}`}
        disabled={!apiKey.isActive}
        onClick={onRevoke}
        className="text-muted-foreground"
      >
        <Trash2 />
      </HeaderIconButton>
    </div>
  </Row>
)

interface RevokeDialogProps {
  apiKey: ApiKey
  onClose: () => void
}

function RevokeDialog({ apiKey, onClose }: RevokeDialogProps) {
  const { isBusy, run } = useBusy()
  const revoke = async () => {
    if (await run(() => ApiKeysApi.revoke(apiKey.id), '撤销失败，请重试')) onClose()
  }
  return (
    <DeleteConfirmDialog
      open
      onOpenChange={() => isBusy || onClose()}
      title="确认撤销 API Key"
      description="撤销后此 API Key 将立即失效，使用该 Key 的服务将无法继续访问你的数据。此操作无法撤销。"
      confirm="确认撤销"
      isDeleting={isBusy}
      onConfirm={() => void revoke()}
    />
  )
}
