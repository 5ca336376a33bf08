import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { ShareableChatView } from '@/chat/screen/ShareableChatView'
import { apiClient } from '@/core/http/apiClient'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { GroupsApi } from '@/services/GroupsApi'
import { PublicSharesApi } from '@/services/PublicSharesApi'
import { createTestServer } from '../../../../../server/testServer'
// The app loads these modules lazily. They are imported here, so that the test doesn't time out on a busy machine.
import '../ChatMessageList'
import '../menu/MessageTools'
import './ShareSelectionBar'

const onPick = vi.fn()
const Chat = () => (
  <ShareableChatView
    conversation={useAssistantConversation({ sessionId: 'chat' })}
    onSelectionChange={onPick}
    showHeader={false}
  />
)
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox', { hidden: true })

test('selected messages can be shared by a link, which can be revoked, and with a group', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  render(<Chat />)
  await screen.findByText(/有什么想和我聊聊/)
  fireEvent.change(field(), { target: { value: '今晚想写日记' } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  const question = await screen.findByText('今晚想写日记', { selector: 'p' })
  await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
  fireEvent.change(field(), { target: { value: '写到一半' } })

  const pick = async () => {
    fireEvent.contextMenu(question)
    await press('分享')
  }
  await pick()
  await screen.findByText('已选 1 条对话')
  expect(onPick).toHaveBeenLastCalledWith(expect.objectContaining({ count: 1 }))
  // The greeting is not on the server, so it can't be shared.
  expect(screen.getAllByRole('button', { name: '选择该消息' })).toHaveLength(1)
  expect(field().closest('[hidden]')).not.toBeNull()
  fireEvent.click(question)
  screen.getByText('请选择要分享的对话')
  fireEvent.click(question)

  await press('分享')
  screen.getByText('分享当前这条消息')
  fireEvent.click(screen.getByText('生成公开链接'))
  const link = new URL((await screen.findByText(/share\/message/)).textContent!)
  const shareToken = link.searchParams.get('token')!
  apiClient.setToken(null)
  expect((await PublicSharesApi.getPublic(shareToken)).messages).toMatchObject([{ content: '今晚想写日记' }])
  apiClient.setToken(token)
  await press('取消公开')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  await expect(PublicSharesApi.getPublic(shareToken)).rejects.toThrow()

  await screen.findByText('已选 1 条对话')
  act(() => expect(runBackInterceptors()).toBe(true))
  expect(onPick).toHaveBeenLastCalledWith(undefined)
  expect(field().closest('[hidden]')).toBeNull()
  expect(field().value).toBe('写到一半')

  await GroupsApi.createGroup({ name: '周末散步', type: 'free' })
  await pick()
  await press('分享')
  server.fail({ path: '/groups', drop: true, times: 1 })
  fireEvent.click(screen.getByText('分享到群组'))
  await press('重试')
  fireEvent.click(await screen.findByRole('radio', { name: /周末散步/ }))
  await press('确认分享')
  await waitFor(() => expect(field().closest('[hidden]')).toBeNull())
})
