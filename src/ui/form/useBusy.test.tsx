import { act, renderHook } from '@testing-library/react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { useBusy } from './useBusy'

test('a second press is refused until the first has ended', async () => {
  const { result } = renderHook(useBusy)
  let finish = () => {}
  const work = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  let first: Promise<boolean>
  await act(async () => {
    first = result.current.run(work)
    expect(await result.current.run(work)).toBe(false)
  })
  expect(result.current.isBusy).toBe(true)
  await act(async () => {
    finish()
    expect(await first).toBe(true)
  })
  expect(result.current.isBusy).toBe(false)
  expect(work).toHaveBeenCalledTimes(1)
})

test('a failure is logged, shown in Chinese if the caller gave a text for it, and the next press works again', async () => {
  const log = vi.spyOn(appLogger, 'error').mockReturnValue()
  const tell = vi.spyOn(toast, 'error')
  const { result } = renderHook(useBusy)
  const fail = (message: string, failed?: string) =>
    act(async () => expect(await result.current.run(() => Promise.reject(new Error(message)), failed)).toBe(false))
  await fail('Failed to fetch', '保存失败')
  await fail('名称已被使用', '保存失败')
  await fail('名称已被使用')
  expect(tell.mock.calls).toEqual([['保存失败'], ['名称已被使用']])
  expect(log).toHaveBeenCalledTimes(3)
  expect(result.current.isBusy).toBe(false)
})

test('an action that ends after its screen was closed returns false', async () => {
  const { result, unmount } = renderHook(useBusy)
  let finish = () => {}
  const saved = result.current.run(() => new Promise<void>((resolve) => (finish = resolve)))
  unmount()
  finish()
  expect(await saved).toBe(false)
})
