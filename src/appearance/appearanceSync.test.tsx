import { setCompanionCharacter, useCompanionPreferences } from '@/companion/companionPreferences'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { testThemeSpec } from '@/shell/theme/testTheme'
import { useThemeStore } from '@/shell/theme/themeStore'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { createTestServer } from '../../server/testServer.ts'
import { currentAppearance, DEFAULT_APPEARANCE, type AppearanceSettings } from './accountAppearance'
import { companionChoice as companions } from './companionChoice'
import { createAppearanceSync } from './createAppearanceSync'

const APPEARANCE = '/users/me/appearance'
const THEME = { name: '夜潮', spec: testThemeSpec({ glass: true, markdown: 'classic' }) }

let server: ReturnType<typeof createTestServer>
let stopLast = () => {}

beforeEach(() => {
  server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  localStorage.clear()
})
afterEach(() => {
  stopLast()
  vi.restoreAllMocks()
})

/**
 * Opens the app as a user. `isConfirmed` is false while the server has not confirmed the session, for example offline.
 */
function open({ token, user }: { token: string; user: { id: string } }, { isConfirmed = true } = {}) {
  stopLast()
  localStorage.setItem('token', token)
  const sync = createAppearanceSync(user.id, token, { companions, isConfirmed })
  stopLast = sync.dispose
  return sync
}
/** Resets the device, so that it counts as another one. */
function anotherDevice() {
  stopLast()
  localStorage.clear()
  useThemeStore.setState({ theme: 'purple', glass: true, custom: null, _appearanceOwnerId: null })
  useMarkdownThemeStore.getState().setMdTheme('default')
  useCompanionPreferences.setState({ characters: {} })
}
const look = () => useThemeStore.getState()

async function call<Answer>(token: string, method: string, path: string, body?: object): Promise<Answer> {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
  return (await answer.json()) as Answer
}
const account = (token: string) => call<{ theme: AppearanceSettings | null }>(token, 'GET', APPEARANCE)

test('a palette that is chosen before the sync code has loaded is kept, and reaches the account', async () => {
  const ann = await server.signIn()
  const inAccount = async () => (await account(ann.token)).theme?.palette
  await open(ann).refresh()
  look().setTheme('rose')
  await vi.waitFor(async () => expect(await inAccount()).toBe('rose'))
  stopLast()
  look().setTheme('forest')
  open(ann)
  await vi.waitFor(async () => expect(await inAccount()).toBe('forest'))
  expect(look().theme).toBe('forest')
})

test('a palette that is chosen offline is applied at once, and reaches the account and another device later', async () => {
  const ann = await server.signIn()
  await open(ann, { isConfirmed: false }).refresh()
  look().setTheme('forest')
  expect(document.documentElement.dataset.theme).toBe('forest')
  expect((await account(ann.token)).theme).toBeNull()

  await open(ann).refresh()
  expect((await account(ann.token)).theme).toMatchObject({ palette: 'forest' })
  expect(Object.keys(localStorage).filter((key) => key.includes('pending'))).toEqual([])

  anotherDevice()
  await open(ann).refresh()
  expect(look().theme).toBe('forest')
})

test('a chosen companion appears on the user’s other devices, but not for other users', async () => {
  const [ann, bob] = [await server.signIn(), await server.signIn('13900000000')]
  useOnboardingStore.getState().bindUser(ann.user.id)
  await open(ann).refresh()
  setCompanionCharacter('cat')
  await vi.waitFor(async () => expect(await account(ann.token)).toMatchObject({ companion: 'cat' }))

  anotherDevice()
  await open(bob).refresh()
  await open(ann).refresh()
  expect(useCompanionPreferences.getState().characters).toEqual({ [ann.user.id]: 'cat' })
})

