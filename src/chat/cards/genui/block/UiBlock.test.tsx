import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { TrackingApi } from '@/services/TrackingApi'
import { isCatalogComponent } from '../catalog/ChatUiCatalog'
import { ChoiceAnswerProvider } from '../choiceAnswer'
import { GenUiSpecView } from './GenUiSpecView'
import { singleComponentSpec } from './singleComponentSpec'
import { UiBlock } from './UiBlock'

type Element = { type: string; props?: Record<string, unknown>; children?: string[] }

const store = useUiBlockStore.getState()
const show = (elements: Record<string, Element>, root = Object.keys(elements)[0]!) => {
  store.done('block', { root, elements })
  return render(<UiBlock uiId="block" />)
}

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(() => store.clear())

test('a block shows a skeleton until its first part has arrived, then grows', () => {
  const add = (path: string, value: unknown) => JSON.stringify({ op: 'add', path, value })
  store.start('block')
  const { container } = render(<UiBlock uiId="block" />)
  const arrive = (...lines: string[]) => act(() => store.patch('block', lines))
  const isWaiting = () => container.querySelector('[aria-hidden] > .animate-breathe') !== null
  arrive(add('/root', 'card'))
  expect(isWaiting()).toBe(true)
  arrive(add('/elements', {}), add('/elements/card', { type: 'Card', props: { title: '清明' }, children: ['a', 'b'] }))
  expect([isWaiting(), container.textContent]).toEqual([false, '清明'])
  arrive(add('/elements/b', { type: 'Text', props: { text: '买票' } }))
  expect(container.textContent).toBe('清明买票')
})

test('a component that is unknown or fails is left out; the others are shown', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  const { container } = show({
    stack: { type: 'Stack', children: ['new', 'broken', 'bare', 'choice', 'line'] },
    new: { type: 'Hologram', children: ['line'] },
    broken: { type: 'Text', props: { text: { not: 'a text' } } },
    bare: { type: 'List' },
    choice: { type: 'ChatChoice', props: { question: '几点？', options: ['早', '字'.repeat(31)] } },
    line: { type: 'Text', props: { text: '还在' } },
  })
  expect(container.textContent).toBe('还在')
})

test('an answer is sent once; after a failure another one can be sent', async () => {
  let answer: (wasSent: boolean) => void = () => undefined
  const send = vi.fn(() => new Promise<boolean>((resolve) => (answer = resolve)))
  const choice = { type: 'ChatChoice', props: { question: '先做哪件？', options: ['先散步', '先休息'] } }
  store.done('block', { root: 'choice', elements: { choice } })
  const view = (handler: typeof send | null) => (
    <ChoiceAnswerProvider value={handler}>
      <UiBlock uiId="block" />
    </ChoiceAnswerProvider>
  )
  const { rerender } = render(view(null))
  const options = () => screen.getAllByRole<HTMLButtonElement>('button')
  expect(options().every(({ disabled }) => disabled)).toBe(true)

  rerender(view(send))
  fireEvent.click(options()[0]!)
  fireEvent.click(options()[1]!)
  expect([send.mock.calls, options()[0]!.textContent]).toEqual([[['先散步']], '发送中…'])
  await act(async () => answer(false))
  expect(options().map(({ disabled }) => disabled)).toEqual([false, false])
  fireEvent.click(options()[1]!)
  await act(async () => answer(true))
  expect(options().map(({ textContent }) => textContent)).toEqual(['先散步', '已发送：先休息'])
  expect(useUiBlockStore.getState().answers).toEqual({ block: '先休息' })
})

test.each([
  ['/goals?seg=todos', '/goals?seg=todos', undefined],
  ['https://a.cn/x', undefined, 'https://a.cn/x'],
  ['javascript:alert(1)', undefined, undefined],
  ['//a.cn', undefined, undefined],
  ['/\\a.cn', undefined, undefined],
])('a button with the target %s', (value, page, address) => {
  const push = vi.spyOn(appRouter, 'push').mockReturnValue()
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  push.mockClear()
  open.mockClear()
  show({ go: { type: 'Button', props: { label: '去看看', action: 'navigate', value } } })
  fireEvent.click(screen.getByRole('button'))
  expect([push.mock.lastCall?.[0], open.mock.lastCall?.[0]]).toEqual([page, address])
})

test('a decision is sent once and can be undone', async () => {
  const execution = { message: '跑步放到 06:30 了', undoable: true, deepLink: '/todos' }
  const choose = vi.spyOn(TrackingApi, 'chooseDecision').mockResolvedValue({ execution })
  vi.spyOn(TrackingApi, 'undoDecision').mockResolvedValue({ message: '已撤销' })
  const options = ['早上', '傍晚'].map((label) => ({ id: label, label, reason: '' }))
  show({ group: { type: 'ChoiceGroup', props: { decisionId: 'd', options } } })
  screen.getAllByRole('button', { name: '选这个' }).forEach((button) => fireEvent.click(button))
  fireEvent.click(await screen.findByRole('button', { name: '撤销' }))
  expect(await screen.findByText('已撤销')).toBeTruthy()
  expect(screen.getByRole('button', { name: '继续' })).toBeTruthy()
  expect(choose.mock.calls).toEqual([['d', '早上']])
})

test('a single component of the catalogue can be rendered alone', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const metric = singleComponentSpec('Metric', { label: '跑步', value: '28.4' })
  const { container, rerender } = render(<GenUiSpecView spec={metric} />)
  expect(container.textContent).toBe('跑步28.4')
  rerender(<GenUiSpecView spec={singleComponentSpec('metric', {})} />)
  expect(container.textContent).toBe('')
  expect(['Metric', 'metric'].map(isCatalogComponent)).toEqual([true, false])
})

test('the figures of a chart are also available as a table', () => {
  const series = [{ name: '跑步', values: [8.2, 16] }]
  show({ chart: { type: 'Chart', props: { labels: ['一月', '二月'], series } } })
  const row = within(screen.getByRole('table')).getByRole('row', { name: '二月 16' })
  expect(row).toBeTruthy()
})
