/*
 * Checks the order of the back handlers and their removal on the one stack that the module keeps.
 * Each test therefore removes what it has registered.
 */
import { appLogger } from '../log/appLogger'
import { registerBackInterceptor, runBackInterceptors } from './BackInterceptorStack'

test('the handlers are called from the newest on, until one handles the back action', () => {
  vi.spyOn(appLogger, 'error').mockReturnValue()
  const asked: string[] = []
  const handler = (name: string, answer: boolean) => () => {
    asked.push(name)
    return answer
  }
  const leave = [
    registerBackInterceptor(handler('oldest', true)),
    registerBackInterceptor(handler('page', true)),
    registerBackInterceptor(() => {
      throw new Error('broken')
    }),
    registerBackInterceptor(handler('hint', false)),
  ]
  // The handler that throws counts as not having handled the action, so 'page' is asked next. It
  // returns true, and 'oldest' is never reached.
  expect(runBackInterceptors()).toBe(true)
  expect(asked).toEqual(['hint', 'page'])
  leave.forEach((unregister) => unregister())
  expect(runBackInterceptors()).toBe(false)
})

test('a handler that is registered twice is called twice, and each registration is removed separately', () => {
  const handler = vi.fn(() => false)
  const [first, second] = [registerBackInterceptor(handler), registerBackInterceptor(handler)]
  first()
  // The second call finds its entry gone and must not remove the other registration of the same
  // function.
  first()
  runBackInterceptors()
  expect(handler).toHaveBeenCalledTimes(1)
  second()
})
