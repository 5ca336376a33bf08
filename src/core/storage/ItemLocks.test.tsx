/*
 * Two ItemLocks stand for two windows that share one fake lock manager, and each is asked which
 * items it could take over.
 */
import { ItemLocks } from './ItemLocks'

/** The locks of all windows, as the browser manages them. */
const held: string[] = []
/**
 * A name is held until the promise of its task settles.
 */
const locks = {
  request: async (name: string, _options: object, task: () => Promise<void>) => {
    if (name.endsWith('refused')) throw new DOMException('', 'SecurityError')
    held.push(name)
    await task()
    held.splice(held.indexOf(name), 1)
  },
  query: async () => ({ held: held.map((name) => ({ name })) }),
}

test('another window only takes over items that no window is working on', async () => {
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  const [here, there] = [new ItemLocks('sending:'), new ItemLocks('sending:')]
  const left = (window: ItemLocks) => window.abandoned(['chat', 'refused', 'old'], (id) => id)
  here.begin('chat')
  here.begin('chat')
  here.begin('refused')
  // The refused lock is invisible to the other window, but this one still knows its own item.
  expect([await left(here), await left(there)]).toEqual([['old'], ['refused', 'old']])
  here.end('chat')
  expect(await left(there)).toEqual(['refused', 'old'])
  here.end('chat')
  // The fake gives the name back one microtask after the last `end`.
  await Promise.resolve()
  expect(await left(there)).toEqual(['chat', 'refused', 'old'])
})
