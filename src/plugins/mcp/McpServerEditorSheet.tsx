import { Cable, Plug } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { PasswordInput } from '@/auth/form/PasswordInput'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { McpServersApi, type McpServer, type McpServerInput } from '@/services/McpServersApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { LetterTile } from '../core/LetterTile'
import { countTools } from './countTools'
import { canTest, faultOf, formOf, inputOf, isAsStored, keepsToken, partsOf, type McpServerForm } from './mcpServerForm'

interface McpServerEditorSheetProps {
  /** The server to edit. Undefined for a new one. */
  server?: McpServer
  onClose: () => void
}

/** Mount it only while it is open, so that the form is reset each time. */
export function McpServerEditorSheet({ server, onClose }: McpServerEditorSheetProps) {
  const [form, setForm] = useState(() => formOf(server))
  const [changesOf] = useState(() => changesToSend<ReturnType<typeof partsOf>>(partsOf(form)))
  const [create] = useState(() => createFormSaver<McpServerInput, McpServer>(McpServersApi))
  const saving = useBusy()
  const testing = useBusy()
  const isBusy = saving.isBusy || testing.isBusy
  const change = (changes: Partial<McpServerForm>) => setForm({ ...form, ...changes })
  const ids = useId()

  const test = async () => {
    const { url, authType, token } = inputOf(form)
    const result = await (isAsStored(form, server)
      ? McpServersApi.probe(server.id)
      : McpServersApi.probeConfig({ url, authType, token }))
    if (result.ok) toast.success(`连接成功，发现 ${countTools(result)} 个工具`)
    else toast.error(result.error ?? '连接失败，请检查地址与 Token')
  }
  const save = async () => {
    const fault = faultOf(form, server)
    if (fault) return void toast.error(fault)
    const work = async () => {
      const { access, ...rest } = changesOf(partsOf(form))
      if (server) await McpServersApi.update(server.id, { ...rest, ...access })
      else await create(inputOf(form))
      toast.success(server ? '已保存' : '已添加，正在自动探活并拉取工具')
    }
    if (await saving.run(work, '保存失败，请重试')) onClose()
  }

  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={saving.isBusy}
      title={server ? '编辑 MCP' : '添加自定义 MCP'}
      subtitle="接入外部 MCP Server 后，AI 管家可按需调用它提供的工具"
      description="填写 MCP 名称、URL 与认证方式，保存后自动探活并拉取工具清单"
      hasCloseButton={false}
      className="max-h-[90dvh]"
      contentClassName="grid content-start gap-4 pt-3"
      footer={
        <>
          <Button
            variant="outline"
            className="flex-1"
            disabled={isBusy || !canTest(form, server)}
            busy={testing.isBusy}
            onClick={() => void testing.run(test, '连接失败，请稍后重试')}
          >
            {!testing.isBusy && <Plug className="size-4" aria-hidden />}
            测试连接
          </Button>
          <Button className="flex-1" disabled={isBusy} busy={saving.isBusy} onClick={() => void save()}>
            {server ? '保存' : '添加'}
          </Button>
        </>
      }
    >
      <div className="flex justify-center">
        {form.name.trim() ? (
          <LetterTile isLarge name={form.name} otherwise="M" />
        ) : (
          <span className="grid size-11 place-items-center rounded-control bg-(--theme-icon-tile)">
            <Cable className="size-5 text-muted-foreground" aria-hidden />
          </span>
        )}
      </div>
      <Field id={`${ids}name`} label="MCP 名称" isRequired>
        <Input
          id={`${ids}name`}
          value={form.name}
          maxLength={30}
          placeholder="如：麦当劳"
          autoComplete="off"
          onChange={({ target }) => change({ name: target.value })}
        />
      </Field>
      <Field id={`${ids}url`} label="URL" isRequired>
        <Input
          id={`${ids}url`}
          value={form.url}
          placeholder="https://mcp.example.com/mcp"
          inputMode="url"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          onChange={({ target }) => change({ url: target.value })}
        />
      </Field>
      <Field label="认证方式">
        <SegmentedControl
          ariaLabel="认证方式"
          options={[
            { value: 'bearer', label: 'Bearer token' },
            { value: 'none', label: '无认证' },
          ]}
          value={form.authType}
          onChange={(authType) => change({ authType })}
        />
      </Field>
      {form.authType === 'bearer' && (
        <Field id={`${ids}token`} label="Token" hint="凭证加密存储，仅在 AI 调用工具时使用">
          <PasswordInput
            id={`${ids}token`}
            what=" Token"
            value={form.token}
            placeholder={keepsToken(form, server) ? '已保存 Token，留空则不修改' : '粘贴 Bearer token'}
            // Browsers ignore "off" here, and would fill in a saved password.
            autoComplete="new-password"
            onChange={({ target }) => change({ token: target.value })}
          />
        </Field>
      )}
    </BottomSheet>
  )
}

interface FieldProps {
  id?: string
  label: string
  isRequired?: boolean
  hint?: string
  children: ReactNode
}

const Field = ({ id, label, isRequired, hint, children }: FieldProps) => (
  <div className="grid gap-2">
    <Label htmlFor={id}>
      {label}
      {isRequired && <span className="-ml-1 text-destructive">*</span>}
    </Label>
    {children}
    {hint && <p className="text-xs text-muted-foreground">{hint}</p>}
  </div>
)
