/*
 * Checks which response wins when requests of `SidebarFeed` overlap. The task requests stay open
 * until the test answers them, so it can choose their order.
 */
import { DailyDigestApi } from '@/services/DailyDigestApi'
import { GroupsApi } from '@/services/GroupsApi'
import { RemoteJobsApi, type RemoteJobListPage } from '@/services/RemoteJobsApi'
import { TrackingApi } from '@/services/TrackingApi'
import { SidebarFeed } from './SidebarFeed'

test('late responses of a load or a poll do not replace newer ones', async () => {
  vi.spyOn(GroupsApi, 'getGroups').mockResolvedValue({ groups: [] })
  vi.spyOn(GroupsApi, 'getBadge').mockResolvedValue({ unreadCount: 0, pendingInviteCount: 0, total: 0 })
  vi.spyOn(TrackingApi, 'getBriefings').mockResolvedValue([])
  vi.spyOn(DailyDigestApi, 'list').mockResolvedValue([])
  // One entry for each `list` call, in call order.
  const answers: ((title: string) => void)[] = []
  vi.spyOn(RemoteJobsApi, 'list').mockImplementation(
    () =>
      new Promise<RemoteJobListPage>((resolve) => {
        answers.push((title) => resolve({ jobs: [{ id: title, title, status: 'running', createdAt: '' }] }))
      }),
  )
  const feed = new SidebarFeed()
  const shown = () => feed.getState().tasks?.map(({ title }) => title)

  // These take the task request numbers 1, 2 and 3. Answer 1 belongs to an outdated load, so it is
  // dropped and loading goes on. The poll answers after request 3 was applied, and 2 < 3 drops it.
  const runs = [feed.load(), feed.pollTasks(), feed.load()]
  answers[0]!('first load')
  await runs[0]
  expect([shown(), feed.getState().isLoading]).toEqual([undefined, true])
  answers[2]!('second load')
  await runs[2]
  answers[1]!('old poll')
  await runs[1]
  expect([shown(), feed.getState().isLoading]).toEqual([['second load'], false])
})
