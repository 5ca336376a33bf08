import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { DetailPane } from './DetailPane'
import { useDetailPaneStore } from './detailPaneStore'
import type { DetailPaneEntry } from './paneEntry'
import { usePaneTitle } from './usePaneTitle'

const file = (name: string, vaultMode?: boolean): DetailPaneEntry => ({
  kind: 'file',
  fileId: name,
  filename: name,
  vaultMode,
})
const shown = () => screen.queryByRole('heading')?.textContent
const paneInAddress = () => new URLSearchParams(window.location.search).get('pane')
const press = (key: string, target: Element = document.body) =>
  fireEvent.keyDown(target, { key, ctrlKey: key === '\\' })

beforeEach(() => {
  useDetailPaneStore.getState().close()
  window.history.replaceState(null, '', '/notes?seg=diary')
})

test('a URL restores a record, and closing the pane returns the focus to its opener', async () => {
  window.history.replaceState(null, '', '/notes?seg=diary&pane=entity:diary:42#top')
  render(
    <>
      <button>row</button>
      <input aria-label="field" />
      <DetailPane />
    </>,
  )
  expect([shown(), paneInAddress()]).toEqual(['日记', 'entity:diary:42'])
  renderHook(() => usePaneTitle('42', '去看海'))
  expect([shown(), paneInAddress()]).toEqual(['去看海', 'entity:diary:42'])
  press('Escape', screen.getByLabelText('field'))
  expect(screen.getByRole('complementary')).toBeTruthy()
  press('\\', screen.getByLabelText('field'))
  expect(screen.queryByRole('complementary')).toBeNull()
  expect(window.location.search + window.location.hash).toBe('?seg=diary#top')

  screen.getByText('row').focus()
  act(() => useDetailPaneStore.getState().open(file('a.pdf')))
  screen.getByRole('button', { name: '放大' }).focus()
  fireEvent.click(screen.getByRole('button', { name: '关闭详情面板' }))
  expect(document.activeElement).toBe(screen.getByText('row'))
})

test('a reload restores a file, which a URL alone can not', () => {
  const address = '/drive?tab=all&pane=file:a.pdf'
  window.history.replaceState(null, '', address)
  const { unmount } = render(<DetailPane />)
  expect(shown()).toBeUndefined()
  unmount()

  window.history.replaceState({ detailPane: file('a.pdf') }, '', address)
  render(<DetailPane />)
  expect([shown(), paneInAddress()]).toEqual(['a.pdf', 'file:a.pdf'])
})

test('Escape exits full screen, then goes back, then closes; the history is updated, but never with a private file', () => {
  render(<DetailPane />)
  const { push, close } = useDetailPaneStore.getState()
  act(() => ['a.pdf', 'b.pdf'].forEach((name) => push(file(name))))
  fireEvent.click(screen.getByRole('button', { name: '放大' }))
  expect(screen.getByRole('button', { pressed: true }).title).toBe('退出放大（Esc）')
  const steps = [1, 2, 3].map(() => {
    press('Escape')
    return [useDetailPaneStore.getState().stack.length, paneInAddress()]
  })
  expect(steps).toEqual([
    [2, 'file:b.pdf'],
    [1, 'file:a.pdf'],
    [0, null],
  ])

  act(() => push(file('c.pdf')))
  fireEvent.click(screen.getByRole('button', { name: '放大' }))
  window.history.pushState(null, '')
  fireEvent.popState(window)
  act(() => push(file('d.pdf')))
  expect([shown(), screen.queryByRole('button', { pressed: true })]).toEqual(['d.pdf', null])
  act(close)

  act(() => push(file('secret.pdf', true)))
  expect([shown(), JSON.stringify(window.history.state), paneInAddress()]).toEqual([
    'secret.pdf',
    expect.not.stringContaining('secret'),
    null,
  ])
  act(close)
})