test.each([{ status: 503 }, { delay: 100 }])(
  'when the first request gets %o, changing one setting keeps the others in the account',
  async (fault) => {
    const ann = await server.signIn()
    await call(ann.token, 'PATCH', APPEARANCE, {
      theme: { ...DEFAULT_APPEARANCE, palette: 'light', markdown: 'digest' },
    })
    server.fail({ path: APPEARANCE, method: 'GET', times: 1, ...fault })
    const sync = open(ann)
    const reading = sync.refresh()
    look().setGlass(false)
    await reading
    await sync.refresh()
    const expected = { palette: 'light', markdown: 'digest', glass: false }
    await vi.waitFor(async () => expect((await account(ann.token)).theme).toMatchObject(expected))
    await vi.waitFor(() => expect(currentAppearance()).toMatchObject(expected))
  },
)

test('a choice that is made while the previous one is being sent is sent afterwards', async () => {
  const ann = await server.signIn()
  const sync = open(ann)
  await sync.refresh()
  server.fail({ path: APPEARANCE, delay: 30, times: 1 })
  look().setTheme('amber')
  look().setTheme('rose')
  await vi.waitFor(async () => expect((await account(ann.token)).theme).toMatchObject({ palette: 'rose' }))
  expect(look().theme).toBe('rose')
})

test('a choice that cannot be sent shows one error, is kept, and is not replaced by that of the account', async () => {
  const ann = await server.signIn()
  const complain = vi.spyOn(earlyToast, 'error')
  const sync = open(ann)
  await sync.refresh()
  await call(ann.token, 'PATCH', APPEARANCE, { theme: { ...DEFAULT_APPEARANCE, palette: 'crimson' } })
  const mend = server.fail({ path: APPEARANCE, status: 500 })
  look().setTheme('light')
  await vi.waitFor(() => expect(complain).toHaveBeenCalled())
  await sync.refresh()
  expect(complain).toHaveBeenCalledExactlyOnceWith('外观暂未同步', { description: '已在本机生效，稍后自动重试。' })
  mend()
  await open(ann).refresh()
  expect(look().theme).toBe('light')
  expect((await account(ann.token)).theme).toMatchObject({ palette: 'light' })
})

test('changes that a tab had not sent when it was closed are sent by another tab', async () => {
  const ann = await server.signIn()
  const sync = open(ann)
  look().setTheme('rose')
  await vi.waitFor(async () => expect((await account(ann.token)).theme?.palette).toBe('rose'))
  await vi.waitFor(() => expect(sync['isRunning']).toBe(false))
  const left = { theme: { palette: 'amber' } }
  localStorage.setItem(`velmorine:appearance-pending:${ann.user.id}`, JSON.stringify(left))
  await sync.refresh()
  expect([(await account(ann.token)).theme?.palette, look().theme]).toEqual(['amber', 'amber'])
})

test('the next user of the device gets the default appearance', async () => {
  const ann = await server.signIn()
  await open(ann).refresh()
  look().setGlass(false)
  look().setTheme('rose')
  const bob = await server.signIn('13900000000')
  await open(bob).refresh()
  expect(currentAppearance()).toEqual(DEFAULT_APPEARANCE)
  expect((await account(bob.token)).theme).toBeNull()
})

test('the custom theme of the account is loaded, and after its deletion only the palette remains', async () => {
  const ann = await server.signIn()
  const { id } = await call<{ id: string }>(ann.token, 'POST', '/users/me/themes', THEME)
  const chosen = { palette: 'amber', customThemeId: id, customGlass: false, customMarkdown: 'digest' }
  await call(ann.token, 'PATCH', APPEARANCE, { theme: { ...DEFAULT_APPEARANCE, ...chosen } })
  await open(ann).refresh()
  expect(look().custom).toMatchObject({ id, name: '夜潮', userId: ann.user.id, spec: { glass: false } })
  expect(currentAppearance()).toMatchObject(chosen)

  anotherDevice()
  await call(ann.token, 'DELETE', `/users/me/themes/${id}`)
  await open(ann).refresh()
  expect(look()).toMatchObject({ custom: null, theme: 'amber' })
})
