/** The form of an MCP server: its values, checks and request bodies. */
import type { McpAuthType, McpServer, McpServerInput } from '@/services/McpServersApi'

export interface McpServerForm {
  name: string
  url: string
  authType: McpAuthType
  token: string
}

export const formOf = (server?: McpServer): McpServerForm => ({
  name: server?.name ?? '',
  url: server?.url ?? '',
  authType: server?.authType ?? 'bearer',
  token: '',
})

const originOf = (url: string): string | undefined => (URL.canParse(url) ? new URL(url).origin : undefined)

/** Whether the stored token is kept. It isn't if the host changes: another host must never receive it. */
export const keepsToken = ({ url }: McpServerForm, server?: McpServer): boolean =>
  !!server?.hasToken && originOf(url.trim()) === originOf(server.url)

/** Whether the form equals the stored server, which can then be tested with its stored token. */
export const isAsStored = ({ url, authType, token }: McpServerForm, server?: McpServer): server is McpServer =>
  authType === 'bearer' && !token.trim() && !!server?.hasToken && url.trim() === server.url

export const canTest = (form: McpServerForm, server?: McpServer): boolean =>
  !!form.url.trim() && (form.authType === 'none' || !!form.token.trim() || isAsStored(form, server))

/** The reason why the form can't be saved, if there is one. */
export function faultOf(form: McpServerForm, server?: McpServer): string | undefined {
  if (!form.name.trim()) return '请填写 MCP 名称'
  if (!form.url.trim()) return '请填写 MCP 地址'
  if (!/^https?:\/\//i.test(form.url.trim())) return 'MCP 地址需以 http:// 或 https:// 开头'
  const hasToken = form.authType === 'none' || !!form.token.trim() || keepsToken(form, server)
  return hasToken ? undefined : 'Bearer token 认证需要填写 Token'
}

/**
 * Splits the form into two parts, of which only the changed ones are saved. The address and the token are in the same
 * part. Otherwise a new token could be sent to an address that another device has entered.
 */
export function partsOf(form: McpServerForm) {
  const { name, ...access } = inputOf(form)
  return { name, access }
}

export function inputOf({ name, url, authType, token }: McpServerForm): McpServerInput {
  const typed = token.trim()
  return { name: name.trim(), url: url.trim(), authType, ...(authType === 'bearer' && typed && { token: typed }) }
}
