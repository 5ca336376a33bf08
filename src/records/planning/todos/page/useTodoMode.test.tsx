import { act, renderHook } from '@testing-library/react'
import { useTodoMode } from './useTodoMode'

test('a mode chosen on the page stays when the user leaves and comes back, although the URL named another one', () => {
  history.replaceState(null, '', '/goals?seg=todos&mode=calendar')
  const { result } = renderHook(() => useTodoMode({ route: '/goals', isActive: true }))
  expect(result.current[0]).toBe('calendar')
  act(() => result.current[1]('list'))
  const here = window.location.href
  act(() => history.pushState(null, '', '/focus'))
  act(() => history.pushState(null, '', here))
  expect(result.current[0]).toBe('list')
  act(() => history.pushState(null, '', '/goals?seg=todos&mode=calendar'))
  expect(result.current[0]).toBe('calendar')
})
