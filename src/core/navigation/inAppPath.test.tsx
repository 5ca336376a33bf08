import { navigateInApp, setInAppNavigator } from './inAppPath'

test('the last target is opened when the router is ready, and the current page is not opened again', () => {
  const navigate = vi.fn()
  expect([navigateInApp('/notes'), navigateInApp('/goals?id=1'), navigateInApp('https://other.app/')]).toEqual([
    true,
    true,
    false,
  ])
  const leave = setInAppNavigator(navigate)
  expect(navigate.mock.calls).toEqual([['/goals?id=1']])

  history.replaceState(null, '', '/goals/?id=1')
  expect(navigateInApp('/goals?id=1')).toBe(true)
  expect(navigate).toHaveBeenCalledTimes(1)
  navigateInApp('/goals?id=1', { replace: true })
  navigateInApp('/goals?id=2')
  expect(navigate).toHaveBeenCalledTimes(3)
  leave()
})
