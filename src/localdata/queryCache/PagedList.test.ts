import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { invalidateLocalFirst } from './localFirst'
import { hasMorePages, PagedList, type PagedListConfig } from './PagedList'
import { recordsChanged } from './recordsChanged'

interface Letter {
  id: string
}

let atServer: string[] = []
const asked: (string | undefined)[] = []

/** Two letters a page; each page says behind which one the next begins. */
const LETTERS: PagedListConfig<Letter> = {
  domain: 'letters',
  op: 'list',
  pageSize: 2,
  getId: ({ id }) => id,
  fetchPage: async (_page, pageSize, cursor) => {
    asked.push(cursor)
    const from = cursor ? atServer.indexOf(cursor) + 1 : 0
    const ids = atServer.slice(from, from + pageSize)
    const hasMore = from + pageSize < atServer.length
    return { items: ids.map((id) => ({ id })), nextCursor: hasMore ? ids.at(-1)! : null }
  },
}

const open = () => {
  const list = new PagedList(LETTERS)
  const close = list.subscribe(() => undefined)
  const shows = (letters: string) =>
    vi.waitFor(() => {
      const { items, loading } = list.getState()
      expect([loading, items.map(({ id }) => id).join('')]).toEqual([false, letters])
    })
  return { list, close, shows }
}
const goOffline = () => vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)

beforeEach(async () => {
  await invalidateLocalFirst(['letters'])
  atServer = ['a', 'b', 'c', 'd', 'e']
  asked.length = 0
})
afterEach(() => vi.restoreAllMocks())

test('a list goes on where its last page ended, to the end, and does so without a link too', async () => {
  const visit = open()
  await visit.shows('ab')
  await visit.list.loadMore()
  await visit.list.loadMore()
  await visit.shows('abcde')
  expect(hasMorePages(visit.list.getState())).toBe(false)
  expect(asked).toEqual([undefined, 'b', 'd'])
  visit.close()

  goOffline()
  const { list, close, shows } = open()
  await shows('ab')
  await list.loadMore()
  await list.loadMore()
  await shows('abcde')
  close()
})

test('what is taken out of one list is gone from the others and from the device', async () => {
  const [one, other] = [open(), open()]
  await one.shows('ab')
  await other.shows('ab')
  await one.list.loadMore()
  await one.list.remove(['b', 'c'])
  await one.shows('ad')
  await other.shows('a')
  one.close()
  other.close()

  goOffline()
  const { list, close, shows } = open()
  await shows('a')
  await list.loadMore()
  await shows('ad')
  close()
})

test('after a change elsewhere in the app the list is as the server has it, as far as it was shown', async () => {
  const { list, close, shows } = open()
  await shows('ab')
  await list.loadMore()
  atServer = ['x', 'b', 'a', 'd', 'e']
  recordsChanged('letters')
  await shows('xbad')
  close()
})
