import { fireEvent, render, screen } from '@testing-library/react'
import { Toaster } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { SystemApi } from '@/services/SystemApi'
import { growthOf } from '../../../server/growth/growthOf'
import { rewardItemsOf } from '../../../server/growth/rewards'
import { createTestServer } from '../../../server/testServer'
import { RewardPoolPage } from './RewardPoolPage'
import { redeemReward } from './useRewardPool'

test('the balance is updated when the user returns, and after a refused redemption', async () => {
  const server = createTestServer()
  const { id } = await signInTo(server)
  const growth = growthOf(server.world, id)
  growth.earnCoins(70)
  const tea = { icon: '🧋', title: '喝一杯奶茶', description: '', imageFileId: '', cost: 30, repeatable: true }
  rewardItemsOf(server.world).insert(id, { ...tea, redeemedCount: 0, status: 'active' })
  render(<RewardPoolPage />)
  await screen.findByText('70 星币')
  growth.spendCoins(20)
  fireEvent.focus(window)
  await screen.findByText('50 星币')
  growth.spendCoins(40)
  fireEvent.click(screen.getByRole('button', { name: '兑换喝一杯奶茶' }))
  fireEvent.click(await screen.findByRole('button', { name: '确认兑换' }))
  await screen.findByText('10 星币')
})

test('a redemption whose response was lost counts as successful, but one that never reached the server does not', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  const user = await signInTo(server)
  growthOf(server.world, user.id).earnCoins(100)
  const reward = await SystemApi.createRewardItem({
    icon: '🧋',
    title: '喝一杯奶茶',
    cost: 30,
    repeatable: true,
    clientId: 'tea',
  })

  const late = { path: '/system/rewards', method: 'POST', status: 504, times: 1 }
  server.fail(late)
  await expect(redeemReward(reward)).rejects.toThrow()
  server.fail({ ...late, applied: true })
  await redeemReward(reward)
  expect((await SystemApi.getProfile()).starCoins).toBe(70)
})

test('a double click on a suggestion adds the reward once', async () => {
  await signInTo(createTestServer())
  render(
    <>
      <RewardPoolPage />
      <Toaster />
    </>,
  )
  const suggestion = await screen.findByRole('button', { name: /喝一杯奶茶/ })
  fireEvent.click(suggestion)
  await screen.findByText('奖励已加入')
  fireEvent.click(suggestion)
  await screen.findAllByText('还差 100')
  expect(await SystemApi.listRewardPool()).toHaveLength(1)
})
