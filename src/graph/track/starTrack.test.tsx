import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { MilestonesApi } from '@/services/MilestonesApi'
import { createTestServer } from '../../../server/testServer'
import { parseTags } from './milestoneTexts'
import { StarTrack } from './StarTrack'

test.each([
  ['产品, 产品，版本、复盘 x', ['产品', '版本', '复盘']],
  ['长'.repeat(20), ['长'.repeat(12)]],
  ['一二三四五六七八九十甲🌊乙', ['一二三四五六七八九十甲🌊']],
  [' ，, ', []],
])('the tags %j', (text, tags) => expect(parseTags(text)).toEqual(tags))

test('after a failure the track is loaded at the next visit; cleared tags are removed', async () => {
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

const write = (field: string, value: string) =>
  fireEvent.change(screen.getByTestId(`milestone-node-${field}`), { target: { value } })
const save = () => fireEvent.click(screen.getByTestId('milestone-node-save'))

test('an open form stays while the list fails to load, and a lost response creates no duplicate', async () => {
  const server = createTestServer()
  const user = await signInTo(server)
  render(<StarTrack />)
  fireEvent.click((await screen.findAllByText('新建节点'))[0]!)
  write('title', '发布 v1')
  server.fail({ path: '/milestones', method: 'GET', status: 500 })
  await act(() => clearAllData())
  await act(async () => recordsChanged('milestones'))
  server.fail({ path: '/milestones', method: 'POST', drop: true, applied: true, times: 2 })
  save()
  await screen.findByText(/可能已经完成/)
  write('title', '发布 v2')
  save()
  await waitFor(() => expect(screen.queryByTestId('milestone-node-title')).toBeNull())
  expect(server.records('milestones', user.id)).toMatchObject([{ title: '发布 v2' }])
})

test('if two devices edit the same milestone, both changes are kept', async () => {
  const server = createTestServer()
  const user = await signInTo(server)
  const { id } = await MilestonesApi.create({ title: '发布', date: '2026-03-05', category: 'milestone' })
  render(<StarTrack />)
  fireEvent.click(await screen.findByRole('button', { name: '编辑星轨节点' }))
  await MilestonesApi.update(id, { category: 'learning' })
  write('description', '熬了三个晚上')
  save()
  const both = { category: 'learning', description: '熬了三个晚上' }
  await waitFor(() => expect(server.records('milestones', user.id)).toMatchObject([both]))
})

test('a double tap on the delete button deletes only one milestone', async () => {
  const server = createTestServer()
  const user = await signInTo(server)
  for (const title of ['一', '二', '三']) await MilestonesApi.create({ title, date: '2026-03-05', category: 'emotion' })
  render(<StarTrack />)
  const firstBin = async () => (await screen.findAllByRole('button', { name: '删除星轨节点' }))[0]!
  fireEvent.click(await firstBin())
  await screen.findByText('已提炼 2 个星轨节点')
  // The next milestone has moved to the same place, so the second tap hits its delete button. This must do nothing.
  fireEvent.click(await firstBin())
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(server.records('milestones', user.id)).toHaveLength(2)
})
