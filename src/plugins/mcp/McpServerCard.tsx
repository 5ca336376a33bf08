import { toast } from 'sonner'
import { McpServersApi, type McpServer } from '@/services/McpServersApi'
import { Button } from '@/ui/form/Button'
import { Card } from '@/ui/page/Card'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { DeleteRowButton } from '../core/DeleteRowButton'
import { EnabledSwitch } from '../core/EnabledSwitch'
import { FailureLine } from '../core/FailureLine'
import { LetterTile } from '../core/LetterTile'
import { useRowActions } from '../core/useRowActions'
import { countTools } from './countTools'

const SHOWN_TOOLS = 6

interface McpServerCardProps {
  server: McpServer
  onEdit: () => void
}

export function McpServerCard({ server, onEdit }: McpServerCardProps) {
  const { id, name, url, enabled, lastProbeError } = server
  const row = useRowActions<'toggle' | 'probe' | 'tools' | 'delete'>()
  const { isBusy, running, act } = row

  const toggle = (next: boolean) =>
    act(
      'toggle',
      async () => {
        const { enabled: isOn } = await McpServersApi.update(id, { enabled: next })
        toast.success(isOn ? '已启用' : '已停用')
      },
      '操作失败，请重试',
    )
  const probe = async () => {
    const result = await McpServersApi.probe(id)
    if (result.ok) toast.success(`${name} 连接成功，发现 ${countTools(result)} 个工具`)
    else toast.error(result.error ?? `${name} 连接失败`)
  }
  const refreshTools = async () => {
    const result = await McpServersApi.refreshTools(id)
    if (result.ok) toast.success(`已刷新工具清单，共 ${countTools(result)} 个工具`)
    else toast.error(result.error ?? '刷新工具失败，请检查连接')
  }

  return (
    <Card className="grid gap-3">
      <div className="flex items-start gap-3">
        <LetterTile name={name} otherwise="M" />
        <div className="min-w-0 grow">
          <h2 className="truncate text-base font-semibold">{name}</h2>
          <p className="flex flex-wrap items-center gap-x-2 text-xs text-muted-foreground tabular-nums">
            <ProbeMark isOk={server.lastProbeOk} />
            <span className="whitespace-nowrap">{server.toolCount} 个工具</span>
          </p>
        </div>
        <EnabledSwitch label={`${name} 启用`} enabled={enabled} disabled={isBusy} onToggle={toggle} />
      </div>
      <p className="truncate text-xs text-muted-foreground" title={url}>
        {url}
      </p>
      {lastProbeError && <FailureLine>{lastProbeError}</FailureLine>}
      <Tools {...server} />
      <div className="flex flex-wrap gap-2">
        <Button variant="secondary" size="sm" disabled={isBusy} onClick={onEdit}>
          编辑
        </Button>
        <Button
          variant="secondary"
          size="sm"
          disabled={isBusy}
          busy={running === 'probe'}
          onClick={() => void act('probe', probe, '试连接失败，请稍后重试')}
        >
          试连接
        </Button>
        <Button
          variant="secondary"
          size="sm"
          disabled={isBusy}
          busy={running === 'tools'}
          onClick={() => void act('tools', refreshTools, '刷新工具失败，请稍后重试')}
        >
          刷新工具
        </Button>
        <DeleteRowButton
          row={row}
          title="删除自定义 MCP"
          description={`删除「${name}」后，AI\u00a0将不再能调用它的工具，配置与凭证无法恢复。`}
          failed="删除失败，请重试"
          onDelete={() => McpServersApi.remove(id)}
        />
      </div>
    </Card>
  )
}

function ProbeMark({ isOk }: { isOk?: boolean }) {
  if (isOk === undefined) return <StatusBadge>未验证</StatusBadge>
  return isOk ? <StatusBadge tone="good">已验证</StatusBadge> : <StatusBadge tone="bad">连接失败</StatusBadge>
}

function Tools({ tools, toolCount, lastProbeOk }: McpServer) {
  const shown = tools.slice(0, SHOWN_TOOLS)
  const others = toolCount - shown.length
  if (!shown.length)
    return (
      <p className="text-xs text-muted-foreground">{lastProbeOk ? '未发现可用工具' : '连接成功后会自动获取工具清单'}</p>
    )
  return (
    <ul className="flex flex-wrap gap-1.5 text-xs">
      {shown.map(({ name, description }) => (
        <li key={name} title={description} className="max-w-full truncate rounded-full bg-fill px-2.5 leading-6.5">
          {name}
        </li>
      ))}
      {others > 0 && <li className="rounded-full bg-fill px-2.5 leading-6.5 tabular-nums">+{others}</li>}
    </ul>
  )
}
