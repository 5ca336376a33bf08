import { followPress } from './followPress'

test('near the edge of the window the page scrolls along, not the small panel that is dragged from', async () => {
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
  const at = (type: string, clientY: number) =>
    Object.assign(new MouseEvent(type, { clientX: 10, clientY }), { pointerId: 1, pointerType: 'mouse' })
  const press = at('pointerdown', 100) as unknown as PointerEvent
  followPress(press, card, { ground, onMove: () => true, onDrop: () => true, onEnd: () => undefined })
  window.dispatchEvent(at('pointermove', window.innerHeight - 10))
  await vi.waitFor(() => expect(scrolled).toHaveBeenCalled())
  window.dispatchEvent(at('pointerup', window.innerHeight - 10))
  expect(new Set(scrolled.mock.calls.flat())).toEqual(new Set(['page']))
})
