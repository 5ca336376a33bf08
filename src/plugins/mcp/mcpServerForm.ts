/** What is typed about a tool server, and what may be done with it. */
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

/** A stored token stays with the host that it was given for: a stranger must not get it. */
export const keepsToken = ({ url }: McpServerForm, server?: McpServer): boolean =>
  !!server?.hasToken && originOf(url.trim()) === originOf(server.url)

/** The stored server itself can be tried, with its token. */
export const isAsStored = ({ url, authType, token }: McpServerForm, server?: McpServer): server is McpServer =>
  authType === 'bearer' && !token.trim() && !!server?.hasToken && url.trim() === server.url

export const canTest = (form: McpServerForm, server?: McpServer): boolean =>
  !!form.url.trim() && (form.authType === 'none' || !!form.token.trim() || isAsStored(form, server))

/** Why it can't be saved yet. */
export function faultOf(form: McpServerForm, server?: McpServer): string | undefined {
  if (!form.name.trim()) return '请填写 MCP 名称'
  if (!form.url.trim()) return '请填写 MCP 地址'
  if (!/^https?:\/\//i.test(form.url.trim())) return 'MCP 地址需以 http:// 或 https:// 开头'
  const hasToken = form.authType === 'none' || !!form.token.trim() || keepsToken(form, server)
  return hasToken ? undefined : 'Bearer token 认证需要填写 Token'
}

/** An address, its way of signing in and its token belong together. */
export function partsOf(form: McpServerForm) {
  const { name, ...access } = inputOf(form)
  return { name, access }
}

export function inputOf({ name, url, authType, token }: McpServerForm): McpServerInput {
  const typed = token.trim()
  return { name: name.trim(), url: url.trim(), authType, ...(authType === 'bearer' && typed && { token: typed }) }
}
