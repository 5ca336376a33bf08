import { render, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { pluginSkillRoutes } from '@/plugins/core/findPlugins'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { growthOf } from '../../../server/growth/growthOf'
import { createTestServer } from '../../../server/testServer'
import { SkillLocksHost } from './SkillLocksHost'
import { skillOfPath } from './skillOfPath'
import { MAY_BE_LOCKED } from './SkillRouteGuard'
import { useSkillsStore } from './useSkillsStore'

const server = createTestServer()
const fetched = vi.fn<typeof fetch>((...request) => server.fetch(...request))

async function signIn(phone: string): Promise<string> {
  const { token, user } = await server.signIn(phone)
  localStorage.setItem('userId', user.id)
  apiClient.setToken(token)
  return user.id
}
beforeEach(() => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', fetched)
})

test.each([
  ['/health/', 'health'],
  ['/healthy', undefined],
  ['/workout/play', 'workout'],
  ['/workout/share', undefined],
  ['/workout/share/abc', undefined],
  ['/p/habits', 'habits'],
  ['/finance/old', 'finance'],
])('%s needs the skill %s', (path, skill) => expect(skillOfPath(path)).toBe(skill))

test('all addresses that a plug-in locks are covered by MAY_BE_LOCKED', () => {
  const prefixes = pluginSkillRoutes().map(({ prefix }) => prefix)
  expect(prefixes.filter((prefix) => !MAY_BE_LOCKED.test(prefix))).toEqual([])
})

test('simultaneous calls share one request, the next user gets their own list, and without a list nothing is locked', async () => {
  const { fetchSkills } = useSkillsStore.getState()
  growthOf(server.world, await signIn('13800000001')).lock('训练')
  await Promise.all(Array.from({ length: 10 }, () => fetchSkills(true)))
  expect(fetched).toHaveBeenCalledTimes(1)
  expect(['workout', 'graph', 'unknown'].map(useSkillsStore.getState().isLocked)).toEqual([true, false, false])

  // A response that arrives after the end of the session is ignored.
  const late = fetchSkills(true)
  clearAtSessionEnd('traces')
  await late
  expect(useSkillsStore.getState()).toMatchObject({ skills: [], loaded: false })

  await signIn('13800000002')
  const stop = server.fail({ path: '/system/skills', status: 500 })
  await fetchSkills()
  expect(useSkillsStore.getState()).toMatchObject({ failed: true, loaded: false })
  stop()
  await fetchSkills(true)
  expect(useSkillsStore.getState().isLocked('workout')).toBe(false)
})

test('a locked skill is unlocked as soon as the user has enough growth', async () => {
  clearAtSessionEnd('traces')
  const growth = growthOf(server.world, await signIn('13800000003'))
  growth.lock('训练')
  render(
    <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>
      <SkillLocksHost />
    </AuthContext>,
  )
  const locked = () => useSidebarSources.getState().lockedSkills
  await waitFor(() => expect(locked()).toEqual(['workout']))
  growth.grow(100, '做完一个任务')
  recordsChanged('system')
  await waitFor(() => expect(locked()).toEqual([]))
})
