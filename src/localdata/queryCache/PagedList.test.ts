import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { invalidateLocalFirst } from './localFirst'
import { PagedList, type PagedListConfig } from './PagedList'
import { recordsChanged } from './recordsChanged'

interface Letter {
  id: string
}

let atServer: string[] = []
const asked: (string | undefined)[] = []

/** Two letters per page. The cursor is the last letter of the page before. */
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

test('a list with cursors loads page by page to its end, also offline', async () => {
  const visit = open()
  await visit.shows('ab')
  await visit.list.loadMore()
  await visit.list.loadMore()
  await visit.shows('abcde')
  expect(visit.list.getState().hasMore).toBe(false)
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

test('when a refresh fails, the items stay and the error is reported until a refresh succeeds', async () => {
  const first = open()
  await first.shows('ab')
  const refusal = vi.spyOn(LETTERS, 'fetchPage').mockRejectedValue(new Error('忙'))
  await first.list.refresh()
  await first.shows('ab')
  expect(first.list.getState().failure).toEqual(new Error('忙'))
  first.close()

  const { list, close, shows } = open()
  await shows('ab')
  await vi.waitFor(() => expect(list.getState()).toMatchObject({ hasFailed: false, failure: new Error('忙') }))
  refusal.mockRestore()
  await list.refresh()
  expect(list.getState().failure).toBeUndefined()
  close()
})

test('a list that failed to load is loaded again when the server works again', async () => {
  vi.spyOn(LETTERS, 'fetchPage').mockRejectedValueOnce(new Error('502'))
  const get = vi.spyOn(networkStatusMonitor, 'get')
  const report = (state: string) => {
    get.mockReturnValue({ state } as ReturnType<typeof networkStatusMonitor.get>)
    networkStatusMonitor.reportSuccess()
  }
  report('degraded')
  const { list, close, shows } = open()
  await vi.waitFor(() => expect(list.getState().hasFailed).toBe(true))
  report('online')
  await shows('ab')
  close()
})

test('an item removed from one list disappears from the other lists and from the cache', async () => {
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
  const { close, shows } = open()
  await shows('ad')
  close()
})

test('after a change elsewhere in the app all loaded pages are refreshed', async () => {
  const { list, close, shows } = open()
  await shows('ab')
  await list.loadMore()
  atServer = ['x', 'b', 'a', 'd', 'e']
  recordsChanged('letters')
  await shows('xbad')
  close()
})

test('an empty list shows no spinner while it is loaded again after a change', async () => {
  atServer = []
  const { list, close, shows } = open()
  expect(list.getState().loading).toBe(true)
  await shows('')
  atServer = ['a']
  const refreshed = list.refresh()
  expect(list.getState().loading).toBe(false)
  await refreshed
  await shows('a')
  close()
})

test('when a request fails after a change, it is repeated until the new item is shown', async () => {
  const { close, shows } = open()
  await shows('ab')
  atServer = ['x', 'a', 'b']
  const fetchPage = vi.spyOn(LETTERS, 'fetchPage').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  recordsChanged('letters')
  // Don't use fake timers here: the time limit for reading the local database would pass before the database responds.
  await vi.waitFor(() => expect(fetchPage).toHaveBeenCalledTimes(2), 10_000)
  await shows('xab')
  close()
})

describe('a list with numbered pages', () => {
  const numbers: string[] = []
  const asked: number[][] = []
  const DIGITS: PagedListConfig<Letter> = {
    domain: 'digits',
    op: 'list',
    pageSize: 4,
    getId: ({ id }) => id,
    fetchPage: async (page, pageSize) => {
      asked.push([page, pageSize])
      const ids = numbers.slice((page - 1) * pageSize, page * pageSize)
      const total = numbers.length
      return { items: ids.map((id) => ({ id })), total, totalPages: Math.ceil(total / pageSize) }
    },
  }
  const shown = (list: PagedList<Letter>) =>
    list
      .getState()
      .items.map(({ id }) => id)
      .join('')

  beforeEach(async () => {
    await invalidateLocalFirst(['digits'])
    numbers.splice(0, 20, ...Array.from('0123456789abc'))
    asked.length = 0
  })

  test.each([
    ['some of the shown items', '0123', '456789abc'],
    ['all shown items', '01234567', '89abc'],
  ])('skips no item after %s were removed', async (_, gone, rest) => {
    const list = new PagedList(DIGITS)
    const close = list.subscribe(() => undefined)
    await vi.waitFor(() => expect(shown(list)).toBe('0123'))
    await list.loadMore()
    for (const id of gone) {
      numbers.splice(numbers.indexOf(id), 1)
      list.drop([id])
    }
    while (list.getState().hasMore) await list.loadMore()
    expect(shown(list)).toBe(rest)
    expect(list.getState().total).toBe(rest.length)
    close()
  })

  test('shows each item once at the next visit after new ones were added elsewhere, also offline', async () => {
    const visit = async (end: string) => {
      const list = new PagedList(DIGITS)
      const close = list.subscribe(() => undefined)
      await vi.waitFor(() => expect(list.getState().loading).toBe(false))
      while (list.getState().hasMore && shown(list).at(-1) !== end) await list.loadMore()
      await new Promise((resolve) => setTimeout(resolve))
      close()
      return [shown(list), list.getState().total]
    }
    expect(await visit('c')).toEqual(['0123456789abc', 13])
    numbers.unshift('w', 'x')
    // This visit loads only the first page again. The items 2 and 3, which were on it before, must not get lost.
    expect(await visit('1')).toEqual(['wx01', 15])
    const offline = goOffline()
    expect(await visit('c')).toEqual(['wx0123456789abc', 15])
    offline.mockRestore()
    expect(await visit('c')).toEqual(['wx0123456789abc', 15])
  })

  test('still loads the next page if a refresh interrupts it', async () => {
    const list = new PagedList(DIGITS)
    const close = list.subscribe(() => undefined)
    await vi.waitFor(() => expect(shown(list)).toBe('0123'))
    void list.loadMore()
    void list.refresh()
    await vi.waitFor(() => expect(shown(list)).toBe('01234567'))
    close()
  })

  test('loads all shown items again with one request after a change, also changed ones further down', async () => {
    const list = new PagedList(DIGITS)
    const close = list.subscribe(() => undefined)
    await vi.waitFor(() => expect(shown(list)).toBe('0123'))
    await list.loadMore()
    await list.loadMore()
    asked.length = 0
    numbers.unshift('x')
    recordsChanged('digits')
    await vi.waitFor(() => expect(shown(list)).toBe('x0123456789ab'))
    expect(asked).toEqual([[1, 12]])
    // Another device has deleted an item further down.
    numbers.splice(numbers.indexOf('6'), 1)
    recordsChanged('digits')
    await vi.waitFor(() => expect(shown(list)).toBe('x012345789abc'))
    expect(asked).toEqual([
      [1, 12],
      [1, 16],
    ])
    expect(list.getState().hasMore).toBe(false)
    close()
  })

  test('skips no item after a refresh if the server sends at most five items at once', async () => {
    const fetchPage: typeof DIGITS.fetchPage = (page, size) => DIGITS.fetchPage(page, Math.min(size, 5))
    const list = new PagedList({ ...DIGITS, fetchPage })
    const close = list.subscribe(() => undefined)
    await vi.waitFor(() => expect(shown(list)).toBe('0123'))
    await list.loadMore()
    await list.refresh()
    while (list.getState().hasMore) await list.loadMore()
    expect(shown(list)).toBe('0123456789abc')
    close()
  })
})

test('the next page keeps its items if it is loaded during a refresh', async () => {
  const answers: (() => void)[] = []
  const pageOf = (page: number, size: number) => ({
    items: atServer.slice(size * (page - 1), size * page).map((id) => ({ id })),
    totalPages: 4 / size,
  })
  const list = new PagedList<Letter>({
    ...LETTERS,
    fetchPage: async (page, size) => {
      await new Promise<void>((answer) => answers.push(answer))
      return pageOf(page, size)
    },
    readCopy: async (page, size) => ({ payload: pageOf(page, size), savedAt: Date.now() }),
  })
  const close = list.subscribe(() => undefined)
  const shows = (letters: string) =>
    vi.waitFor(() =>
      expect(
        list
          .getState()
          .items.map(({ id }) => id)
          .join(''),
      ).toBe(letters),
    )
  atServer = ['a', 'b', 'c', 'd']
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  answers[0]!()
  await shows('ab')
  const refreshing = list.refresh()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  const loading = list.loadMore()
  await shows('abcd')
  answers[1]!()
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!()
  await Promise.all([refreshing, loading])
  await shows('abcd')
  close()
})
