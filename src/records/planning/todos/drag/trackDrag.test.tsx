import { trackDrag } from './trackDrag'

const at = (type: string, clientY: number, pointerType = 'mouse') =>
  Object.assign(new MouseEvent(type, { clientX: 10, clientY }), {
    pointerId: 1,
    pointerType,
  }) as unknown as PointerEvent

afterEach(() => {
  vi.useRealTimers()
})

test('dragging near the edge of the window scrolls the page, not the small panel where the drag began', async () => {
  const page = document.createElement('div')
  page.style.overflowY = 'auto'
  page.innerHTML = '<div style="overflow-y: auto"><p>买牛奶</p></div><section></section>'
  document.body.append(page)
  const [panel, ground] = [...page.children] as [HTMLElement, HTMLElement]
  const card = panel.querySelector('p')!
  card.setPointerCapture = () => undefined
  const scrolled = vi.fn()
  page.scrollBy = () => scrolled('page')
  panel.scrollBy = () => scrolled('panel')
  trackDrag(at('pointerdown', 100), card, { ground, onMove: () => true, onDrop: () => true, onEnd: () => undefined })
  window.dispatchEvent(at('pointermove', window.innerHeight - 10))
  await vi.waitFor(() => expect(scrolled).toHaveBeenCalled())
  window.dispatchEvent(at('pointerup', window.innerHeight - 10))
  expect(new Set(scrolled.mock.calls.flat())).toEqual(new Set(['page']))
})

test.each(['mouse', 'touch'])('a %s press that moves only a little is not a drag and drops nothing', (pointer) => {
  vi.useFakeTimers()
  const card = document.createElement('div')
  card.setPointerCapture = () => undefined
  const onDrop = vi.fn(() => true)
  const dragTo = (clientY: number) => {
    const press = at('pointerdown', 100, pointer)
    trackDrag(press, card, { ground: card, onMove: () => false, onDrop, onEnd: () => undefined })
    vi.advanceTimersByTime(300)
    for (const type of ['pointermove', 'pointerup']) window.dispatchEvent(at(type, clientY, pointer))
  }
  dragTo(106)
  expect(onDrop).not.toHaveBeenCalled()
  dragTo(111)
  expect(onDrop).toHaveBeenCalledOnce()
})
