import { act, render } from '@testing-library/react'
import { useThemeIconStore } from '@/ui/icons/iconStore'
import { CustomThemeHost } from './CustomThemeHost'
import { testThemeSpec } from './testTheme'
import { useThemeStore } from './themeStore'

const spec = testThemeSpec({ icons: { memory: 'shell' }, backgroundFileId: 'sea' })

let signature = 0
let library: () => Response
const pictures: string[] = []
const sign = () => ['shell', 'sea'].map((fileId) => ({ fileId, url: `/files/${fileId}?s=${(signature += 1)}` }))
const released = vi.spyOn(URL, 'revokeObjectURL')
const background = () => document.documentElement.style.getPropertyValue('--theme-background')

beforeEach(() => {
  pictures.length = 0
  released.mockClear()
  library = () => Response.json({ id: 'tide', name: '夜潮', spec, assets: sign() })
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes('/users/me/themes')) return library()
    pictures.push(url.replace(/\?.*/, ''))
    return new Response('picture', { headers: { 'Content-Type': 'image/png' } })
  })
  localStorage.setItem('token', 'token')
  useThemeStore.setState({ custom: { id: 'tide', userId: 'ann', name: '夜潮', spec, assets: sign() } })
})

/** Waits until all pending requests have ended. */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 20)))

test('returning to the app renews the signed URLs, but loads no picture again', async () => {
  const { unmount } = render(<CustomThemeHost userId="ann" isLoading={false} />)
  await settle()
  const shown = [background(), useThemeIconStore.getState().icons.memory]
  expect(shown).toEqual([expect.stringMatching(/^url\("blob:/), expect.stringMatching(/^blob:/)])
  pictures.length = 0

  const { assets } = useThemeStore.getState().custom!
  window.dispatchEvent(new Event('focus'))
  await settle()
  expect(useThemeStore.getState().custom!.assets).not.toEqual(assets)
  expect([background(), useThemeIconStore.getState().icons.memory]).toEqual(shown)
  expect(pictures).toEqual([])

  released.mockClear()
  unmount()
  expect(background()).toBe('')
  expect(useThemeIconStore.getState().icons).toEqual({})
  expect(released).toHaveBeenCalledTimes(2)
})

test('a name that was changed on another device is updated', async () => {
  const { assets } = useThemeStore.getState().custom!
  library = () => Response.json({ id: 'tide', name: '晨潮', spec, assets })
  render(<CustomThemeHost userId="ann" isLoading={false} />)
  await settle()
  expect(useThemeStore.getState().custom?.name).toBe('晨潮')
})

test('a theme that was deleted on another device is replaced by the palette', async () => {
  library = () => Response.json({ message: '没有这个主题' }, { status: 404 })
  render(<CustomThemeHost userId="ann" isLoading={false} />)
  await settle()
  expect(useThemeStore.getState().custom).toBeNull()
})

test("another account's theme is removed without being shown", async () => {
  render(<CustomThemeHost userId="bob" isLoading={false} />)
  await settle()
  expect(useThemeStore.getState()).toMatchObject({ custom: null, _accountId: 'bob' })
  expect(pictures).toEqual([])
})
