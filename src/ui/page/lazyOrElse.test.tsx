import { render, screen } from '@testing-library/react'
import { Suspense } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { lazyOrElse } from './lazyOrElse'

test('a part whose code does not arrive leaves the page around it alone', async () => {
  const warn = vi.spyOn(appLogger, 'warn').mockReturnValue(undefined)
  const Part = lazyOrElse(
    () => Promise.reject(new TypeError('Failed to fetch dynamically imported module')),
    ({ name }: { name: string }) => <p>no {name}</p>,
  )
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
})
