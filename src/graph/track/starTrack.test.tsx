import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { MilestonesApi } from '@/services/MilestonesApi'
import { createTestServer } from '../../../server/testServer'
import { parseTags } from './milestoneTexts'
import { StarTrack } from './StarTrack'

test.each([
  ['产品, 产品，版本、复盘 x', ['产品', '版本', '复盘']],
  ['长'.repeat(20), ['长'.repeat(12)]],
  [' ，, ', []],
])('the tags %j', (text, tags) => expect(parseTags(text)).toEqual(tags))

test('after a failed load the track comes when it is opened anew; tags that were emptied are gone', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  const user = await signInTo(server)
  await MilestonesApi.create({ title: '发布', date: '2026-03-05', category: 'milestone', tags: ['产品'] })
  server.fail({ path: '/milestones', status: 500, times: 1 })
  const page = (active: boolean) => (
    <PageActivityProvider active={active} kind="segment">
      <StarTrack />
    </PageActivityProvider>
  )
  const { rerender } = render(page(true))
  await screen.findByText('星轨加载失败，请稍后重试')
  rerender(page(false))
  rerender(page(true))
  await screen.findByText('已提炼 1 个星轨节点')

  fireEvent.click(screen.getByRole('button', { name: '编辑星轨节点' }))
  fireEvent.change(await screen.findByTestId('milestone-node-tags'), { target: { value: '' } })
  fireEvent.click(screen.getByTestId('milestone-node-save'))
  await waitFor(() => expect(server.records('milestones', user.id)).toMatchObject([{ title: '发布', tags: [] }]))
  await waitFor(() => expect(screen.queryByText('产品')).toBeNull())
})
