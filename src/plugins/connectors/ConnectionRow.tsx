import { toast } from 'sonner'
import { ConnectorsApi, type ConnectorConnection } from '@/services/ConnectorsApi'
import { Button } from '@/ui/form/Button'
import { DeleteRowButton } from '../core/DeleteRowButton'
import { EnabledSwitch } from '../core/EnabledSwitch'
import { FailureLine } from '../core/FailureLine'
import { useRowActions } from '../core/useRowActions'
import { isAuthorised } from './connectorForm'

interface ConnectionRowProps {
  connection: ConnectorConnection
  onEdit: () => void
  onDeleted: () => void
}

export function ConnectionRow({ connection, onEdit, onDeleted }: ConnectionRowProps) {
  const { id, name, enabled, lastProbeError } = connection
  const row = useRowActions<'toggle' | 'probe' | 'delete'>()
  const { isBusy, running, act } = row

  const probe = async () => {
    const { ok, error } = await ConnectorsApi.probe(id)
    if (ok) toast.success(`${name} 连接成功`)
    else toast.error(error ?? '连接失败')
  }
  const remove = async () => {
    await ConnectorsApi.remove(id)
    onDeleted()
  }
  return (
    <article className="grid gap-3 border-t border-border py-4 first:border-0 first:pt-1">
      <div className="flex items-center gap-3">
        <div className="min-w-0 grow">
          <h3 className="truncate font-semibold">{name}</h3>
          <p className="text-xs text-muted-foreground">{describeState(connection)}</p>
        </div>
        <EnabledSwitch
          hasCaption={false}
          label={`${name} 启用`}
          enabled={enabled}
          disabled={isBusy}
          onToggle={(next) => act('toggle', () => ConnectorsApi.update(id, { enabled: next }), '操作失败')}
        />
      </div>
      {lastProbeError && <FailureLine>{lastProbeError}</FailureLine>}
      <div className="flex flex-wrap gap-2">
        <Button
          variant="secondary"
          size="sm"
          disabled={isBusy}
          busy={running === 'probe'}
          onClick={() => void act('probe', probe, '试连接失败')}
        >
          试连接
        </Button>
        <Button variant="secondary" size="sm" disabled={isBusy} onClick={onEdit}>
          {isAuthorised(connection) ? '重新授权' : '更新凭证'}
        </Button>
        <DeleteRowButton
          row={row}
          title="删除连接"
          description={`删除「${name}」后，AI\u00a0将不再能读取该平台的内容，凭证无法恢复。`}
          failed="删除失败"
          onDelete={remove}
        />
      </div>
    </article>
  )
}

function describeState({ enabled, lastProbeOk, allowedTools }: ConnectorConnection): string {
  const probe = lastProbeOk === undefined ? '未验证' : lastProbeOk ? '已验证' : '连接失败'
  return [enabled ? '已启用' : '未启用', probe, allowedTools && `白名单 ${allowedTools.length} 个工具`]
    .filter(Boolean)
    .join(' · ')
}
