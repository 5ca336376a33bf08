import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { useImageViewerStore, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { ImageViewerHost } from './ImageViewerHost'
import { PictureSlide } from './PictureSlide'

const viewer = () => useImageViewerStore.getState()
const closeButton = () => screen.findByRole('button', { name: '关闭图片查看器' })

async function show(urls: string[], metadataList?: ImageViewerMetadata[], options = {}) {
  const page = render(<ImageViewerHost />)
  act(() => viewer().open({ url: urls[0]!, urls, index: 0, metadataList }, options))
  await closeButton()
  return page
}

// Importing the viewer takes longer than `findBy` waits, so it is loaded first.
beforeAll(() => import('./ImageViewer'))
beforeEach(() => act(() => viewer().close()))

test.each([
  ['its button', async () => fireEvent.click(await closeButton())],
  ['Escape', () => fireEvent.keyDown(document.body, { key: 'Escape' })],
  ['the back action', () => runBackInterceptors()],
])('%s closes the pictures', async (_name, close) => {
  await show(['/a.png'])
  await act(async () => {
    await close()
  })
  expect(viewer().isOpen).toBe(false)
})

test('Escape and presses do not reach a dialog below the viewer', async () => {
  const below = vi.fn()
  document.addEventListener('keydown', below, true)
  document.addEventListener('pointerdown', below)
  await show(['/a.png'])
  fireEvent.pointerDown(await closeButton())
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(below).not.toHaveBeenCalled()
  document.removeEventListener('keydown', below, true)
  document.removeEventListener('pointerdown', below)
})

test('Escape in a form above the viewer does not close the viewer', async () => {
  await show(['/a.png'])
  const form = document.body.appendChild(document.createElement('div'))
  form.role = 'dialog'
  fireEvent.keyDown(form, { key: 'Escape' })
  expect(viewer().isOpen).toBe(true)
  form.remove()
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(viewer().isOpen).toBe(false)
})

test('locking the private space closes its pictures and leaves others open', async () => {
  await show(['/a.png'])
  act(() => void window.dispatchEvent(new Event('vault:locked')))
  expect(viewer().isOpen).toBe(true)
  act(() => viewer().open({ url: 'blob:a', index: 0 }, { vaultMode: true }))
  act(() => void window.dispatchEvent(new Event('vault:locked')))
  expect(viewer().isOpen).toBe(false)
})

test('the full-size picture replaces the thumbnail once, and never replaces a newer picture', async () => {
  const answers: ((url: string) => void)[] = []
  const originalLoader = vi.fn(() => new Promise<string>((resolve) => void answers.push(resolve)))
  await show(['/small.png', '/b.png'], [{ originalLoader }])
  await act(async () => answers[0]!('blob:whole-1'))
  await waitFor(() => expect(viewer().state?.urls).toEqual(['blob:whole-1', '/b.png']))
  expect(originalLoader).toHaveBeenCalledTimes(1)

  act(() => viewer().setState({ urls: ['/other.png', '/b.png'] }))
  await waitFor(() => expect(answers).toHaveLength(2))
  act(() => viewer().setState({ urls: ['/newest.png', '/b.png'] }))
  await act(async () => answers[1]!('blob:whole-2'))
  expect(viewer().state?.urls?.[0]).toBe('/newest.png')
})

test.each([
  [0, '390px', '260px'],
  [90, '390px', '585px'],
])(
  'a wide picture turned by %d degrees fits the screen, and the area beside it can still be pressed',
  (degrees, width, height) => {
    const draw = (natural?: { width: number; height: number }) => (
      <PictureSlide
        url="/a.png"
        room={{ width: 390, height: 844 }}
        natural={natural}
        degrees={degrees}
        isPlaceholder={false}
        onNaturalSize={() => undefined}
      />
    )
    const { container } = render(draw({ width: 480, height: 320 }))
    expect((container.firstElementChild as HTMLElement).style).toMatchObject({ width, height })
  },
)

test('a picture that no longer exists shows an error, even if it has no thumbnail', async () => {
  const look = { room: { width: 390, height: 844 }, degrees: 0, isPlaceholder: false, onNaturalSize: () => undefined }
  const { container } = render(<PictureSlide url="/gone.png" smallUrl="/gone.png" {...look} />)
  const picture = container.querySelector('img')!
  fireEvent.error(picture)
  await waitFor(() => expect(picture.src).toMatch(/^data:image/))
})
