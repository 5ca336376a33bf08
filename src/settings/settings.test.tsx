/*
 * Tests the settings pages for security and navigation as a user would operate them, by label and
 * button. Most tests replace single API methods with spies and pass the user in through
 * `AuthContext`. The test with injected faults runs the real API calls against a test server
 * instead, because it checks how a failed or slow load and a change from another device end up in
 * the stored layout.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { signInTo } from '@/core/session/testSession'
import { AuthApi, type AccountUser } from '@/services/AuthApi'
import { UsersApi } from '@/services/UsersApi'
import { workspaceApi } from '@/services/workspaceApi'
import {
  DEFAULT_NAV_LAYOUT,
  forgetNavLayout,
  normalizeNavLayout,
  useNavLayoutStore,
} from '@/shell/navigation/navLayout'
import { createTestServer } from '../../server/testServer'
import { movePrimary } from './navigation/arrangeNavLayout'
import { NavLayoutSettingsPage } from './navigation/NavLayoutSettingsPage'
import { maskPhone } from './security/PhoneSection'
import { ProfileSecurityPage } from './security/ProfileSecurityPage'

const logout = vi.fn()
const setUser = vi.fn()
/**
 * The cast allows a context with just the fields that these pages need. `setUser` is a mock, so
 * the user on the page stays the same for the whole test, whatever the page stores.
 */
const withUser = (user: Partial<AccountUser>, page: ReactNode) => (
  <AuthContext value={{ user, logout, setUser } as unknown as AuthContextValue}>{page}</AuthContext>
)
const showSecurity = (user: Partial<AccountUser>) => render(withUser(user, <ProfileSecurityPage />))
const write = (label: string, text: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value: text } })

// Puts back the API methods that a test has spied on. The test with the real server relies on
// this, since earlier tests replace the same `UsersApi` methods.
beforeEach(() => vi.restoreAllMocks())

// The last case has ten digits and no plus sign, and is expected to come back unmasked.
test.each([
  ['13812345678', '138****5678'],
  ['+60123456789', '+****6789'],
  ['1234567890', '1234567890'],
])('%s is shown as %s', (phone, shown) => expect(maskPhone(phone)).toBe(shown))

// Each click on save gets one check further: current password, rules for the new one, repetition.
// The final comparison of all calls also proves that the three refused attempts sent nothing, and
// that the repeated password isn't part of the request.
test('a new password is checked before it is sent, and the current one is required', async () => {
  const update = vi.spyOn(AuthApi, 'updatePassword').mockResolvedValue(undefined)
  showSecurity({ hasPassword: true })
  const save = () => fireEvent.click(screen.getByRole('button', { name: '修改密码' }))
  save()
  expect(screen.getByText('请输入当前密码')).toBeTruthy()
  write('当前密码', 'old')
  write('新密码', 'abcdefgh')
  save()
  expect(screen.getByText('新密码不符合要求')).toBeTruthy()
  write('新密码', 'Abcdefg1')
  save()
  expect(screen.getByText('两次输入的密码不一致')).toBeTruthy()
  write('确认新密码', 'Abcdefg1')
  save()
  await screen.findByText('密码修改成功')
  expect(update.mock.calls).toEqual([[{ currentPassword: 'old', newPassword: 'Abcdefg1' }]])
})

// `hasPassword: false` counts as a known answer, so the page shows the password form without
// fetching the account first.
test('after the first password is set, the app knows that the account has one', async () => {
  vi.spyOn(AuthApi, 'updatePassword').mockResolvedValue(undefined)
  showSecurity({ hasPassword: false })
  write('新密码', 'Abcdefg1')
  write('确认新密码', 'Abcdefg1')
  fireEvent.click(screen.getByRole('button', { name: '设置密码' }))
  await screen.findByText('密码设置成功')
  expect(setUser).toHaveBeenCalledWith({ hasPassword: true })
})

test('a page that was opened by a link to its password section can be left without an error', () => {
  // New browsers return a promise.
  Element.prototype.scrollIntoView = vi.fn().mockResolvedValue(undefined)
  window.history.replaceState(null, '', '/profile/security#password')
  // Unmounting is the point of this test, because that is when React calls whatever an effect has
  // returned.
  expect(() => showSecurity({ hasPassword: true }).unmount()).not.toThrow()
})

test('signing out asks for confirmation and opens the login page', async () => {
  showSecurity({ phone: '13812345678' })
  fireEvent.click(screen.getByRole('button', { name: '退出登录' }))
  // The dialog opens even if nothing is unsent, but not until the asynchronous count has finished,
  // hence `findByRole`.
  fireEvent.click(await screen.findByRole('button', { name: '确定退出' }))
  expect([logout.mock.calls.length, window.location.pathname]).toEqual([1, '/login'])
})

