import { fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { appLogger } from '@/core/log/appLogger'
import { RouteErrorBoundary } from './AppErrorPage'
import { ErrorBoundary } from './ErrorBoundary'
import { GlobalErrorBoundary } from './GlobalError'

let message: string | undefined
function Page() {
  if (message !== undefined) throw new Error(message)
  return <p>日记</p>
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
})

it.each([
  ['route', RouteErrorBoundary, '出错了'],
  ['root', GlobalErrorBoundary, '应用出了点问题'],
])('the %s error page can render the failed part again, as often as it fails', (_, Boundary, heading) => {
  message = '第一次'
  render(<Page />, { wrapper: Boundary })
  expect(screen.getByText(heading)).toBeTruthy()
  message = '第二次'
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  expect(screen.getByText('第二次')).toBeTruthy()
  message = undefined
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  expect(screen.getByText('日记')).toBeTruthy()
})

it('an error outside of pages is logged once, and the user can reload the app', () => {
  const log = vi.spyOn(appLogger, 'error').mockImplementation(() => undefined)
  message = ''
  render(<Page />, { wrapper: ErrorBoundary })
  expect(screen.getByRole('heading', { name: '页面出了点问题' })).toBeTruthy()
  expect(screen.getByText('未知错误')).toBeTruthy()
  expect(screen.getByRole('button', { name: '重新加载' })).toBeTruthy()
  expect(log.mock.calls).toEqual([
    [expect.stringContaining('[ErrorBoundary]'), { error: 'Error', componentStack: expect.stringContaining('Page') }],
  ])
})
