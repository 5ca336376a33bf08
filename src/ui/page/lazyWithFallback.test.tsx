import { act, render, screen } from '@testing-library/react'
import { Suspense } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { lazyWithFallback } from './lazyWithFallback'

test('a component whose code fails to load shows its fallback, and appears when the server is back', async () => {
  const warn = vi.spyOn(appLogger, 'warn').mockReturnValue(undefined)
  act(() => networkStatusMonitor.holdOffline(true))
  const load = vi.fn(async () => ({ name }: { name: string }) => <p>the {name}</p>)
  const missing = new TypeError('Failed to fetch dynamically imported module')
  load.mockRejectedValueOnce(missing).mockRejectedValueOnce(missing)
  const Part = lazyWithFallback<{ name: string }>(load, ({ name }) => <p>no {name}</p>)
  render(
    <>
      <p>the page</p>
      <Suspense>
        <Part name="pane" />
      </Suspense>
    </>,
  )
  expect(await screen.findByText('no pane')).toBeTruthy()
  expect(screen.getByText('the page')).toBeTruthy()
  expect(warn).toHaveBeenCalledOnce()
  act(() => networkStatusMonitor.holdOffline(false))
  expect(await screen.findByText('the pane')).toBeTruthy()
})
