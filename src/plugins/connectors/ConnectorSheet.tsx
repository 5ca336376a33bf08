import { Plus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { ApiError } from '@/core/http/ApiError'
import { ConnectorsApi, type ConnectorConnection } from '@/services/ConnectorsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { LetterTile } from '../core/LetterTile'
import { ConnectionRow } from './ConnectionRow'
import { ConnectorForm } from './ConnectorForm'
import { freeName, isAuthorised, isComplete, typedCredentials } from './connectorForm'
import type { Connector } from './ConnectorsPage'
import { FeishuOAuthPanel } from './FeishuOAuthPanel'
import { vendorPicture } from './knownVendors'

interface ConnectorSheetProps {
  connector: Connector
  onClose: () => void
  /** Reloads the connections, because they may have been changed elsewhere. */
  refresh: (options: { force: boolean }) => Promise<void>
}

/** The user's connections with one platform. Mount it only while it is open. */
export function ConnectorSheet({ connector: { vendor, connections }, onClose, refresh }: ConnectorSheetProps) {
  const [view, setView] = useState<'list' | 'new' | ConnectorConnection>(connections.length ? 'list' : 'new')
  const [wantsForm, setWantsForm] = useState(false)
  const [name, setName] = useState(() => freeName(vendor, connections))
  const [credentials, setCredentials] = useState<Readonly<Record<string, string>>>({})
  const [refusedName, setRefusedName] = useState<string>()
  const { isBusy, run } = useBusy()

  const edited = typeof view === 'object' ? view : undefined
  const hasPanel =
    vendor.vendor === 'feishu' && (edited ? isAuthorised(edited) : view === 'new' && !!vendor.feishuOAuth && !wantsForm)
  const trimmed = name.trim()
  const isTaken = !edited && (trimmed === refusedName || connections.some((each) => each.name === trimmed))
  const canSubmit = (!!edited || (!!trimmed && !isTaken)) && isComplete(vendor, credentials)

  const open = (next: 'new' | ConnectorConnection) => {
    setView(next)
    setName(next === 'new' ? freeName(vendor, connections) : next.name)
    setCredentials({})
    setWantsForm(false)
  }
  const submit = async () => {
    const typed = typedCredentials(credentials)
    let isRefused = false
    const work = async () => {
      if (edited) await ConnectorsApi.update(edited.id, { credentials: typed })
      else
        try {
          await ConnectorsApi.create({ vendor: vendor.vendor, name: trimmed, credentials: typed })
        } catch (failure) {
          isRefused = failure instanceof ApiError && failure.code === 'CONNECTOR_NAME_DUPLICATED'
          if (!isRefused) throw failure
          setRefusedName(trimmed)
          // The connection with this name was added elsewhere. It is loaded, so that the user can go to it.
          void refresh({ force: true })
        }
      if (!isRefused) toast.success(edited ? '凭证已更新，试连接通过' : '连接成功，已启用')
    }
    if ((await run(work, '保存失败')) && !isRefused) onClose()
  }

  const subtitle =
    view === 'list' ? '已接入的连接，可随时启停或移除' : '保存时会自动试连接，通过后 AI 即可查询该平台内容'
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title={
        <span className="flex items-center gap-2.5">
          <LetterTile name={vendor.name} otherwise="?" picture={vendorPicture(vendor.vendor)} />
          {vendor.name}
        </span>
      }
      subtitle={hasPanel ? undefined : subtitle}
      description={`新建或管理${vendor.name}连接`}
      hasCloseButton={false}
      className="max-h-[90dvh]"
      contentClassName="pt-3"
      footer={
        hasPanel ? undefined : view === 'list' ? (
          <>
            <Button variant="outline" onClick={() => open('new')}>
              <Plus className="size-4" aria-hidden />
              新建连接
            </Button>
            <Button className="flex-1" onClick={onClose}>
              完成
            </Button>
          </>
        ) : (
          <Button className="flex-1" disabled={!canSubmit} busy={isBusy} onClick={() => void submit()}>
            {isBusy ? '正在试连接…' : edited ? '保存' : '添加'}
          </Button>
        )
      }
    >
      {view === 'list' ? (
        connections.map((connection) => (
          <ConnectionRow
            key={connection.id}
            connection={connection}
            onEdit={() => open(connection)}
            onDeleted={() => connections.length <= 1 && onClose()}
          />
        ))
      ) : (
        <>
          {connections.length > 0 && (
            <Button variant="link" size="sm" disabled={isBusy} className="mb-2 -ml-2" onClick={() => setView('list')}>
              返回已连接
            </Button>
          )}
          {hasPanel ? (
            <FeishuOAuthPanel
              connectionId={edited?.id}
              onUseCredentials={edited ? undefined : () => setWantsForm(true)}
            />
          ) : (
            <ConnectorForm
              vendor={vendor}
              isEditing={!!edited}
              name={name}
              onNameChange={setName}
              fault={isTaken ? '该名称已存在，请换个名称。若要更换凭证，请返回已有连接。' : undefined}
              credentials={credentials}
              onCredentialsChange={setCredentials}
            />
          )}
        </>
      )}
    </BottomSheet>
  )
}