test('tabs can be reordered, and the last visible one of a group cannot be hidden', async () => {
  expect(movePrimary(DEFAULT_NAV_LAYOUT, 'star', 'assistant').primary).toEqual([
    'star',
    'assistant',
    'memory',
    'goals',
    'custom',
  ])
  // With `domain` and `track` hidden, `insight` is the last visible tab of its group, so its
  // switch must be disabled. Showing `domain` again leaves two visible tabs and enables it.
  const hidden = normalizeNavLayout({ secondary: { star: { hidden: ['domain', 'track'] } } })
  vi.spyOn(UsersApi, 'getNavLayout').mockResolvedValue(hidden as never)
  const save = vi.spyOn(UsersApi, 'updateNavLayout').mockResolvedValue(undefined as never)
  render(withUser({}, <NavLayoutSettingsPage />))
  await waitFor(() => expect(screen.getByLabelText<HTMLButtonElement>('显示洞察').disabled).toBe(true))
  fireEvent.click(screen.getByLabelText('显示星域'))
  expect(screen.getByLabelText<HTMLButtonElement>('显示洞察').disabled).toBe(false)
  expect(useNavLayoutStore.getState().layout.secondary.star.hidden).toEqual(['track'])
  // The store has the new layout right after the click, whereas the request may follow later, so
  // it is waited for.
  await waitFor(() => expect(save).toHaveBeenCalledTimes(1))
})

// The first case makes the request fail, the second one makes it slow. In both, the page must show
// no switches until the user's own layout has arrived.
test.each([{ status: 503 }, { delay: 100 }])(
  'with %o no default order is shown as the user’s own, and changing one tab keeps all others',
  async (fault) => {
    // The layout lives in a store that outlasts a single test, so what earlier tests left there
    // has to go first.
    forgetNavLayout()
    const server = createTestServer()
    await signInTo(server)
    const arranged = normalizeNavLayout({ primary: ['star', 'goals'], secondary: { memory: { hidden: ['diary'] } } })
    await UsersApi.updateNavLayout(arranged)
    // Set after the arranged layout was saved, and limited to one GET. The retry and the later
    // updates therefore get through.
    server.fail({ path: '/users/me/nav-layout', method: 'GET', times: 1, ...fault })
    render(withUser({}, <NavLayoutSettingsPage />))
    expect(screen.queryAllByRole('switch')).toEqual([])
    // Just the failed request needs a retry. The delayed one finishes by itself.
    if (fault.status) fireEvent.click(await screen.findByRole('button', { name: '重试' }))
    const own = await screen.findByLabelText('显示洞察')

    // Another device changes the layout while this page is open.
    await UsersApi.updateNavLayout({ ...arranged, primary: ['goals', 'star'] })
    // The saved result must combine both devices: the order `goals`, `star` from the other one,
    // the hidden `insight` from this click, and `diary`, which was hidden before. The three
    // primary tabs that neither list named follow at the end.
    fireEvent.click(own)
    await waitFor(async () =>
      expect(await UsersApi.getNavLayout()).toMatchObject({
        primary: ['goals', 'star', 'assistant', 'memory', 'custom'],
        secondary: { memory: { hidden: ['diary'] }, star: { hidden: ['insight'] } },
      }),
    )
  },
)

test('a page of the user’s workspace can be hidden, even if no page was arranged before', async () => {
  // Ids and labels count from 0, so the nine pages are `p0` to `p8`, and 页面 8 is the last one.
  const pages = Array.from({ length: 9 }, (_, at) => ({ id: `p${at}`, label: `页面 ${at}` }))
  vi.spyOn(workspaceApi, 'read').mockResolvedValue({ id: 'w', active: { spec: { pages } }, generations: [] } as never)
  // An empty object stands for a user who has never arranged anything.
  vi.spyOn(UsersApi, 'getNavLayout').mockResolvedValue({} as never)
  vi.spyOn(UsersApi, 'updateNavLayout').mockResolvedValue(undefined as never)
  render(withUser({ id: 'u' }, <NavLayoutSettingsPage />))
  fireEvent.click(await screen.findByLabelText('显示页面 1'))
  expect(useNavLayoutStore.getState().layout.secondary.custom.hidden).toEqual(['p1'])
  expect(screen.getByLabelText<HTMLButtonElement>('显示页面 8').disabled).toBe(true)
})
