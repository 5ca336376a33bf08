/*
 * Renders the companion in a minimal composer and checks what the user would notice: its words,
 * which composer it sits on and how far it rises. Speech is read from the elements with the role
 * `status`, and the rest from the `data-` attributes and the `--free` style of the stage. Timers
 * are fake, so each delay has to be passed explicitly.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { showCompanionSpeech } from '../companionCues'
import { ComposerCompanion, type ComposerCompanionProps } from './ComposerCompanion'

/**
 * The stage finds its dock with `closest('[data-chat-dock]')`, so the wrapper needs this
 * attribute.
 */
const Composer = (props: ComposerCompanionProps) => (
  <div data-chat-dock="panel">
    <ComposerCompanion {...props} />
    <textarea data-chat-input />
  </div>
)
const words = () => screen.queryAllByRole('status').map(({ textContent }) => textContent)
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('IntersectionObserver', undefined)
})
afterEach(() => vi.useRealTimers())

test.each([
  ['browser', true],
  ['browser without storage', false],
])(
  'in a %s the companion says once at each place what can be done there, unless the user is already writing',
  async (_, keeps) => {
    useOnboardingStore.setState({ ownerId: `u-${keeps}` })
    // Nothing reaches the storage in this case, yet a repeated visit must stay silent, so the
    // places already greeted have to be remembered outside it too.
    if (!keeps) vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => undefined)
    const visit = async (scope: string, isWriting = false) => {
      const { unmount } = render(<Composer welcome={{ scope, message: '先把下一步写下来。' }} />)
      // What the companion has said on the last page isn't shown here.
      expect(words()).toEqual([])
      if (isWriting) fireEvent.pointerDown(screen.getByRole('textbox'))
      await pass(400)
      const said = words()
      await pass(4_200)
      expect(words()).toEqual([])
      unmount()
      return said
    }
    // This page is left while its bubble is still showing, which gives the first check in `visit`
    // something to catch.
    const { unmount } = render(<Composer welcome={{ scope: '/notes:diary', message: '想回顾今天？' }} />)
    await pass(400)
    expect(words()).toEqual(['想回顾今天？'])
    unmount()
    expect(await visit('/goals:todos')).toEqual(['先把下一步写下来。'])
    expect(await visit('/goals:todos')).toEqual([])
    expect(await visit('/goals:goals', true)).toEqual([])
    // A welcome that was skipped because the user was writing counts as given and isn't made up
    // for later.
    expect(await visit('/goals:goals')).toEqual([])
  },
)

test('the welcome of one page is not shown on another page that was open before', async () => {
  // `/goals:goals` was already visited in the test above, so a new owner is needed for its welcome
  // to appear again.
  useOnboardingStore.setState({ ownerId: 'u-kept' })
  // Both pages stay mounted and only `active` changes, so the hidden one must hold its welcome
  // back until it is shown.
  const pages = (current: string) =>
    ['/goals:goals', 'notes'].map((scope) => (
      <PageActivityProvider key={scope} active={scope === current}>
        <Composer welcome={{ scope, message: scope }} />
      </PageActivityProvider>
    ))
  const { rerender } = render(pages('/goals:goals'))
  await pass(400)
  expect(words()).toEqual(['/goals:goals'])
  rerender(pages('notes'))
  expect(words()).toEqual([])
  await pass(400)
  expect(words()).toEqual(['notes'])
})

test('of two visible composers, only the one in use has the companion', () => {
  const { container } = render(
    <>
      <Composer />
      <Composer />
    </>,
  )
  const isAway = () =>
    [...container.querySelectorAll('[data-companion]')].map((figure) => figure.matches('[data-away]'))
  // Before either composer is used, the last one has the companion.
  expect(isAway()).toEqual([true, false])
  act(() => screen.getAllByRole('textbox')[0]!.focus())
  expect(isAway()).toEqual([false, true])
  act(() => void showCompanionSpeech('打卡成功，获得 5 积分'))
  // A single entry shows that the composer without the companion doesn't repeat the words.
  expect(words()).toEqual(['打卡成功，获得 5 积分'])
})

test('the companion rises as far as there is free space, which is measured again after scrolling and after a reply', async () => {
  const button = document.createElement('button')
  // Height in pixels above the stage that is free. Without layout the stage's bottom edge is at 0,
  // so a point above it has a negative `y`, and `-y` is its height.
  let freePx = 40
  // Above the free space there is a button, which the companion must not cover.
  document.elementsFromPoint = (_, y) => (-y > freePx ? [button] : [])
  const { container, rerender } = render(<Composer />)
  const free = () => container.querySelector<HTMLElement>('[data-companion]')!.style.getPropertyValue('--free')
  await pass(0)
  expect(free()).toBe('36')
  freePx = 200
  fireEvent.scroll(document)
  await pass(200)
  // Of the 200 px only 94 are used, the full height of the figure.
  expect(free()).toBe('94')
  rerender(<Composer action="think" />)
  // While the companion thinks, the value drops to the 48 px kept free over every composer,
  // although 200 px are free.
  expect(free()).toBe('48')
  // Changed during the thinking, so the 66 below can only come from a new measurement once
  // `action` is gone.
  freePx = 70
  rerender(<Composer />)
  await pass(0)
  expect(free()).toBe('66')
})
