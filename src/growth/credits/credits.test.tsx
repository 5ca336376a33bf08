import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { creditsOf } from '../../../server/credits'
import { createTestServer } from '../../../server/testServer'
import { describeBatch } from './creditBatches'
import { describeEntry } from './creditLabels'
import { CreditTransactionsPage } from './CreditTransactionsPage'

const server = createTestServer()

test('the ledger has pages, and a page that was opened before is available offline', async () => {
  appLogger.enableConsoleLog = false
  const user = await signInTo(server)
  // Together with the welcome gift these are 41 entries, so the ledger has three pages.
  for (let count = 1; count <= 40; count++) creditsOf(server.world, user.id).spend(count === 40 ? 461 : 1, 'tts')
  const open = () =>
    render(
      <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>
        <CreditTransactionsPage />
      </AuthContext>,
    )
  const { unmount } = open()
  const next = () => screen.getByRole<HTMLButtonElement>('button', { name: '下一页' })
  await screen.findByText('1 / 3')
  expect((await screen.findByTestId('credit-batch-row')).textContent).toMatch(/新人赠送.*已用完.*已用 500 \/ 500/)
  fireEvent.click(next())
  await screen.findByText('2 / 3')
  await waitFor(() => expect(screen.getByRole('region').getAttribute('aria-busy')).toBe('false'))
  // If a page can't be loaded, the button to the previous one stays.
  const stop = server.fail({ path: '/subscriptions/credits/transactions', status: 500 })
  fireEvent.click(next())
  await screen.findByText('积分记录加载失败')
  stop()
  fireEvent.click(screen.getByRole('button', { name: '上一页' }))
  await screen.findByText('2 / 3')
  fireEvent.click(next())
  await screen.findByText('奖励')
  expect([next().disabled, screen.getByText('奖励').textContent]).toEqual([true, '奖励'])
  unmount()

  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  open()
  expect(await screen.findAllByText('语音合成')).toHaveLength(20)
  expect([next().disabled, !!screen.getByText('翻页需要联网')]).toEqual([true, true])
})

test('ledger entries are named by their reason, and credit batches show their dates', () => {
  const label = (type: string, scene?: string) => describeEntry({ type, scene }).label
  expect([label('consume', 'new'), label('reward', 'invite'), label('gift')]).toEqual(['AI 功能', '奖励', 'gift'])
  const batch = { kind: 'monthly', label: '', amount: 100, remaining: 130, createdAt: '2026-03-01' }
  expect(describeBatch(batch)).toEqual({ used: 0, detail: '' })
  expect(describeBatch({ ...batch, remaining: 0, expiresAt: '2027-04-01' }).detail).toBe('4月1日作废 · 已用完')
})
