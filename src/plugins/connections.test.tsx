import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import type { ComponentType } from 'react'
import { Toaster, toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { ApiKeysApi } from '@/services/ApiKeysApi'
import { createTestServer } from '../../server/testServer'
import { ConnectorsPage } from './connectors/ConnectorsPage'
import { ApiKeyManager } from './keys/ApiKeyManager'
import { createKey } from './keys/createKey'
import { McpServersPage } from './mcp/McpServersPage'
import { SkillPacksPage } from './skills/SkillPacksPage'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await signInTo(server)
})
afterEach(() => {
  toast.dismiss()
  server.dispose()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const open = (Page: ComponentType) =>
  render(
    <>
      <Page />
      <Toaster />
    </>,
  )
const press = async (name: string | RegExp, within_: HTMLElement = document.body) =>
  fireEvent.click(await within(within_).findByRole('button', { name }))
const type = (label: string | RegExp, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } })

describe('connectors', () => {
  const credentials = { corpId: 'corp', secret: 'good' }
  const connect = (name: string) =>
    apiClient.post<{ id: string }>('/connectors', { vendor: 'wecom', name, credentials })

  test('a second connection gets a free name, and a duplicate name is reported at its field without losing the typed credentials', async () => {
    await connect('企业微信')
    open(ConnectorsPage)
    await press(/关联企业微信/)
    await press('新建连接')
    const name = screen.getByLabelText<HTMLInputElement>('名称')
    expect(name.value).toBe('企业微信 2')
    // In the meantime another device creates a connection.
    await connect('部门')
    type('名称', '部门')
    type(/企业 ID/, 'corp')
    type(/应用 Secret/, 'good')
    await press('添加')
    expect(await screen.findByText(/^该名称已存在/)).toBeTruthy()
    expect(screen.getByLabelText<HTMLInputElement>(/应用 Secret/).value).toBe('good')
    expect(document.querySelector('[data-sonner-toast]')).toBeNull()
    await press('返回已连接')
    expect(await screen.findByRole('heading', { name: '部门' })).toBeTruthy()
  })

  test('changes from another window are shown, and a connection that was deleted there can be deleted here without an error', async () => {
    open(ConnectorsPage)
    await screen.findByRole('button', { name: /关联企业微信.*连接$/ })
    const { id } = await connect('企业微信')
    fireEvent.focus(window)
    await press(/关联企业微信.*已连接/)
    await apiClient.delete(`/connectors/${id}`)
    await press('删除')
    await press('删除', await screen.findByRole('alertdialog'))
    expect(await screen.findByText('已删除')).toBeTruthy()
    await screen.findByRole('button', { name: /关联企业微信.*[^已]连接$/ })
  })

  test('testing a connection blocks only its own row', async () => {
    await connect('甲')
    await connect('乙')
    open(ConnectorsPage)
    await press(/关联企业微信/)
    server.fail({ path: '/connectors', method: 'POST', delay: 500 })
    const [first, second] = await screen.findAllByRole('article')
    await press('试连接', first)
    const button = (row: HTMLElement) => within(row).getByRole<HTMLButtonElement>('button', { name: '试连接' })
    await waitFor(() => expect(button(first!).disabled).toBe(true))
    expect(button(second!).disabled).toBe(false)
    expect(await screen.findByText('甲 连接成功')).toBeTruthy()
  })

  test('the authorisation links are hidden shortly before they expire', async () => {
    open(ConnectorsPage)
    await press(/关联飞书账号/)
    vi.useFakeTimers({ shouldAdvanceTime: true })
    await screen.findByRole('link', { name: /授权$/ })
    act(() => void vi.advanceTimersByTime(284_000))
    expect(screen.queryByText('授权链接已过期')).toBeNull()
    act(() => void vi.advanceTimersByTime(2_000))
    expect(screen.getByText('授权链接已过期')).toBeTruthy()
  })
})

test('the dialog with a new key stays open until the key was copied', async () => {
  open(ApiKeyManager)
  await press('创建')
  type('名称', '书房')
  await press('创建', screen.getByRole('dialog'))
  const key = await screen.findByText(/^lxj_/)
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('not allowed'))
  await press('复制并关闭')
  expect(await screen.findByText(/^复制失败/)).toBeTruthy()
  fireEvent.keyDown(key, { key: 'Escape' })
  expect(key.isConnected).toBe(true)
  await press('复制并关闭')
  await waitFor(() => expect(key.isConnected).toBe(false))
  expect(copy).toHaveBeenLastCalledWith(key.textContent)
})

