import { Cable, KeyRound, Plus, Power, SlidersHorizontal, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { McpServersApi, type McpServer } from '@/services/McpServersApi'
import { Button } from '@/ui/form/Button'
import { ListStates } from '@/ui/lists/ListStates'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PluginFrame } from '../core/PluginFrame'
import { useRefreshFailureToast } from '../core/useRefreshFailureToast'
import { McpServerCard } from './McpServerCard'
import { McpServerEditorSheet } from './McpServerEditorSheet'

/** "自定义 MCP": external servers whose tools the assistant may use. */
export function McpServersPage() {
  const query = useLocalFirstQuery({
    key: ['mcp-servers', 'list'],
    schema: 1,
    fetcher: McpServersApi.list,
  })
  useRefreshFailureToast(query, { log: 'Mcp', failed: '刷新列表失败，请稍后重试' })
  const [edited, setEdited] = useState<McpServer | 'new'>()
  // The server tests a new connection by itself, so the list is polled until the result is known.
  usePolling({
    enabled: !query.error && !!query.data?.some(({ lastProbeOk }) => lastProbeOk === undefined),
    intervalMs: 1500,
    pollImmediately: false,
    onPoll: () => query.refresh({ force: true }),
  })
  const add = () => setEdited('new')
  return (
    <PluginFrame
      title="自定义 MCP"
      intro="接入外部 MCP Server 后，AI 管家可以按需调用它提供的工具。Token 凭证加密存储，且仅对已启用的服务器生效。"
      fallback="/app-connections"
      actions={
        <HeaderIconButton ariaLabel="添加自定义 MCP" onClick={add}>
          <Plus />
        </HeaderIconButton>
      }
    >
      <ListStates query={query} failed="加载自定义 MCP 失败" empty={<NoServers onAdd={add} />}>
        {(servers) => (
          <>
            {servers.map((server) => (
              <McpServerCard key={server.id} server={server} onEdit={() => setEdited(server)} />
            ))}
            <Button variant="secondary" onClick={add}>
              <Plus className="size-4" aria-hidden />
              添加自定义 MCP
            </Button>
          </>
        )}
      </ListStates>
      {edited && (
        <McpServerEditorSheet server={edited === 'new' ? undefined : edited} onClose={() => setEdited(undefined)} />
      )}
    </PluginFrame>
  )
}

const NOTES: readonly (readonly [LucideIcon, string])[] = [
  [KeyRound, 'Token 凭证加密存储，只在调用工具时使用'],
  [Power, '仅在启用且连接正常时，工具才会交给 AI 使用'],
  [SlidersHorizontal, '最多可同时启用 3 个 MCP Server，每个最多 20 个工具'],
]

const NoServers = ({ onAdd }: { onAdd: () => void }) => (
  <div className="rounded-card border border-dashed border-input">
    <StateNotice
      mark={<Cable size={48} strokeWidth={1} className="text-muted-foreground" aria-hidden />}
      title="还没有自定义 MCP"
      text="接入后 AI 管家可以按需调用该 MCP Server 提供的工具，比如查询订单、读取文档。"
    >
      <Button onClick={onAdd}>
        <Plus className="size-4" aria-hidden />
        添加自定义 MCP
      </Button>
    </StateNotice>
    <ul className="mx-p-card grid gap-2 border-t border-border p-card text-xs text-muted-foreground">
      {NOTES.map(([Icon, note]) => (
        <li key={note} className="flex items-center gap-2">
          <Icon className="size-4 shrink-0" aria-hidden />
          {note}
        </li>
      ))}
    </ul>
  </div>
)
