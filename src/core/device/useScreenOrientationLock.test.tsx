import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { nativePlugins } from '../platform/nativePlugins'
import { isNativeApp } from '../platform/platform'
import { useScreenOrientationLock } from './useScreenOrientationLock'

vi.mock('../platform/platform', async (actual) => ({ ...(await actual<object>()), isNativeApp: vi.fn(() => true) }))

test('a video turns the phone, and it returns to portrait even if the plug-in rejects', () => {
  const calls: string[] = []
  const called = (name: string) => () => {
    calls.push(name)
    return Promise.reject(new Error('no service'))
  }
  nativePlugins.screenOrientation = {
    lockLandscape: called('landscape'),
    lockPortrait: called('portrait'),
    unlock: called('free'),
  }
  const { rerender, unmount } = renderHook(({ mode }) => useScreenOrientationLock(mode), {
    initialProps: { mode: 'landscape' as string | undefined },
  })
  rerender({ mode: 'any' })
  unmount()
  renderHook(() => useScreenOrientationLock()).unmount()
  vi.mocked(isNativeApp).mockReturnValue(false)
  renderHook(() => useScreenOrientationLock('landscape')).unmount()
  expect(calls).toEqual(['landscape', 'portrait', 'free', 'portrait'])
})