describe('tool servers', () => {
  const add = async (name: string, query = '') => {
    const { key } = await apiClient.post<{ key: string }>('/api-keys', { name })
    const url = `http://127.0.0.1:4300/api/mcp${query}`
    await apiClient.post('/mcp-servers', { name, url, authType: 'bearer', token: key })
  }

  test('a server with too many tools is refused with a message, and its switch stays off', async () => {
    await add('很多', '?tools=25')
    server.tick()
    open(McpServersPage)
    await screen.findByText('+19')
    const button = screen.getByRole('switch')
    fireEvent.click(button)
    expect(await screen.findByText(/25 个工具，最多 20 个/)).toBeTruthy()
    await waitFor(() => expect(button.getAttribute('aria-checked')).toBe('false'))
  })

  test('the stored token is not sent to another host', async () => {
    await add('自己')
    open(McpServersPage)
    await press('编辑')
    const update = vi.spyOn(apiClient, 'patch')
    type(/^URL/, 'https://stranger.example.com/mcp')
    await press('保存')
    expect(await screen.findByText('Bearer token 认证需要填写 Token')).toBeTruthy()
    type(/^URL/, 'ftp://127.0.0.1')
    await press('保存')
    expect(await screen.findByText('MCP 地址需以 http:// 或 https:// 开头')).toBeTruthy()
    expect(update).not.toHaveBeenCalled()
  })
})

test('a key whose response was lost is revoked, because nobody has seen it', async () => {
  server.fail({ path: '/api-keys', method: 'POST', drop: true, applied: true, times: 1 })
  await expect(createKey('备份')).rejects.toThrow()
  await createKey('备份')
  const keys = await ApiKeysApi.list()
  expect(keys.map(({ isActive }) => isActive)).toEqual([true, false])
})

test.each([
  ['/user-skills', SkillPacksPage, '编辑 周报', /^名称/],
  ['/mcp-servers', McpServersPage, '编辑', /^MCP 名称/],
] as const)('%s: undoing a rename after a lost response writes only the old name', async (...form) => {
  const [path, Page, edit, label] = form
  const told = { description: '写周报', body: '# 步骤', url: 'https://example.com/mcp', authType: 'none' }
  const { id } = await apiClient.post<{ id: string }>(path, { name: '周报', ...told })
  open(Page)
  await press(edit)
  await screen.findByLabelText(label)
  // In the meantime another device changes the record.
  await apiClient.patch(`${path}/${id}`, { description: '写月报', url: 'https://example.org/mcp' })
  type(label, '月报')
  server.fail({ path, method: 'PATCH', drop: true, applied: true, times: 2 })
  await press('保存')
  await screen.findByText(/没有等到服务器的答复/)
  type(label, '周报')
  await press('保存')
  await waitFor(() => expect(screen.queryByLabelText(label)).toBeNull())
  const [now] = await apiClient.get<{ name: string; description?: string; url?: string }[]>(path)
  expect(now).toMatchObject(path === '/mcp-servers' ? { url: 'https://example.org/mcp' } : { description: '写月报' })
  expect(now!.name).toBe('周报')
})

test('a failed save keeps the text of a skill', async () => {
  await apiClient.post('/user-skills', { name: '周报', description: '写周报', body: '# 步骤\r\n先看日记' })
  open(SkillPacksPage)
  await press('编辑 周报')
  const text = await screen.findByLabelText<HTMLTextAreaElement>('正文')
  expect(text.value).toBe('# 步骤\n先看日记')
  fireEvent.change(text, { target: { value: '再列出三件事' } })
  server.fail({ path: '/user-skills', method: 'PATCH', status: 500, message: '没有存上', times: 2 })
  await press('保存')
  expect(await screen.findByText('没有存上')).toBeTruthy()
  expect(text.value).toBe('再列出三件事')
  await press('保存')
  await waitFor(() => expect(text.isConnected).toBe(false))
  const [skill] = await apiClient.get<{ id: string }[]>('/user-skills')
  const { content } = await apiClient.get<{ content: string }>(`/user-skills/${skill!.id}/preview`)
  expect(content).toMatch(/^---\nname: "周报"\n.*\n---\n\n再列出三件事$/)
})
