/*
 * Checks with real timers that loading runs at once at rest or at low speed, and waits during fast
 * scrolling.
 */
import { afterFastScroll } from './scrollSpeed'

test('elements that pass during fast scrolling are loaded after it, unless they have been removed by then', async () => {
  const list = document.body.appendChild(document.createElement('div'))
  const loaded: string[] = []
  const load = (name: string) => afterFastScroll(list, () => loaded.push(name))
  const scrollBy = async (distance: number) => {
    list.scrollTop += distance
    list.dispatchEvent(new Event('scroll'))
    // This pause sets the speed: 10 px in about 20 ms is 0.5 px per ms, 2000 px is 100.
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  load('at rest')
  await scrollBy(10)
  await scrollBy(10)
  load('slowly')
  expect(loaded).toEqual(['at rest', 'slowly'])

  await scrollBy(2000)
  const leave = load('gone')
  load('stays')
  await scrollBy(2000)
  leave()
  expect(loaded).toHaveLength(2)
  await vi.waitFor(() => expect(loaded).toEqual(['at rest', 'slowly', 'stays']))
})
