import { clearThemeAssetCache, loadThemeAssetUrl, safeThemeAssetUrl } from './themeAssetCache'

const MEGABYTE = 1024 * 1024
let requests: string[]
let image: Response

beforeEach(() => {
  requests = []
  const stores = new Map<string, Map<string, Response>>()
  vi.stubGlobal('location', { origin: 'https://app.example' })
  vi.stubGlobal('caches', {
    open: async (name: string) => {
      const store = stores.get(name) ?? new Map<string, Response>()
      stores.set(name, store)
      return {
        match: async (key: string) => store.get(key)?.clone(),
        put: async (key: string, answer: Response) => void store.set(key, answer),
      }
    },
    delete: async (name: string) => stores.delete(name),
  })
  vi.stubGlobal('fetch', async (url: string) => {
    requests.push(url)
    return image
  })
})

const picture = (bytes: number, type = 'image/webp') =>
  new Response(new Uint8Array(bytes), { headers: { 'Content-Type': type } })

test('a picture is loaded once, also with a new signature, until the user cache is cleared', async () => {
  image = picture(10)
  expect(await loadThemeAssetUrl('u', { fileId: 'f', url: 'https://files.example/f?Signature=1' })).toMatch(/^blob:/)
  expect(await loadThemeAssetUrl('u', { fileId: 'f', url: 'https://files.example/f?Signature=2' })).toMatch(/^blob:/)
  expect(requests).toHaveLength(1)
  clearThemeAssetCache('u')
  image = picture(10)
  await loadThemeAssetUrl('u', { fileId: 'f', url: 'https://files.example/f?Signature=3' })
  expect(requests).toHaveLength(2)
})

test.each([
  ['10 MB', 10 * MEGABYTE, 'image/png', true],
  ['one byte more', 10 * MEGABYTE + 1, 'image/png', false],
  ['a page', 10, 'text/html', false],
])('%s', async (_, bytes, type, loads) => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  image = picture(bytes, type)
  expect(Boolean(await loadThemeAssetUrl('u', { fileId: 'f', url: '/f' }))).toBe(loads)
})

test.each([
  ['/picture', true],
  ['https://files.example/a', true],
  ['http://files.example/a', false],
  ['//files.example/a', false],
  ['https://files.example/a b', false],
  ['https://files.example/a")', false],
])('%s may be used: %s', (url, usable) => {
  expect(safeThemeAssetUrl({ fileId: 'f', url })).toBe(usable ? url : null)
})
