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

async function open() {
  userId = (await signInTo(server)).id
  const { id } = await MessageApi.createText({ content: '周末去看外婆', source: 'chat' })
  const made: PublicShareLink[] = []
  const create = (clientId: string) => PublicSharesApi.create({ clientId, messageIds: [id] })
  return () =>
    render(
      <PublicLinkPanel
        made={made}
        onClose={() => undefined}
        onCreatePublicLink={create}
        onRevokePublicLink={PublicSharesApi.revoke}
      />,
    )
}

test('a link whose answer was lost is the same at the second try, and is taken back with it', async () => {
  const show = await open()
  server.fail({ path: '/messages/public-shares', drop: true, applied: true, times: 2 })
  show()
  fireEvent.click(await screen.findByRole('button', { name: '重试' }))
  const revoke = await screen.findByRole('button', { name: '取消公开' })
  expect(links()).toHaveLength(1)
  fireEvent.click(revoke)
  await waitFor(() => expect(links()).toHaveLength(0))
})

test('a link that is made after the sheet was closed is taken back at once', async () => {
  const show = await open()
  const success = vi.spyOn(toast, 'success')
  const revoke = vi.spyOn(PublicSharesApi, 'revoke')
  const { unmount } = show()
  unmount()
  await waitFor(() => expect(revoke).toHaveBeenCalledTimes(1))
  await waitFor(() => expect(links()).toHaveLength(0))
  expect(success).not.toHaveBeenCalled()
})
