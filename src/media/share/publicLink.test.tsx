import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { signInTo } from '@/core/session/testSession'
import { MessageApi } from '@/services/MessageApi'
import { PublicSharesApi } from '@/services/PublicSharesApi'
import { createTestServer } from '../../../server/testServer'
import { PublicLinkPanel, type PublicShareLink } from './PublicLinkPanel'

const server = createTestServer()
let userId = ''
const links = () => server.records('publicShares', userId)

async function open(content = '周末去看外婆') {
  userId = (await signInTo(server)).id
  const { id } = await MessageApi.createText({ content, source: 'chat' })
  const createdLinks: PublicShareLink[] = []
  const create = (clientId: string) => PublicSharesApi.create({ clientId, messageIds: [id] })
  return () =>
    render(
      <PublicLinkPanel
        createdLinks={createdLinks}
        onClose={() => undefined}
        onCreatePublicLink={create}
        onRevokePublicLink={PublicSharesApi.revoke}
      />,
    )
}

test('a retry after a lost response creates no second link, and revoking ends the link', async () => {
  const show = await open()
  server.fail({ path: '/messages/public-shares', drop: true, applied: true, times: 2 })
  show()
  fireEvent.click(await screen.findByRole('button', { name: '重试' }))
  const revoke = await screen.findByRole('button', { name: '取消公开' })
  expect(links()).toHaveLength(1)
  fireEvent.click(revoke)
  await waitFor(() => expect(links()).toHaveLength(0))
})

test('closing the sheet before its link was created does not revoke earlier links', async () => {
  const show = await open()
  const { unmount } = show()
  await screen.findByRole('button', { name: '取消公开' })
  unmount()
  const success = vi.spyOn(toast, 'success')
  const revoke = vi.spyOn(PublicSharesApi, 'revoke')
  const create = vi.spyOn(PublicSharesApi, 'create')
  show().unmount()
  await create.mock.results[0]!.value
  await Promise.resolve()
  expect(links()).toHaveLength(2)
  expect(revoke).not.toHaveBeenCalled()
  expect(success).not.toHaveBeenCalled()
})

test('only a link that hides a password says so', async () => {
  const show = await open('WiFi 密码：sunny2024x')
  const { unmount } = show()
  await screen.findByText('持有链接的人无需登录即可查看这条内容，密码和卡号除外')
  unmount()
  ;(await open('订单号 20240501123456，共 128 元，电话 13800000001'))()
  await screen.findByText('持有链接的人无需登录即可查看这条内容')
})
