import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useLocation } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { Input } from '@/ui/form/Input'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { CommandPaletteHost } from './CommandPaletteHost'
import { buildCommandPaletteItems, filterCommandPaletteItems } from './commands'
import { readRecentRoutes } from './recentRoutes'

const left = vi.fn()
const find = (query: string) => filterCommandPaletteItems(buildCommandPaletteItems({}), query).map(({ label }) => label)

test('the palette lists every page once, with the recently opened ones first', () => {
  const all = buildCommandPaletteItems({})
  expect(all.filter(({ group }) => group === '导航')).toHaveLength(23)
  expect(all.filter(({ label }) => /^[a-z ]+$/.test(label))).toEqual([])
  const items = buildCommandPaletteItems({
    recentHrefs: ['/goals?seg=todos', '/nowhere', '/goals?seg=todos', '/profile/theme'],
  })
  expect(items.slice(0, 3).map(({ id, hint }) => `${id} ${hint}`)).toEqual([
    'recent:nav:goals:todos 待办',
    'recent:page:/profile/theme 主题与排版',
    'nav:assistant:home 助理 · /',
  ])
  expect([items.length, items.some(({ id }) => id === 'nav:goals:todos')]).toEqual([all.length, false])
  expect([find(' OKR '), find('/pages'), find('/system')]).toEqual([['定一个目标'], ['网页阅读', '网页列表'], []])
  expect(find('detail')).toEqual([])
})

test('a shortcut opens it, every change of page closes it, and only pages are remembered', async () => {
  const Host = () => <CommandPaletteHost path={useLocation()[0]} />
  const palette = () => screen.queryByRole('dialog', { name: '命令面板' })
  const go = (address: string) => act(async () => appRouter.push(address))
  appRouter.push('/goals?pane=entity:goal:1')
  render(<Host />)
  for (const segment of ['tasks', 'todos', 'habits']) await go(`/goals?seg=${segment}`)
  fireEvent.keyDown(window, { key: 'k', ctrlKey: true, isComposing: true })
  expect(palette()).toBeNull()
  fireEvent.keyDown(window, { key: 'K', metaKey: true })
  expect(await screen.findByRole('dialog')).toBeTruthy()
  await go('/drive')
  expect(palette()).toBeNull()
  await go('/goals?seg=todos')
  expect([palette(), readRecentRoutes()]).toEqual([null, ['/goals?seg=todos', '/drive', '/goals']])

  fireEvent.keyDown(window, { key: 'k', ctrlKey: true })
  const field = await screen.findByRole('combobox')
  const selected = () => screen.queryByRole('option', { selected: true })?.dataset.commandId
  const press = (key: string) => fireEvent.keyDown(field, { key })
  expect(selected()).toBe('recent:nav:goals:todos')
  fireEvent.change(field, { target: { value: '没有这一页' } })
  press('Enter')
  expect(screen.getByText('没有匹配的命令')).toBeTruthy()
  fireEvent.change(field, { target: { value: '切换列表' } })
  press('ArrowUp')
  press('Enter')
  expect([palette(), document.documentElement.dataset.density, window.location.pathname]).toEqual([
    null,
    'compact',
    '/goals',
  ])
})

test.each([
  [
    'a form',
    <BottomSheet key="form" open onClose={() => left()} title="创建待办">
      <Input aria-label="标题" />
    </BottomSheet>,
  ],
  [
    'a question',
    <DeleteConfirmDialog key="question" open onOpenChange={() => left()} title="删除待办" onConfirm={() => left()} />,
  ],
])('above %s only the palette receives keys, and it returns the focus when it closes', async (_, beneath) => {
  left.mockReset()
  render(
    <>
      {beneath}
      <CommandPaletteHost path="/goals" />
    </>,
  )
  const before = await waitFor(() => {
    const { activeElement } = document
    if (activeElement === document.body) throw new Error('not yet')
    return activeElement
  })
  fireEvent.keyDown(before!, { key: 'k', ctrlKey: true })
  const field = await screen.findByRole('combobox')
  await waitFor(() => expect(document.activeElement).toBe(field))
  // The dialog below tries to take back the focus.
  fireEvent.focusIn(field)
  expect(document.activeElement).toBe(field)
  fireEvent.keyDown(field, { key: 'Escape' })
  await waitFor(() => expect(screen.queryByRole('combobox')).toBeNull())
  await waitFor(() => expect(document.activeElement).toBe(before))
  expect(left).not.toHaveBeenCalled()
})
